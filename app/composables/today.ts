import { computed, ref, watch } from 'vue'
import { wakings } from '../bridge/waking.ts'
import { datetimes2 } from '../utils/date.ts'

const now = ref(Date.now())

/** YYYY-MM-DD. What is worked out from it moves on at midnight, also for a phone that slept through it. */
export const today = computed(() => datetimes2(now.value))

const look = () => void (now.value = Date.now())
setInterval(look, 60_000)
watch(wakings, look, { flush: 'sync' })
