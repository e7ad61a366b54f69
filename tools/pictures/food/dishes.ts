import { goods } from './goods.ts'
import { cold, vegetables } from './recipes/garden.ts'
import { grilled, signature, stirFried } from './recipes/meat.ts'
import { seafood, soups } from './recipes/sea.ts'
import { noodles, staples } from './recipes/staples.ts'
import { stores } from './recipes/stores.ts'
import type { Dish } from './vessels.ts'

/** Every dish by the colour of the table it stands on. */
export const tables: [light: string, dark: string, dishes: Record<string, Dish>][] = [
  ['#f6dfc4', '#e6bd92', signature],
  ['#d6e8dc', '#a9cbb8', cold],
  ['#f7e6bf', '#e7c787', stirFried],
  ['#cfe2ee', '#9dbfd6', seafood],
  ['#e1ebc8', '#bdd195', vegetables],
  ['#ecdfd3', '#d0b7a1', soups],
  ['#e9cdb9', '#c99b7d', grilled],
  ['#e9e6f4', '#c3bedd', staples],
  ['#f3d9d2', '#dcab9f', noodles],
  ['#e2e9f2', '#b4c4da', goods],
  ['#efe4d2', '#d8c3a3', stores],
]
