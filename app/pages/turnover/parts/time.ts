import { datetime } from '#app/utils/date.ts'

/** When something happened; "-" if nobody knows. */
export const timeText = (seconds?: number) => (seconds && seconds > 0 ? datetime(seconds) : '-')
