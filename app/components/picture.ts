import { CDN_URL } from '../config.ts'

/** How a picture fills its box, under the names that pages use. */
const fits = { aspectFill: 'cover', aspectFit: 'contain', scaleToFill: 'fill' } as const

export const fitOf = (mode: string) => fits[mode as keyof typeof fits] ?? 'cover'

/** What stands in for a dish that has no picture yet. */
export const dishPicture = (photo?: string) => photo || `${CDN_URL}icon/dishes1.svg`
