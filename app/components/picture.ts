/** How a picture fills its box, under the names that pages use. */
const fits = { aspectFill: 'cover', aspectFit: 'contain', scaleToFill: 'fill' } as const

export type PictureMode = keyof typeof fits

export const fitOf = (mode: string) => fits[mode as PictureMode] ?? 'cover'

/** What stands in for a dish that has no picture yet. */
export const dishPicture = (photo?: string) => photo || `${import.meta.env.BASE_URL}static/images/food.png`
