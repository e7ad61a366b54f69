import { readonly, ref, watch } from 'vue'
import { wakings } from '../bridge/waking.ts'
import { datetimes2 } from '../utils/date.ts'

const day = ref(datetimes2(Date.now()))

/** YYYY-MM-DD. What is worked out from it moves on at midnight, also for a phone that slept through it. */
export const today = readonly(day)

const look = () => void (day.value = datetimes2(Date.now()))
setInterval(look, 60_000)
watch(wakings, look, { flush: 'sync' })
