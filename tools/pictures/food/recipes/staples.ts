/*
 * Composes rice, dumpling, bread and noodle dishes, again as a vessel followed by layers in list
 * order. Dense bases such as `p.grain` or `coils` come before the toppings, which would otherwise
 * be buried. Toppings often have a smaller reach than the base, so that it still shows around
 * them. The beef colours and the red oil are shared with the meat tables, so a change there shows
 * here too.
 */
import * as c from '../creatures.ts'
import { coils, heap, one, ring, row, strew } from '../layers.ts'
import * as p from '../pieces.ts'
import { bowl, dip, plate, steamer, tray, type Dish } from '../vessels.ts'
import { beef, redOil, spring, herbs } from './garnish.ts'

/**
 * Rice is built as a pool under the `big` light, which gives it a raised edge and a shadow, with
 * hundreds of grains strewn on top. In `mifan` the inline piece rolls the dice once: above 0.3 the
 * seed gets opacity 1, otherwise 0, so of 26 seeds about 18 can be seen, and the others stay in
 * the markup unseen. `hongtang-ciba` makes a grid of nine cubes, three rows of three with steps of
 * 62 both ways.
 */
export const staples: Record<string, Dish> = {
  'yangzhou-chaofan': [
    plate('blue'),
    one(p.pool('#f1dfae', 250), 0, 0, 0, 'big'),
    strew(p.grain, 480, { reach: 122 }),
    strew(p.crumb(['#fbcf3e'], 15), 36, { reach: 116, light: 'mid' }),
    strew(p.bean('#5aa637', 14, 14), 24, { reach: 116, light: 'mid' }),
    strew(p.cube(['#e87a6a', '#ef8632'], 14), 34, { reach: 116, light: 'mid' }),
    heap([c.sea.poached], 5, { reach: 80, light: 'big', scale: 0.7 }),
  ],
  xiaolongbao: [steamer(), ring(c.bun, 6, 104, { light: 'big', scale: 1.12 }), one(c.bun, 0, 0, 0, 'big', 1.12)],
  shuijiao: [
    plate('white', '#57749b'),
    ring(c.dumpling(), 10, 104, { light: 'big' }),
    one(dip(0, 0, '#4a1c0c')),
    strew(p.scallion, 5, { reach: 22 }),
  ],
  'congyou-banmian': [
    bowl('#7a4318', 'celadon'),
    coils(['#e9c07a', '#dfb066', '#f2cf90'], 130, { reach: 142 }, 9),
    heap([p.strip(['#6d4a1a', '#4f7a28'], 54, 7)], 26, { reach: 70 }),
    spring(10, 60),
  ],
  'dandan-mian': [
    bowl(redOil, 'white', '#c8452e'),
    coils(['#f3d594', '#ecc87e'], 96, { reach: 128 }, 9),
    strew(p.minced, 90, { reach: 62 }),
    strew(p.crumb(['#e0aa66'], 8), 26, { reach: 66 }),
    heap([p.basil], 5, { reach: 112 }),
    spring(16, 60),
  ],
  'congyou-bing': [
    tray('wood'),
    one(p.pancake, 0, 0, 0, 'big', 1.12),
    strew(p.crumb(['#5c9a34', '#4a8428'], 9), 70, { reach: 118 }),
    strew(p.sesame, 30),
  ],
  mifan: [
    bowl('#f4efe2', 'blue', '#fff'),
    one(p.pool('#fbf7ec', 296), 0, 0, 0, 'big'),
    strew(p.grain, 640, { reach: 140 }),
    strew((dice) => `<ellipse rx="2.6" ry="2" fill="#2b201a" opacity="${dice() > 0.3 ? 1 : 0}"/>`, 26, { reach: 34 }),
  ],
  xiajiao: [
    steamer(),
    ring(c.dumpling('#fbe3d6', '#e9a98c'), 7, 106, { light: 'big', scale: 1.08 }),
    one(c.dumpling('#fbe3d6', '#e9a98c'), 0, 4, 0, 'big', 1.08),
  ],
  'hongtang-ciba': [
    plate('sand'),
    ...[-62, 0, 62].map((y) => row(p.cube(['#e8a94a', '#dd9a38', '#efb75c'], 54), 3, [-62, y], [62, y], 0, 'big')),
    one(p.drizzle, 0, 0, 0, 'small'),
    strew(p.crumb(['#f0d08c'], 5), 150, { reach: 120 }),
  ],
}

/**
 * `coils` takes colours rather than pieces and goes straight after the bowl, so that toppings lie
 * on the noodles; `huntun` and `ludan` have none. In `zhajiang-mian` the order matters again: the
 * dark pool covers the noodles, the mince with a reach of 52 goes onto the pool, and two heaps of
 * shreds are moved to x -92 and 92, to either side of it. `ludan` has seven halves, six in the
 * ring and one in the middle.
 */
export const noodles: Record<string, Dish> = {
  'niurou-mian': [
    bowl('#8f3d14', 'white', '#57749b'),
    coils(['#f3dca2', '#ecd08c'], 96, { reach: 134 }, 9),
    heap([p.chunk(beef, 52)], 11, { reach: 66, light: 'big', x: 14 }),
    one(p.pakChoi, -92, 30, -50, 'mid', 1.1),
    one(p.pakChoi, -74, 62, -40, 'mid', 1.1),
    spring(18, 110),
  ],
  'qingtang-mian': [
    bowl('#ead9a0', 'celadon'),
    coils(['#fff3cc', '#f8e8b6'], 96, { reach: 136 }, 8),
    row(p.marbled(beef, '#a56a48', 66, 92), 5, [-60, 10], [56, -14], 20),
    heap([p.chunk(['#fffdf6'], 34)], 5, { reach: 40, y: 84 }),
    herbs(9, 110),
    strew(p.crumb(['#c8281a'], 7), 24, { reach: 60, y: -80 }),
  ],
  xiaomian: [
    bowl('#a8220c', 'stone'),
    coils(['#f0cd86', '#e6bf72'], 100, { reach: 132 }, 8),
    strew(p.crumb(['#e0aa66'], 10), 34, { reach: 80 }),
    heap([p.basil], 8, { reach: 118 }),
    strew(p.sesame, 40),
    spring(26, 90),
  ],
  'zhajiang-mian': [
    bowl('#d9b06a', 'blue'),
    coils(['#f8e3ae', '#f1d797'], 120, { reach: 142 }, 10),
    one(p.pool('#4a200e', 116), 0, 0, 0, 'mid'),
    strew(p.minced, 60, { reach: 52 }),
    heap([p.strip(['#7fba4a', '#b7dc8a'], 64, 8)], 20, { reach: 34, x: -92, y: -20 }),
    heap([p.strip(['#f08a34', '#e8417a'], 64, 8)], 20, { reach: 34, x: 92, y: -16 }),
  ],
  'fanqie-jidanmian': [
    bowl('#e3602a', 'white', '#c8452e'),
    coils(['#fbe6b4', '#f5db9c'], 92, { reach: 134 }, 9),
    heap([p.egg, p.tomato], 20, { reach: 84, light: 'big' }),
    spring(18, 110),
  ],
  'suancai-rousimian': [
    bowl('#d9b85c', 'celadon'),
    coils(['#fbeabc', '#f5dfa4'], 96, { reach: 136 }, 9),
    heap([p.strip(['#8a9430', '#a0a83e'], 52, 14), p.strip(['#c47a4a'], 52, 10)], 44, { reach: 78 }),
    strew(p.chilliRing, 9, { reach: 70 }),
  ],
  huntun: [
    bowl('#ecdca4', 'blue', '#fff'),
    heap([c.wonton], 15, { reach: 110, light: 'big' }),
    heap([p.strip(['#2f3b2c'], 40, 8)], 10, { reach: 100 }),
    spring(20, 120),
  ],
  ludan: [
    bowl('#4a1d0c', 'sand'),
    ring(p.halfEgg, 6, 84, { light: 'big', scale: 1.3 }),
    one(p.halfEgg, 0, 0, 0, 'big', 1.3),
    spring(7, 110),
  ],
}
