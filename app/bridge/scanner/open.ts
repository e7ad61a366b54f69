import { createApp } from 'vue'
import { coverPage } from '../cover.ts'
import Scanner from './scanner.vue'

export const openScanner = () =>
  new Promise<string | undefined>((resolve) => {
    let code: string | undefined
    const close = coverPage(() => {
      scanner.unmount()
      place.remove()
      resolve(code)
    })
    const scanner = createApp(Scanner, {
      onCode(found: string) {
        code ??= found
        close()
      },
      onClose: close,
    })
    const place = document.body.appendChild(document.createElement('div'))
    scanner.mount(place)
  })
