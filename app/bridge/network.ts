export interface NetworkStatus {
  isConnected?: boolean
}

/** Before the first event the network counts as present. */
let status: NetworkStatus = {}

/** Some phones tell that they went offline, and never that they are back. */
export const isOffline = () => status.isConnected === false && !navigator.onLine

/** Tells whenever the phone goes offline or comes back. */
export function watchNetwork(tell: (status: NetworkStatus) => void) {
  const change = (isConnected: boolean) => () => tell((status = { isConnected }))
  addEventListener('offline', change(false))
  addEventListener('online', change(true))
}
