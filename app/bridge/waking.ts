import { readonly, ref } from 'vue'

const count = ref(0)

/** Grows whenever the phone wakes or finds its network again: what the screen shows may be old since then. */
export const wakings = readonly(count)

const wake = () => void (document.visibilityState === 'visible' && navigator.onLine && count.value++)
document.addEventListener('visibilitychange', wake)
// Once all the others know of the network, too
addEventListener('online', () => setTimeout(wake))
