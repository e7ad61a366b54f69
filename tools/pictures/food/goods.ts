/*
 * Draws drinks and table goods as dishes whose vessel is nothing but a shadow on the table. The
 * layers that follow are painted from back to front: bodies go through lit, while labels, emblems
 * and highlights are laid flat on top. Cans, bottles and jugs are built from colours and an icon
 * name, the other goods are fixed drawings. No layer here uses the dice.
 */
import { iconPath } from '../drawing.ts'
import { place, type Layer } from './svg.ts'
import type { Dish, Vessel } from './vessels.ts'

/** Drinks and table things, seen from the front and standing on the table. */
const standing = (width: number): Vessel => ({
  room: 1.1,
  drawing: `<ellipse cx="8" cy="178" rx="${width}" ry="20" fill="#1c1410" opacity=".34" filter="url(#soft)"/>`,
})

/**
 * The zeros are position and turn: the drawing already has its final coordinates and only needs
 * the light.
 */
const lit =
  (drawing: string): Layer =>
  () =>
    place(drawing, 0, 0, 0, 'big')
/**
 * The round ends reach 5 beyond top and bottom, half the stroke width.
 */
const shine =
  (x: number, top: number, bottom: number): Layer =>
  () =>
    `<path d="M${x} ${top}V${bottom}" stroke="#fff" stroke-width="10" stroke-linecap="round" opacity=".45"/>`
/**
 * Icons are drawn on a ground of 256, so scaling by size / 256 and moving back by half the size
 * centres them on x 0 and the given y. With size 66 and y 6 the icon spans -27 to 39. An unknown
 * icon name throws only when the layer runs, not when the dish is put together.
 */
const emblem =
  (icon: string, colour: string, y: number, size = 66): Layer =>
  () =>
    `<g transform="translate(${-size / 2} ${y - size / 2}) scale(${size / 256})" color="${colour}">${iconPath(icon)}</g>`

/**
 * Disc and emblem share the centre y 6. The corners of the 66 wide icon lie about 47 from it,
 * inside the radius of 54. The icon takes the colour of the can, so band must contrast with
 * colour.
 */
const can = (colour: string, band: string, icon: string): Dish => [
  standing(84),
  lit(
    `<path d="M-62 -146L-74 -126V134L-62 154H62L74 134V-126L62 -146Z" fill="${colour}"/><path d="M-62 -146H62L68 -136H-68ZM-68 144H68L62 154H-62Z" fill="#c9ccd2"/>`,
  ),
  () => `<circle cy="6" r="54" fill="${band}"/>`,
  emblem(icon, colour, 6),
  shine(-52, -104, 112),
]

/**
 * The label spans y 8 to 106, so its middle is 57, where the emblem sits; at size 70 that leaves
 * 14 above and below. Move one and the other has to follow.
 */
const bottle = (glass: string, label: string, icon: string, cap = '#d8b25a'): Dish => [
  standing(72),
  lit(
    `<path d="M-20 -164H20V-96C22 -66 60 -58 60 -18V136Q60 156 40 156H-40Q-60 156 -60 136V-18C-60 -58 -22 -66 -20 -96Z" fill="${glass}"/>`,
  ),
  lit(`<rect x="-24" y="-172" width="48" height="30" rx="8" fill="${cap}"/>`),
  () => `<rect x="-60" y="8" width="120" height="98" fill="${label}"/>`,
  emblem(icon, glass, 57, 70),
  shine(-42, -6, 134),
]

/** A glass jug, full to below the rim, with a handle. */
const jug = (drink: string, icon: string): Dish => [
  standing(100),
  lit(`<path d="M70 -86C150 -96 150 72 66 62" fill="none" stroke="#dfe8ee" stroke-width="20"/>`),
  () => `<path d="M-92 -132L-70 -118L-80 130Q-78 154 -54 154H54Q78 154 80 130L70 -132Z" fill="#eef5f8" opacity=".85"/>`,
  lit(`<path d="M-66 -70H66L70 128Q68 144 52 144H-52Q-68 144 -70 128Z" fill="${drink}"/>`),
  emblem(icon, '#ffffffcc', 40, 84),
  shine(-50, -50, 116),
]

/**
 * Handle and spout come before the belly, which hides where they join it. The lid comes after,
 * overlapping the top of the belly.
 */
const teapot: Dish = [
  standing(128),
  lit(
    `<path d="M96 -20C164 -40 168 84 84 80" fill="none" stroke="#5f8f86" stroke-width="20"/><path d="M-84 40L-160 -40L-132 -54L-64 -8Z" fill="#6fa198"/>`,
  ),
  lit(
    `<path d="M-104 40C-104 -32 -60 -66 0 -66C60 -66 104 -32 104 40C104 106 66 142 0 142C-66 142 -104 106 -104 40Z" fill="#79aca2"/>`,
  ),
  lit(`<path d="M-58 -62Q0 -100 58 -62Z" fill="#6fa198"/><circle cy="-92" r="15" fill="#6fa198"/>`),
  emblem('flower-lotus-fill', '#eef7f2', 44, 104),
]

/**
 * The tissue reaches down to y -40 and the box begins at -44, so the box must come second to hide
 * the cut edge.
 */
const tissues: Dish = [
  standing(146),
  lit(`<path d="M-52 -40C-66 -110 -20 -130 -4 -104C14 -142 70 -120 50 -40Z" fill="#fdfdfd"/>`),
  lit(`<rect x="-144" y="-44" width="288" height="188" rx="20" fill="#8fb4e8"/>`),
  () => `<path d="M-60 -30H60" stroke="#5f86bd" stroke-width="12" stroke-linecap="round"/>`,
  emblem('leaf-fill', '#fff', 60, 96),
]

/**
 * The lid is painted over the box and overlaps its top by 10, so no gap shows between them.
 */
const takeaway: Dish = [
  standing(140),
  lit(`<path d="M-124 -40H124L104 150H-104Z" fill="#d9a765"/>`),
  lit(`<rect x="-138" y="-76" width="276" height="46" rx="12" fill="#e9bf83"/>`),
  emblem('bowl-steam-fill', '#fff6e6', 60, 108),
]

/**
 * Painted from back to front: chopsticks, cup, saucer, bowl. The foot of the cup at y 40
 * disappears behind the bowl, whose rim lies at -4.
 */
const tableware: Dish = [
  standing(150),
  lit(`<path d="M104 -150L122 150M134 -146L140 150" stroke="#9c5f33" stroke-width="11" stroke-linecap="round"/>`),
  lit(`<path d="M-76 -86H20L10 40H-66Z" fill="#dbe8ee"/>`),
  lit(`<ellipse cx="-28" cy="126" rx="124" ry="24" fill="#f2f0ea"/>`),
  lit(`<path d="M-122 -4H66C66 66 30 108 -28 108C-86 108 -122 66 -122 -4Z" fill="#fbfaf6"/>`),
  () => `<path d="M-114 26Q-28 44 58 26" stroke="#57749b" stroke-width="7" fill="none"/>`,
]

/**
 * The keys become the names of the finished drawings and share one record with the dishes of all
 * other tables, so they must differ from those too.
 */
export const goods: Record<string, Dish> = {
  kele: can('#b3261e', '#fff4ef', 'drop-fill'),
  liangcha: can('#c98a1e', '#fff7e2', 'leaf-fill'),
  yezhi: can('#3f7fb5', '#f5fbff', 'tree-palm-fill'),
  suannai: bottle('#f1ece2', '#7fb0dc', 'cow-fill', '#5b8fc4'),
  kuangquanshui: bottle('#bfe0f2', '#4f93cf', 'mountains-fill', '#3d7fbe'),
  pijiu: bottle('#3e7a45', '#f3ead0', 'beer-stein-fill'),
  huangjiu: bottle('#8a4a1c', '#f2d9a6', 'grains-fill', '#b3261e'),
  baijiu: bottle('#eaf0f2', '#c8372a', 'plant-fill', '#c8372a'),
  hongjiu: bottle('#4a1526', '#f4ebe0', 'wine-fill', '#8c2038'),
  chengzhi: jug('#f59a23', 'orange-slice-fill'),
  suanmeitang: jug('#6d1f2c', 'cherries-fill'),
  juhuacha: teapot,
  canju: tableware,
  zhijin: tissues,
  dabaohe: takeaway,
}
