/*
 * Composes pictures of raw ingredients in the same form as the cooked dishes, a vessel followed by
 * layers. Three whole vegetables and eggs are drawn here as fixed outlines, and the other pieces
 * are borrowed from the creatures and pieces modules.
 */
import { heap, one, ring, row } from '../layers.ts'
import { fish, sea } from '../creatures.ts'
import * as p from '../pieces.ts'
import { bowl, plate, platter, tray, type Dish } from '../vessels.ts'
import type { Piece } from '../svg.ts'

/**
 * Takes no dice, so each tomato has the same outline. The green path must come second, or the red
 * body would hide it.
 */
const wholeTomato: Piece = () =>
  `<path d="M-50 4C-50 -34 -24 -46 0 -42C24 -46 50 -34 50 4C50 36 26 48 0 48C-26 48 -50 36 -50 4Z" fill="#e0402a"/>
  <path d="M0 -34L-22 -44L-8 -28L-20 -12L0 -22L20 -12L8 -28L22 -44Z" fill="#4c9630"/>`
/**
 * The body is 48 high and `huanggua` sets four of them 56 apart, which leaves a gap of 8 at scale
 * 1.
 */
const wholeCucumber: Piece = () =>
  `<path d="M-128 0Q-128 -24 -98 -24H98Q128 -24 128 0Q128 24 98 24H-98Q-128 24 -128 0Z" fill="#3f8f3a"/>
  <path d="M-104 -8H104M-104 8H104" stroke="#6fb35c" stroke-width="4" stroke-dasharray="12 10"/>`
const wholeEgg: Piece = () =>
  `<path d="M0 -40C24 -40 34 -8 34 10C34 32 18 40 0 40C-18 40 -34 32 -34 10C-34 -8 -24 -40 0 -40Z" fill="#e9b98a"/>`

/** What the kitchen buys, as it comes. */
export const stores: Record<string, Dish> = {
  xihongshi: [
    plate('white'),
    ring(wholeTomato, 5, 88, { light: 'big', scale: 1.15 }, 180),
    one(wholeTomato, 0, 0, 0, 'big', 1.2),
  ],
  shengcai: [bowl('#5c8f35', 'white'), heap([p.lettuce], 22, { reach: 116, light: 'big', scale: 1.2 })],
  niurou: [
    tray('slate'),
    ...[-70, 0, 70].map((y) =>
      row(p.marbled(['#b3342c', '#a82c26'], '#f3d9c6', 104, 66), 5, [-128, y], [128, y], 8, 'big'),
    ),
  ],
  yangrou: [
    platter('white'),
    ...[-44, 34].map((y) =>
      row(p.marbled(['#c8534a', '#d0625a'], '#fbeae0', 92, 64), 6, [-116, y], [116, y], -10, 'big'),
    ),
  ],
  xianxia: [plate('white', '#57749b'), heap([sea.poached], 12, { reach: 100, light: 'big', scale: 1.3 })],
  luyu: [platter('white'), one(fish(), 0, 0, 0, 'big', 0.92)],
  huanggua: [tray('slate'), ...[-84, -28, 28, 84].map((y) => one(wholeCucumber, 0, y, 0, 'big'))],
  jidan: [bowl('#d8c39a', 'white'), heap([wholeEgg], 10, { reach: 104, light: 'big', scale: 1.15 })],
}
