import type { InjectionKey } from 'vue'

/** The id that a label gives to the control it stands for. */
export const labelled: InjectionKey<string> = Symbol('labelled')

const sizes = { small: 'var(--font-s)', middle: 'inherit', large: 'var(--font-l)' }

export type FontSize = keyof typeof sizes

export const fontSize = (size: FontSize = 'middle') => sizes[size] ?? sizes.middle
