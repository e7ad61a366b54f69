import { onScopeDispose, ref } from 'vue'

/** Seconds until something may be done again, for as long as the page lives. */
export function useCountdown(seconds: number) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval>
  onScopeDispose(() => clearInterval(timer))

  function start() {
    clearInterval(timer)
    left.value = seconds
    timer = setInterval(() => --left.value || clearInterval(timer), 1000)
  }
  return { left, start }
}
