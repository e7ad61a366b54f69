export interface NetworkStatus {
  isConnected?: boolean
}

/** Before the first event the network counts as present. */
let status: NetworkStatus = {}

export const isOffline = () => status.isConnected === false

/** Tells whenever the phone goes offline or comes back. */
export function watchNetwork(tell: (status: NetworkStatus) => void) {
  const change = (isConnected: boolean) => () => tell((status = { isConnected }))
  addEventListener('offline', change(false))
  addEventListener('online', change(true))
}
