/*
 * Composes dishes as plain data: three tables map a dish key to a vessel followed by layers of
 * food. The vessel calls run on import and give a finished drawing, while a layer is a function
 * that still waits for dice, so the scatter is settled only when a dish is drawn. List order is
 * layer order, with sauce straight after the vessel and sprinkles such as sesame or herbs towards
 * the end. Colours and garnishes that other tables use too come from the garnish module.
 */
import * as c from '../creatures.ts'
import { heap, one, ring, row, strew } from '../layers.ts'
import * as p from '../pieces.ts'
import { bowl, clayPot, ironPan, plate, platter, tray, type Dish } from '../vessels.ts'
import { chicken, beef, fishMeat, redOil, sauce, spring, herbs, garlicTop } from './garnish.ts'

/**
 * Some numbers belong together. In `kaoya` the two `c.flat` pieces sit at y -58 and 58 with turns
 * of -28 and 28, and the drumsticks at -40 and 40 with -16 and 16, so the bird is mirrored about
 * the breast at y 0; change both sides at once. In `heijiao-niuliu` the flat of 0.78 follows the
 * iron pan, whose inner ellipse is 180 by 140, and 140 / 180 is about 0.78. The 0.5 values in
 * `songshu-guiyu` go with the oval platter in the same way.
 */
export const signature: Record<string, Dish> = {
  'gongbao-jiding': [
    plate('white', '#c8452e'),
    sauce('#8f3a16', 250),
    heap([p.cube(chicken), p.cube(chicken), p.peanut, p.dryChilli, p.cube(chicken), p.cucumber], 78, { reach: 122 }),
    spring(20),
  ],
  maoxuewang: [
    bowl(redOil, 'stone'),
    heap(
      [
        p.cube(['#5d1712', '#6d1e17'], 44),
        p.marbled(['#e58f86'], '#f2b4a6', 58, 40),
        p.strip(['#f6ecd2'], 60, 7),
        p.woodEar,
      ],
      44,
      { reach: 130 },
    ),
    heap([p.dryChilli], 18, { reach: 74 }),
    strew(p.pepperCorn, 30, { reach: 90 }),
    herbs(8, 50),
  ],
  'shuizhu-yu': [
    bowl('#c23a12', 'white', '#c8452e'),
    heap([p.chunk(fishMeat, 44, 1.6)], 30, { reach: 126 }),
    heap([p.dryChilli], 26, { reach: 78 }),
    strew(p.pepperCorn, 40, { reach: 100 }),
    spring(14, 70),
  ],
  kaoya: [
    platter('white', '#b08a4a'),
    ring(p.lettuce, 12, 150, { flat: 0.52, scale: 0.7 }),
    one(c.flat, -46, -58, -28, 'big', 1.1),
    one(c.flat, -46, 58, 28, 'big', 1.1),
    one(c.breast, -14, 0, 0, 'big', 1.08),
    one(c.drumstick, 82, -40, -16, 'big', 1.05),
    one(c.drumstick, 82, 40, 16, 'big', 1.05),
  ],
  'hongshao-rou': [
    clayPot('#5a1c0b'),
    heap([p.belly], 26, { reach: 116, light: 'big' }),
    spring(10, 90),
    strew(p.sesame, 24, { reach: 110 }),
  ],
  'songshu-guiyu': [
    platter('white', '#c8452e'),
    sauce('#d9401c', 330, 190),
    one(c.fish('#c8611f', '#e58a34', '#ffcf7d')),
    heap([p.strip(['#f0a040', '#e98f30'], 40, 15, 4)], 44, { reach: 92, flat: 0.5, x: 8 }),
    strew(p.bean('#5aa637', 15, 15), 16, { reach: 110, flat: 0.5 }),
    strew(p.bean('#f7d98c', 15, 9), 14, { reach: 110, flat: 0.5 }),
  ],
  'heijiao-niuliu': [
    ironPan(),
    heap(
      [
        p.strip(beef, 66, 24),
        p.strip(beef, 66, 24),
        p.strip(['#4f9a35'], 62, 15),
        p.strip(['#d8331f'], 62, 15),
        p.onionRing,
      ],
      62,
      { reach: 118, flat: 0.78 },
    ),
    strew(p.pepperCorn, 46, { reach: 120, flat: 0.8 }),
  ],
}

/**
 * A piece named twice in a heap is a second entry, not a slip: `lazi-ji` lists `p.dryChilli` twice
 * beside one chicken chunk, so chilli holds two of the three entries, and egg does the same
 * against tomato in `fanqie-chaodan`. Dropping a repeat changes the mix. Pieces such as `p.tofu`
 * are handed over as they are, while makers such as `p.strip` and `p.chunk` must be called with
 * their colours first, because a layer needs the piece they return.
 */
export const stirFried: Record<string, Dish> = {
  'yuxiang-rousi': [
    plate('white', '#57749b'),
    sauce('#a5431a', 250),
    heap(
      [
        p.strip(['#d08a5a', '#c47a4a'], 66, 12),
        p.strip(['#2f2220'], 56, 11),
        p.strip(['#ef7f22'], 62, 9),
        p.strip(['#d08a5a'], 66, 12),
        p.strip(['#9cc45e'], 60, 9),
      ],
      110,
      { reach: 116 },
    ),
    spring(12),
  ],
  'huiguo-rou': [
    plate('sand', '#b5722f'),
    sauce('#9a3512', 240),
    heap(
      [
        p.marbled(['#b25a32', '#a34c28'], '#f0cfa6', 78, 46),
        p.marbled(['#b25a32'], '#f0cfa6', 74, 44),
        p.strip(['#4c9a35', '#dcefc0'], 58, 15),
        p.pepper('#d3261c'),
      ],
      48,
      { reach: 114, light: 'big' },
    ),
  ],
  'mapo-doufu': [
    bowl('#b1290d', 'white', '#57749b'),
    heap([p.tofu], 44, { reach: 128, light: 'big' }),
    strew(p.minced, 80, { reach: 130 }),
    strew(p.pepperCorn, 30),
    spring(26, 100),
  ],
  'fanqie-chaodan': [
    plate('celadon'),
    sauce('#e8622e', 250),
    heap([p.egg, p.tomato, p.egg], 44, { reach: 112, light: 'big' }),
    spring(14),
  ],
  'tangcu-liji': [
    plate('white', '#c8452e'),
    sauce('#cf3a12', 250),
    heap([p.chunk(['#dd5a1c', '#cf4a14', '#e86c28'], 38, 1.75)], 34, { reach: 108, light: 'big' }),
    strew(p.sesame, 70),
  ],
  'lazi-ji': [
    plate('sand'),
    heap([p.dryChilli, p.dryChilli, p.chunk(chicken, 34)], 120, { reach: 132 }),
    strew(p.sesame, 60),
    strew(p.pepperCorn, 24),
    spring(10),
  ],
  'xiaochao-niurou': [
    plate('blue'),
    heap(
      [
        p.marbled(beef, '#935434', 66, 40),
        p.marbled(beef, '#935434', 66, 40),
        p.greenChilliRing,
        p.chilliRing,
        p.strip(['#4c9a35'], 44, 8),
      ],
      84,
      { reach: 118 },
    ),
    herbs(8, 90),
  ],
  'ziran-yangrou': [
    plate('stone'),
    ring(p.lettuce, 9, 104),
    heap([p.marbled(['#8f4b26', '#7e3f1e'], '#b87a4e', 60, 38)], 46, { reach: 98, light: 'big' }),
    strew(p.crumb(['#d9a55a', '#c58d40'], 5), 110, { reach: 108 }),
    strew(p.crumb(['#c8281a'], 6), 40, { reach: 100 }),
    herbs(6, 60),
  ],
  'muxu-rou': [
    plate('white', '#b08a4a'),
    heap([p.egg, p.woodEar, p.cucumberSlice, p.marbled(['#cf8a5c'], '#e2ab80', 56, 34)], 50, { reach: 116 }),
  ],
  'nongjia-xiaochaorou': [
    plate('white', '#4f8a4a'),
    sauce('#7d3a16', 240),
    heap([p.greenChilli, p.marbled(['#a8572c'], '#ecc294', 66, 38), p.greenChilli, p.garlic], 66, { reach: 116 }),
    strew(p.chilliRing, 10),
  ],
  'sanbei-ji': [
    clayPot('#3d1408'),
    heap([p.chunk(['#8a3d14', '#7a3210', '#9c4a1c'], 50), p.chunk(['#8a3d14', '#7a3210'], 48), p.garlic], 40, {
      reach: 116,
      light: 'big',
    }),
    heap([p.basil], 12, { reach: 88 }),
  ],
}

/**
 * The spreads turn a list of rows into separate layers. In `kao-jichi`, y -78 gives `c.flat` at
 * -102 and drumsticks at -64, then y 70 gives 46 and 84, so the lower pair is laid over the upper
 * one. In `kao-shenghao` the four x values for the garlic are the even steps of 96 between the row
 * ends -144 and 144, and its y values of -66 and 74 lie 4 below the oyster rows. Change the count
 * or ends of those rows and the garlic list must follow.
 */
export const grilled: Record<string, Dish> = {
  'yangrou-chuan': [
    tray(),
    row(c.skewer(['#8f4a22', '#7e3c18', '#a05a2c', '#c98a58']), 6, [-138, 0], [138, 0], 0, 'big'),
    strew(p.crumb(['#d9a55a', '#c8281a', '#e2b76c'], 5), 160, { reach: 165, flat: 0.72 }),
    strew(p.sesame, 60, { reach: 160, flat: 0.7 }),
  ],
  'kao-jichi': [
    tray('wood'),
    ...[-78, 70].flatMap((y) => [
      row(c.flat, 3, [-146, y - 24], [84, y - 24], -62, 'big', 1.05),
      row(c.drumstick, 3, [-116, y + 14], [114, y + 14], 8, 'big', 0.86),
    ]),
    strew(p.sesame, 90, { reach: 160, flat: 0.65 }),
    strew(p.crumb(['#c8281a'], 5), 50, { reach: 150, flat: 0.6 }),
  ],
  'kao-qiezi': [
    platter('stone'),
    one(p.eggplant),
    strew(p.crumb(['#fdf3d6', '#f3d58c'], 12), 110, { reach: 122, flat: 0.32 }),
    strew(p.chilliRing, 20, { reach: 115, flat: 0.3 }),
    strew(p.scallion, 30, { reach: 118, flat: 0.3 }),
  ],
  'kao-shenghao': [
    tray(),
    ...[-70, 70].map((y) => row(c.oyster, 4, [-144, y], [144, y], 4, 'big', 1.12)),
    ...[-144, -48, 48, 144].flatMap((x) => [garlicTop(x, -66), garlicTop(x, 74)]),
  ],
  'kao-yangpai': [
    tray('wood'),
    row(c.rib(), 6, [-130, 6], [130, 6], 6, 'big', 1.45),
    strew(p.crumb(['#d9a55a', '#e8c27c'], 5), 120, { reach: 150, flat: 0.5, y: 30 }),
    herbs(5, 120),
  ],
}
