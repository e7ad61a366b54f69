import type { InjectionKey } from 'vue'
import { toFontSize } from '../lengths.ts'

/** The id that a label gives to the control it stands for. */
export const labelled: InjectionKey<string> = Symbol('labelled')

const sizes = { small: toFontSize(24), middle: toFontSize(28), large: toFontSize(32) }

export type FontSize = keyof typeof sizes

/** Without a size it is that of the text around it. */
export const fontSize = (size?: FontSize) => (size ? (sizes[size] ?? sizes.middle) : 'inherit')
