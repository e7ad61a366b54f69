import { CDN_URL } from '../config.ts'

/** How a picture fills its box, under the names that pages use. */
const fits = { aspectFill: 'cover', aspectFit: 'contain', scaleToFill: 'fill' } as const

export const fitOf = (mode: string) => fits[mode as keyof typeof fits] ?? 'cover'

/** Whether this browser can show it: some phones take photos that only they themselves read. */
export const canShow = (file: File) =>
  new Promise<boolean>((resolve) => {
    const image = new Image()
    const tell = (can: boolean) => () => {
      URL.revokeObjectURL(image.src)
      resolve(can)
    }
    image.onload = tell(true)
    image.onerror = tell(false)
    image.src = URL.createObjectURL(file)
  })

/** What stands in for a dish that has no picture yet. */
export const dishPicture = (photo?: string) => photo || `${CDN_URL}icon/dishes1.svg`
