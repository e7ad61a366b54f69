import { endAboveKeyboard, readChineseDigits, watchPastes } from './bridge/keyboard.ts'
import { watchNetwork } from './bridge/network.ts'
import { write } from './bridge/storage.ts'
import { getSystemInfo } from './bridge/system.ts'
import { watchOtherTabs, watchSessionEnd } from './session.ts'
import { useStore } from './store/index.ts'
import { toast } from './utils/toast.ts'

/** Phones before 2022 don't know what is inert, and would take inert="false" for true. */
function knowInert() {
  if ('inert' in HTMLElement.prototype) return
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', inert)
      this.style.pointerEvents = inert ? 'none' : ''
    },
  })
}

/** Before the first page: what the app knows of its phone, and what it listens to for as long as it runs. */
export function launch() {
  knowInert()
  const store = useStore()
  const system = getSystemInfo()
  write('phoneInfo', system)
  store.setSystemInfo(system)
  watchNetwork((status) => {
    store.setNetworkStatus(status)
    if (!status.isConnected) toast('网络异常', { duration: 3000 })
  })
  watchSessionEnd()
  watchOtherTabs()
  readChineseDigits()
  watchPastes(toast)
  endAboveKeyboard()
  // iPhones show that a tap was felt only where somebody listens for touches.
  addEventListener('touchstart', () => {}, { passive: true })
}
