import { read, write } from './storage.ts'

/** The device and its window, as the server gets to know it when a store is entered. */
export interface SystemInfo {
  deviceId: string
  deviceBrand: string
  platform: string
  /** px that the phone's own status bar covers */
  statusBarHeight: number
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  pixelRatio: number
}

export function getSystemInfo(): SystemInfo {
  const { clientWidth, clientHeight } = document.body
  return {
    deviceId: deviceId(),
    deviceBrand: /HUAWEI|Xiaomi|OPPO|vivo|HONOR|iPhone|iPad/i.exec(navigator.userAgent)?.[0] ?? '',
    platform: navigator.userAgent,
    statusBarHeight: statusBarHeight(),
    screenWidth: clientWidth,
    screenHeight: screen.height,
    windowWidth: clientWidth,
    windowHeight: clientHeight,
    pixelRatio: devicePixelRatio,
  }
}

/** Browsers name no device, so this one names itself, once. */
function deviceId() {
  const known = read('deviceId')
  if (known) return known
  const id = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join(
    '',
  )
  write('deviceId', id)
  return id
}

function statusBarHeight() {
  const probe = document.createElement('div')
  probe.style.height = 'env(safe-area-inset-top)'
  document.body.append(probe)
  const height = probe.offsetHeight
  probe.remove()
  return height
}
