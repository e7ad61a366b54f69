import { createApp } from 'vue'
import { coverPage } from '../cover.ts'
import Scanner from './scanner.vue'

/** Fails when what reads codes can't be fetched: that comes while the camera starts. */
export const openScanner = () =>
  new Promise<string>((resolve, reject) => {
    let code = ''
    const close = coverPage(() => {
      scanner.unmount()
      // The second of two quick taps isn't meant for the page beneath.
      place.style.cssText = 'position: fixed; inset: 0; z-index: 3000'
      setTimeout(() => place.remove(), 300)
      resolve(code)
    })
    const scanner = createApp(Scanner, {
      onCode(found: string) {
        code ||= found
        close()
      },
      onClose: close,
      onLost(error: unknown) {
        reject(error)
        close()
      },
    })
    const place = document.body.appendChild(document.createElement('div'))
    scanner.mount(place)
  })
