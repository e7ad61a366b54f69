/*
 * Composes seafood dishes and soups as vessel-first lists of layers, in two tables looked up by
 * dish key. Broth colour comes in through the vessel when it is a bowl or clay pot, whereas plates
 * and platters get a separate sauce layer where a dish needs one. Garlic and herb layers are
 * shared with the other recipe tables.
 */
import * as c from '../creatures.ts'
import { heap, one, ring, row, strew } from '../layers.ts'
import * as p from '../pieces.ts'
import { bowl, clayPot, dip, ironPan, plate, platter, type Dish } from '../vessels.ts'
import { fishMeat, sauce, spring, herbs, garlicTop } from './garnish.ts'

/**
 * `suanrong-shanbei` repeats the ring's geometry by hand: n times 60 degrees, clockwise from the
 * top, at radius 100 against the ring's 96. So n = 0 gives (0, -100), n = 1 about (87, -50) and n
 * = 3 (0, 100). The six numbers must match the ring's count of 6, and the last `garlicTop` serves
 * the scallop in the middle.
 */
export const seafood: Record<string, Dish> = {
  'qingzheng-luyu': [
    platter('white', '#57749b'),
    sauce('#8a5a2a', 340, 200),
    one(c.fish()),
    heap(
      [
        p.strip(['#e9f3cf', '#8cc152', '#5ea33c'], 74, 6),
        p.strip(['#d8331f'], 60, 6),
        p.strip(['#e9f3cf', '#8cc152'], 74, 6),
      ],
      44,
      { reach: 70, flat: 0.5, x: -4, light: 'small' },
    ),
  ],
  'xiangla-xie': [
    plate('white', '#c8452e'),
    sauce('#a8300f', 270),
    heap([p.dryChilli, p.greenChilli], 30, { reach: 132 }),
    one(c.crab, 0, 8, 0, 'big', 1.28),
    strew(p.sesame, 40),
    spring(14, 130),
  ],
  'suanrong-shanbei': [
    plate('blue'),
    ring(c.scallop, 6, 96, { light: 'big', scale: 1.02 }),
    one(c.scallop, 0, 0, 0, 'big', 1.02),
    ...[0, 1, 2, 3, 4, 5].map((n) => garlicTop(Math.sin((n * Math.PI) / 3) * 100, -Math.cos((n * Math.PI) / 3) * 100)),
    garlicTop(0, -5),
  ],
  'baizhuo-xia': [
    plate('celadon'),
    ring(c.sea.poached, 14, 104, { light: 'big' }, 20),
    one(dip(0, 0, '#5a2410')),
    spring(5, 24),
  ],
  'youmen-daxia': [
    platter('white', '#c8452e'),
    sauce('#c2340e', 330, 190),
    row(c.shrimp('#dd4a1c', '#f59a6a'), 7, [-130, -32], [120, -32], 6, 'big', 1.25),
    row(c.shrimp('#dd4a1c', '#f59a6a'), 7, [-112, 42], [138, 42], 6, 'big', 1.25),
    spring(14, 110),
  ],
  'lachao-huage': [
    plate('sand'),
    sauce('#8f3a16', 250),
    heap([c.clam, c.clam, c.clam, p.dryChilli], 56, { reach: 120, light: 'mid' }),
    spring(14),
  ],
  'suancai-yu': [
    bowl('#dcb544', 'celadon'),
    heap([p.chunk(fishMeat, 42, 1.7), p.chunk(fishMeat, 42, 1.7), p.chunk(['#97a03a', '#82902e'], 38, 1.6)], 42, {
      reach: 128,
    }),
    strew(p.chilliRing, 18, { reach: 90 }),
    strew(p.greenChilliRing, 10, { reach: 90 }),
    herbs(6, 46),
  ],
  'tieban-youyu': [
    ironPan(),
    heap([p.squid, p.squid, p.onionRing, p.pepper('#d8331f'), p.pepper('#4c9a35')], 50, {
      reach: 118,
      flat: 0.78,
      light: 'big',
    }),
    strew(p.crumb(['#c8401c'], 6), 60, { flat: 0.8 }),
    strew(p.sesame, 40, { flat: 0.8 }),
  ],
}

/**
 * Here the first argument of `bowl` or `clayPot` is the broth, and a bowl's rim glaze comes
 * second, unlike `plate`, which starts with the rim. No sauce layer is needed, since the vessel
 * drawing already holds the liquid and the food is laid on it.
 */
export const soups: Record<string, Dish> = {
  'xihu-niurougeng': [
    bowl('#e8dcae', 'celadon'),
    strew(p.wisp(['#fffaf0', '#faf1dc']), 44),
    strew(p.minced, 70, { reach: 130 }),
    strew(p.cube(['#fffaf0'], 15), 30),
    herbs(14, 110),
  ],
  'fanqie-danhuatang': [
    bowl('#e5702a', 'white', '#c8452e'),
    heap([p.tomato], 10, { reach: 116, light: 'big' }),
    strew(p.wisp(['#ffd964', '#fbcf50', '#ffe28a']), 46),
    spring(22, 120),
  ],
  'yumi-paigutang': [
    clayPot('#dca14e'),
    heap([p.corn, p.chunk(['#b98a62', '#a97850'], 54), p.chunk(['#ef8632'], 40)], 21, { reach: 108, light: 'big' }),
    strew(p.bean('#d8331f', 13, 9), 16, { reach: 120 }),
    spring(10, 110),
  ],
  'suanla-tang': [
    bowl('#a5602a', 'stone'),
    heap([p.strip(['#fff6e2'], 56, 9), p.strip(['#2f2220'], 50, 9), p.strip(['#d99a6c'], 50, 8)], 60, { reach: 126 }),
    strew(p.wisp(['#fbd56a', '#ffe28a']), 20),
    herbs(9, 100),
  ],
}
