import { onScopeDispose, ref } from 'vue'

/** Seconds until something may be done again, for as long as the page lives. They pass also while the phone sleeps. */
export function useCountdown(seconds: number) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval>
  onScopeDispose(() => clearInterval(timer))

  function start() {
    clearInterval(timer)
    const end = Date.now() + seconds * 1000
    left.value = seconds
    timer = setInterval(() => {
      left.value = Math.max(0, Math.round((end - Date.now()) / 1000))
      if (!left.value) clearInterval(timer)
    }, 1000)
  }
  return { left, start }
}
