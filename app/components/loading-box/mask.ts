import { onUnmounted, ref } from 'vue'

/**
 * A mask that stays for a moment after its request, so that a quick answer doesn't make it flicker.
 * A new request within that moment keeps it.
 */
export function useMask(linger: number) {
  /** Between `show` and `hide` */
  const busy = ref(false)
  /** What is to be seen: `busy`, and the moment after it */
  const shown = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  function show() {
    clearTimeout(timer)
    busy.value = shown.value = true
  }

  function hide() {
    busy.value = false
    clearTimeout(timer)
    timer = setTimeout(() => (shown.value = false), linger)
  }

  onUnmounted(() => clearTimeout(timer))
  return { busy, shown, show, hide }
}
