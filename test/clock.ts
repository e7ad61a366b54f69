import dayjs from 'dayjs'
import { moveClock } from '../tools/days/clock.ts'

// No midnight passes in the middle of a test, nor before guests come who are expected in half an hour: what would begin in a
// day's last minutes begins on the next one, and so does whatever it starts. The phones follow.
const left = dayjs().add(1, 'day').startOf('day').diff(dayjs())
if (left < 45 * 60_000) {
  moveClock(left)
  process.env.CLOCK_AHEAD = String(Number(process.env.CLOCK_AHEAD ?? 0) + left)
  process.env.NODE_OPTIONS = `--import=${new URL('../tools/days/preload.ts', import.meta.url).href}`
}
