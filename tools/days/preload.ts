import { moveClock } from './clock.ts'

/** Preloaded with `--import`: this program, and all that it starts, live so many milliseconds ahead of the machine. */
moveClock(Number(process.env.CLOCK_AHEAD ?? 0))
