/*
 * Gives the dish tables shared colours and ready-made layers, so that one change here alters a
 * garnish in the recipes that use it.
 */
import * as p from '../pieces.ts'
import { one, strew } from '../layers.ts'

/** What many dishes share: the colours of cooked food, sauces and herbs. */
export const chicken = ['#d68a45', '#c97a38', '#e09a55']
export const beef = ['#74391f', '#653018', '#85462a']
export const fishMeat = ['#fbefd9', '#f5e4c8', '#fdf5e6']
export const redOil = '#b3260f'

/**
 * The `sheen` light has a shadow of 0, so the pool lies flat and casts no drop shadow on the
 * vessel.
 */
export const sauce = (colour: string, width?: number, height?: number) =>
  one(p.pool(colour, width, height), 0, 0, 0, 'sheen')
export const spring = (count = 16, reach?: number) => strew(p.scallion, count, { reach })
export const herbs = (count = 10, reach = 70) => strew(p.coriander, count, { reach, light: 'mid' })

export function garlicTop(x: number, y: number) {
  return strew(p.crumb(['#fbe6b0', '#f3d58c', '#7cb34c'], 9), 34, { reach: 24, x, y })
}
