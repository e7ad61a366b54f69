import { computed, ref, watch } from 'vue'
import { wakings } from '../bridge/waking.ts'
import { dateFormatter, datetimes2 } from '../utils/date.ts'

const now = ref(Date.now())

/** YYYY-MM-DD. What is worked out from it moves on at midnight, also for a phone that slept through it. */
export const today = computed(() => datetimes2(now.value))

/** "2024-05-01 18:00", moving on in the same way */
export const thisHour = computed(() => dateFormatter(now.value, 'yyyy-mm-dd hh:00'))

const look = () => void (now.value = Date.now())
/** Some seconds into each minute: by then it has begun on the server's clock, too. */
function tick() {
  look()
  setTimeout(tick, 65_000 - (Date.now() % 60_000))
}
tick()
watch(wakings, look, { flush: 'sync' })
