/*
 * Puts together the cold dishes and the vegetables, each as a vessel followed by the layers that
 * go on it. Layouts such as heap, ring and row are given pieces and return layers, so nothing is
 * drawn until a caller runs those layers with a dice. The list order is the painting order: where
 * sauce is called it comes straight after the vessel, so that the food lies on it. Reach and flat
 * are matched by hand to the vessel, with flatter spreads on the oval platters.
 */
import { coils, heap, one, ring, row, strew } from '../layers.ts'
import * as p from '../pieces.ts'
import { bowl, dip, plate, platter, type Dish } from '../vessels.ts'
import { beef, redOil, sauce, spring, herbs } from './garnish.ts'

/**
 * Spacing is set against the size of the pieces. In koushui-ji three rows lie 52 apart with slices
 * about 79 high, so each row covers the foot of the one above; along a row the step is about 31
 * for slices about 40 wide. The cubes of pidan-doufu are nominally 50 wide at a step of 50 and so
 * form a block of three by three. In suanni-bairou the pool comes after the ring of meat, because
 * it is meant to cover the inner ends of the slices.
 */
export const cold: Record<string, Dish> = {
  'pai-huanggua': [
    plate('white', '#4f8a4a'),
    heap([p.cucumber], 36, { reach: 112, light: 'big' }),
    strew(p.crumb(['#fdf3d6'], 8), 26),
    strew(p.chilliRing, 12),
  ],
  'fuqi-feipian': [
    plate('white', '#c8452e'),
    sauce(redOil, 262),
    heap([p.marbled(beef, '#b98560', 86, 48), p.marbled(['#c9b291'], '#e0d0b4', 78, 44)], 32, { reach: 108 }),
    strew(p.crumb(['#e0aa66'], 9), 34),
    strew(p.sesame, 40),
    herbs(7, 46),
  ],
  'koushui-ji': [
    bowl(redOil, 'white'),
    ...[-48, 4, 56].map((y) =>
      row(p.marbled(['#fbeed2'], '#eec26f', 46, 92), 7, [-92, y - 4], [92, y - 4], 8, 'big', 0.86),
    ),
    strew(p.crumb(['#a3240f', '#c8401c'], 9), 60, { reach: 116 }),
    strew(p.sesame, 50),
    spring(18, 90),
  ],
  'pidan-doufu': [
    plate('stone'),
    sauce('#4a2410', 250),
    ...[-50, 0, 50].map((y) => row(p.cube(['#fffaf0', '#fdf4e2'], 50), 3, [-50, y], [50, y], 0, 'big')),
    ring(p.centuryEgg, 8, 106, { light: 'big', scale: 1.15 }),
    spring(20, 60),
  ],
  'liangban-muer': [
    plate('white', '#57749b'),
    heap([p.woodEar], 40, { reach: 116 }),
    heap([p.strip(['#d8331f'], 46, 9), p.strip(['#e9dfe9'], 46, 8)], 16, { reach: 96 }),
    herbs(9, 80),
  ],
  'laocu-huasheng': [
    bowl('#3c160c', 'white', '#57749b'),
    heap([p.redPeanut], 130, { reach: 132 }),
    strew(p.cube(['#8cc152', '#efe3ee'], 15), 26, { light: 'mid' }),
    herbs(6, 50),
  ],
  'suanni-bairou': [
    plate('sand'),
    ring(p.marbled(['#e9a08c', '#e39683'], '#fff3e4', 58, 96), 14, 94, { light: 'big' }),
    one(p.pool('#b8300f', 110)),
    strew(p.crumb(['#fdf3d6'], 9), 30, { reach: 46 }),
    spring(12, 46),
  ],
  'guihua-nuomiou': [
    platter('white', '#b08a4a'),
    sauce('#c9812f', 330, 190),
    row(p.lotus, 6, [-122, -34], [112, -34], 0, 'big', 1.06),
    row(p.lotus, 6, [-112, 34], [122, 34], 0, 'big', 1.06),
    strew(p.crumb(['#ffc531', '#f7a81d'], 6), 50, { reach: 150, flat: 0.5 }),
  ],
  'jiang-niurou': [
    plate('blue'),
    ring(p.marbled(beef, '#a56a48', 70, 98), 15, 88, { light: 'mid' }),
    one(dip(0, 0, '#3a160c')),
    herbs(5, 118),
  ],
}

/**
 * Heap takes its pieces in turn, so repeating one sets the mix: shousi-baocai names cabbage three
 * times and gets 48 leaves to 16 chillies. In qingchao-shishu both rows have a step of 32 and the
 * second starts 16 further in, so its heads fall between those of the first; its turn of 180
 * points their tips the other way. In xianggu-youcai the ring points the leaves outwards, and the
 * mushrooms follow to cover the stalks in the middle.
 */
export const vegetables: Record<string, Dish> = {
  'suanrong-xilanhua': [
    plate('white', '#4f8a4a'),
    heap([p.broccoli], 26, { reach: 106, light: 'big' }),
    strew(p.crumb(['#fdf3d6'], 8), 40),
  ],
  'qingchao-shishu': [
    platter('white', '#4f8a4a'),
    row(p.pakChoi, 9, [-128, -14], [128, -14], 0, 'big', 1.18),
    row(p.pakChoi, 8, [-112, 22], [112, 22], 180, 'big', 1.1),
    strew(p.crumb(['#fdf3d6'], 9), 30, { reach: 130, flat: 0.5 }),
  ],
  disanxian: [
    plate('sand'),
    sauce('#8a4a1c', 240),
    heap([p.chunk(['#e5b04c', '#d99f38'], 48), p.chunk(['#5b2a5a', '#6e3a68'], 50), p.pepper('#4c9a35')], 42, {
      reach: 112,
      light: 'big',
    }),
    strew(p.crumb(['#fdf3d6'], 8), 16),
  ],
  'ganbian-sijidou': [
    plate('white'),
    heap(
      [p.strip(['#4f8f2f', '#5fa03c', '#437f26'], 84, 14, 8), p.strip(['#4f8f2f', '#5fa03c'], 84, 14, 8), p.dryChilli],
      74,
      { reach: 108 },
    ),
    strew(p.minced, 50),
  ],
  'suanla-tudousi': [
    plate('blue'),
    coils(['#f8e8ae', '#f3dd93', '#fdf2c8'], 150, { reach: 132 }, 8),
    heap([p.strip(['#d8331f'], 54, 7), p.strip(['#4c9a35'], 54, 7)], 18, { reach: 108 }),
  ],
  'shousi-baocai': [
    plate('stone'),
    heap([p.cabbage, p.cabbage, p.cabbage, p.dryChilli], 64, { reach: 118 }),
    strew(p.garlic, 9, { light: 'mid' }),
  ],
  'xianggu-youcai': [
    plate('white', '#b08a4a'),
    sauce('#9a6228', 230),
    ring(p.pakChoi, 14, 80, { light: 'mid' }),
    heap([p.mushroom], 9, { reach: 54, light: 'big' }),
  ],
}
