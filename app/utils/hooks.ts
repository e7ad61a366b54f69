import { pause } from './pause.ts'

/** Runs at once, unless it ran less than `delay` ms ago. */
export function useDebounce2(delay: number) {
  let last = -Infinity
  return {
    exec(work: () => void) {
      const now = performance.now()
      if (now - last < delay) return
      last = now
      work()
    },
  }
}

/** Runs the work once for any number of taps: the next one counts when it has ended, and 1.5 s after the first. */
export function useDebounceAsync<Result>(work: () => Promise<Result>) {
  let locked = false
  return {
    async execAsync(): Promise<Result | undefined> {
      if (locked) return undefined
      locked = true
      const quiet = pause(1500)
      try {
        return await work()
      } finally {
        void quiet.then(() => (locked = false))
      }
    },
  }
}

/** Of a burst of calls only the last one runs, `wait` ms after it. */
export function useThrottle(wait: number) {
  let pending: ReturnType<typeof setTimeout> | undefined
  return <Arguments extends unknown[]>(work: (...args: Arguments) => void, ...args: Arguments) => {
    clearTimeout(pending)
    pending = setTimeout(work, wait, ...args)
  }
}
