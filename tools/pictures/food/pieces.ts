/*
 * Draws bits of food, and a few shapes as large as a dish, as SVG fragments around the origin for
 * layers to repeat, turn and scale. Factories take colours and sizes once and return a piece; the
 * piece runs again for each copy and takes its variation from the dice it is handed. Nothing is
 * remembered between copies, so the look follows from the settings and the order of throws. An
 * extra throw inside a piece therefore shifts everything the same dice gives afterwards.
 */
import { between, blob, pick, round, times, type Piece } from './svg.ts'

/** Chunks, cubes, slices and shreds: most food on a plate is one of these in its own colours. */
export const chunk =
  (colours: string[], size = 42, long = 1.15): Piece =>
  (dice) =>
    `<path d="${blob(dice, size * long, size)}" fill="${pick(dice, colours)}"/>`

export const cube =
  (colours: string[], size = 36): Piece =>
  (dice) => {
    // Width and height are thrown separately, so hardly any cube is quite square: at size 36 the
    // width lies between 32.4 and 40.3, the height between 31.7 and 37.8.
    const [width, height] = [size * between(dice, 0.9, 1.12), size * between(dice, 0.88, 1.05)]
    // Starting at minus half the width and height keeps the centre on the origin, the point a
    // layer turns the piece around. The corner radius follows the nominal size and so is the same
    // for all copies.
    return `<rect x="${round(-width / 2)}" y="${round(-height / 2)}" width="${round(width)}" height="${round(height)}" rx="${round(size * 0.2)}" fill="${pick(dice, colours)}"/>`
  }

export const strip =
  (colours: string[], length = 60, width = 13, bend = 14): Piece =>
  (dice) => {
    // Half the length, since the strip runs equally far to both sides of the origin: with length
    // 60 it is between 25.5 and 33.
    const half = (length / 2) * between(dice, 0.85, 1.1)
    // A negative arch bends the strip upwards, a positive one downwards.
    const arch = between(dice, -bend, bend)
    // The circle paints nothing, but it makes the bounding box as high as the strip is long. A
    // nearly straight stroke alone has a box of almost no height, which would leave too little
    // room for a filter whose region is measured by that box. The arch is the control point, not
    // the depth of the bend: with 12 the curve passes the middle at y 7 and ends at 4.
    return `<circle r="${round(half)}" fill="none"/><path d="M${round(-half)} 0Q0 ${round(arch)} ${round(half)} ${round(arch / 3)}" fill="none" stroke="${pick(dice, colours)}" stroke-width="${width}" stroke-linecap="round"/>`
  }

/** A thin slice of meat with a paler edge of fat. */
export const marbled =
  (lean: string[], fat: string, width = 62, height = 36): Piece =>
  (dice) => {
    // The fat is the full slice and the lean a smaller shape on top, moved down by a tenth of the
    // height so that more fat shows above. For 62 by 36 the lean is about 50 by 22, leaving
    // roughly 10 of fat above and 3 below, before the outlines waver.
    const outline = blob(dice, width, height, 0.1)
    return `<path d="${outline}" fill="${fat}"/><path d="${blob(dice, width * 0.8, height * 0.62, 0.14)}" transform="translate(0 ${round(height * 0.1)})" fill="${pick(dice, lean)}"/>`
  }

/** A cube of belly pork: rind, fat and lean in layers. */
export const belly: Piece = (dice) => {
  // The paler bands sit at fixed distances from the top, 11 to 22 and 28 to 34. Only the dark
  // layer at the bottom takes up the thrown height and is 8 to 14 thick, so a height below 34
  // would push a band out of the cube.
  const height = between(dice, 42, 48)
  return `<rect x="-27" y="${-height / 2}" width="54" height="${height}" rx="9" fill="#7a2410"/>
    <rect x="-27" y="${-height / 2 + 11}" width="54" height="11" fill="#dd9a62"/><rect x="-27" y="${-height / 2 + 28}" width="54" height="6" fill="#c87c48"/>`
}

/**
 * Width and height are full measures, halved here for the radii. The dice is ignored, so copies
 * differ only in how a layer places them.
 */
export const bean =
  (colour: string, width = 20, height = 14): Piece =>
  () =>
    `<ellipse rx="${width / 2}" ry="${height / 2}" fill="${colour}"/>`

export const peanut: Piece = (dice) =>
  `<ellipse rx="13" ry="9" fill="${pick(dice, ['#d99a55', '#c98543', '#e2ab6a'])}"/><path d="M-11 0H11" stroke="#a9662c" stroke-width="1.6"/>`

export const redPeanut: Piece = (dice) =>
  `<ellipse rx="15" ry="10.5" fill="${pick(dice, ['#a8402a', '#963420', '#b84e34'])}"/>`

/**
 * The size is the outer diameter and hole the share of the radius that the inner disc takes: 16
 * and 0.5 give radii of 8 and 4. The hole is painted, not cut out, so food below does not show
 * through it.
 */
const ringOf = (outer: string, inner: string, size: number, hole: number) =>
  `<circle r="${size / 2}" fill="${outer}"/><circle r="${round((size / 2) * hole)}" fill="${inner}"/>`

/** Chopped spring onion. */
export const scallion: Piece = (dice) =>
  ringOf(pick(dice, ['#4f9a35', '#66b043', '#3f8a2c']), '#dff0c0', between(dice, 9, 13), 0.5)
export const chilliRing: Piece = (dice) => ringOf(pick(dice, ['#d3261c', '#bd1c15']), '#f6c9a2', 16, 0.5)
export const greenChilliRing: Piece = (dice) => ringOf(pick(dice, ['#4c9a2e', '#3b8524']), '#d8ecb2', 17, 0.52)
/**
 * An open bow rather than a closed ring: radius 28 between ends 52 apart, rising about 17.6 above
 * them.
 */
export const onionRing: Piece = () =>
  `<path d="M-26 8A28 28 0 0 1 26 8" fill="none" stroke="#efe3ee" stroke-width="7" stroke-linecap="round"/>`

/** A dried red chilli with its stalk. */
export const dryChilli: Piece = (dice) =>
  `<path d="M-25 1C-16 -9 8 -9 26 3C8 9 -16 9 -25 1Z" fill="${pick(dice, ['#a3150f', '#b91d14', '#8c0f0c'])}"/><path d="M-25 1l-8 -3" stroke="#7b5a24" stroke-width="3" stroke-linecap="round"/>`

export const greenChilli: Piece = (dice) =>
  `<path d="M-34 -3C-14 -12 14 -11 34 2C14 12 -14 10 -34 -3Z" fill="${pick(dice, ['#4c9630', '#3e8427', '#5fa83c'])}"/>`

/**
 * With a single colour to pick from, copies differ only in outline, which is nominally 42.5 by 34.
 */
export const pepper = (colour: string): Piece => chunk([colour], 34, 1.25)

export const coriander: Piece = (dice) => {
  // Picked once and kept, so that leaves and stalk share the same green; a second pick could give
  // another one.
  const green = pick(dice, ['#4c9a35', '#3c8729', '#5aab42'])
  return `<g fill="${green}"><circle cx="-6" r="6"/><circle cx="5" cy="-5" r="6"/><circle cx="5" cy="6" r="6"/></g><path d="M0 0L-20 9" stroke="${green}" stroke-width="2.6"/>`
}

export const basil: Piece = (dice) =>
  `<path d="M-26 0C-10 -17 14 -14 26 0C14 14 -10 17 -26 0Z" fill="${pick(dice, ['#2f7a2c', '#3b8c35'])}"/><path d="M-24 0H22" stroke="#8cc06c" stroke-width="2"/>`

export const lettuce: Piece = (dice) =>
  `<path d="${blob(dice, 92, 70, 0.24)}" fill="${pick(dice, ['#8cc152', '#9fd065', '#7ab445'])}"/><path d="M-36 0Q0 -6 36 2" stroke="#d8efb0" stroke-width="4" fill="none"/>`

export const cabbage: Piece = (dice) =>
  `<path d="${blob(dice, 64, 48, 0.22)}" fill="${pick(dice, ['#dbe8a8', '#c6dd8a', '#eaf1c8', '#b4d175'])}"/><path d="M-22 3Q0 -4 22 -2" stroke="#f7fae4" stroke-width="5" fill="none"/>`

/** A head of pak choi cut lengthwise: white stalk, green leaf, the tip pointing up. */
export const pakChoi: Piece = (dice) =>
  `<path d="M-9 52C-18 22 -9 4 0 -2C9 4 18 22 9 52Z" fill="#e6f0c4"/><path d="M0 8C-34 -6 -30 -48 0 -60C30 -48 34 -6 0 8Z" fill="${pick(dice, ['#3f8f33', '#357f2b', '#4b9d3c'])}"/><path d="M0 40V-44" stroke="#bcdc90" stroke-width="4"/>`

/**
 * The stalk comes first so that the florets cover its top. One colour is picked for the whole
 * group, which lets the five discs merge into a single crown.
 */
export const broccoli: Piece = (dice) =>
  `<path d="M-8 6L-6 34H6L8 6Z" fill="#a9cf78"/><g fill="${pick(dice, ['#3c8a34', '#347c2d', '#479a3d'])}"><circle cx="-17" cy="2" r="15"/><circle cx="17" cy="2" r="15"/><circle cy="-10" r="19"/><circle cx="-9" cy="-18" r="10"/><circle cx="11" cy="-17" r="10"/></g>`

export const mushroom: Piece = () =>
  `<circle r="30" fill="#6d4527"/><path d="M-15 -6L15 6M-6 15L6 -15" stroke="#ecd4ae" stroke-width="6" stroke-linecap="round"/>`

/** Wood ear: dark ruffles. */
export const woodEar: Piece = (dice) =>
  `<path d="${blob(dice, 56, 46, 0.34)}" fill="${pick(dice, ['#3a2a26', '#2b1f1d', '#4a362f'])}"/><path d="M-14 -4Q-4 -14 6 -4T20 0" stroke="#715850" stroke-width="4" fill="none" stroke-linecap="round"/>`

/**
 * The skin follows the same top edge and right end as the flesh below it. Change both paths
 * together, or flesh will show outside the skin.
 */
export const cucumber: Piece = (dice) =>
  `<path d="M-24 -13H20Q28 -13 28 0Q28 13 20 13H-24Z" fill="#cfe8a4"/><path d="M-24 -13H20Q28 -13 28 0H20Q19 -5 14 -5H-24Z" fill="${pick(dice, ['#3f8f3a', '#347f30', '#4e9e45'])}"/><path d="M-16 5H10" stroke="#f1f8dc" stroke-width="3" stroke-dasharray="5 5"/>`

export const cucumberSlice: Piece = () =>
  `<circle r="25" fill="#3f8f3a"/><circle r="22" fill="#dcefbb"/><circle r="12" fill="#c6e29a"/>`

export const tomato: Piece = (dice) =>
  `<path d="M-30 -8Q0 34 30 -8Q0 4 -30 -8Z" fill="${pick(dice, ['#dd3a26', '#cf2d1c', '#e8513a'])}"/><path d="M-22 -5Q0 8 22 -5" stroke="#f79a72" stroke-width="4" fill="none"/>`

export const egg: Piece = (dice) =>
  `<path d="${blob(dice, 58, 42, 0.26)}" fill="${pick(dice, ['#fbcf3e', '#f7bd2c', '#ffdc66'])}"/>`
export const halfEgg: Piece = () =>
  `<ellipse rx="30" ry="25" fill="#f3dcc0"/><ellipse rx="27" ry="22" fill="#fffaf0"/><circle r="14" fill="#f6a41f"/>`
export const centuryEgg: Piece = () =>
  `<path d="M-32 0Q0 -30 32 0Q0 16 -32 0Z" fill="#4e3a22"/><path d="M-18 -1Q0 -16 18 -1Q0 8 -18 -1Z" fill="#4a5b4b"/><path d="M-9 -2Q0 -8 9 -2Q0 3 -9 -2Z" fill="#1f2a26"/>`

/**
 * The factory is called once here, yet each copy still throws its own size and colour. Use it as a
 * piece, without calling it for a new one.
 */
export const tofu = cube(['#fbe6c0', '#f7d9ab', '#fdeed3'], 42)

/**
 * Seven holes sit on a circle of radius 21, about 51.4 degrees apart. With radius 7 each, they
 * keep about 4 between neighbours, 6.5 to the middle hole and 6 to the edge of the pale disc.
 */
export const lotus: Piece = () =>
  `<circle r="38" fill="#a8562c"/><circle r="34" fill="#d58a55"/><g fill="#fff6e4"><circle r="7.5"/>${times(7, (index) => `<circle cx="${round(Math.cos((index * 2 * Math.PI) / 7) * 21)}" cy="${round(Math.sin((index * 2 * Math.PI) / 7) * 21)}" r="7"/>`)}</g>`

/**
 * The 14 ticks divide the yellow band between radius 20 and 30 into kernels. The step of 25.7 is
 * 360 / 14 rounded, which leaves the full turn only 0.2 degrees short.
 */
export const corn: Piece = () =>
  `<circle r="30" fill="#f8c52e"/><circle r="20" fill="#fdf0c0"/>${times(14, (index) => `<path d="M0 -20V-30" stroke="#d99a12" stroke-width="2.4" transform="rotate(${index * 25.7})"/>`)}<circle r="9" fill="#f2dfa0"/>`

export const garlic: Piece = () => `<ellipse rx="13" ry="9" fill="#fbeecb"/>`
export const minced: Piece = (dice) =>
  `<circle r="${round(between(dice, 3.5, 6.5))}" fill="${pick(dice, ['#8a4a22', '#743a18', '#a05c30'])}"/>`
/**
 * The size is the height, and the width is 1.3 times that: a crumb of 8 is nominally 10.4 wide.
 */
export const crumb =
  (colours: string[], size = 6): Piece =>
  (dice) =>
    `<path d="${blob(dice, size * 1.3, size, 0.2)}" fill="${pick(dice, colours)}"/>`
export const sesame: Piece = () => `<ellipse rx="4.4" ry="2.6" fill="#fff3d2"/>`
export const grain: Piece = (dice) => `<ellipse rx="8" ry="3.8" fill="${pick(dice, ['#fffdf7', '#f8f3e6', '#fff'])}"/>`
export const pepperCorn: Piece = (dice) => `<circle r="4" fill="${pick(dice, ['#5a2a1a', '#3d2018', '#70402a'])}"/>`

/** Egg stirred into hot soup: soft torn ribbons. */
export const wisp =
  (colours: string[]): Piece =>
  (dice) => {
    const [reach, sway] = [between(dice, 14, 32), between(dice, 6, 18)]
    // T mirrors the previous control point, which turns the ribbon into a wave. With reach 20 and
    // sway 12 it rises towards (-10, -12), passes the origin, dips towards (10, 12) and ends at
    // (20, 6).
    return `<path d="M${round(-reach)} 0Q${round(-reach / 2)} ${round(-sway)} 0 0T${round(reach)} ${round(sway / 2)}" fill="none" stroke="${pick(dice, colours)}" stroke-width="${round(between(dice, 7, 16))}" stroke-linecap="round"/>`
  }

/** Syrup poured to and fro. */
export const drizzle: Piece = () =>
  `<path d="M-104 -84Q-20 -104 92 -88Q116 -74 60 -60L-84 -34Q-112 -20 -60 -12L80 8Q112 20 60 32L-78 58Q-104 74 -40 84L70 92" fill="none" stroke="#5d230c" stroke-width="12" stroke-linecap="round"/>`

/** A flaky pancake: rolled up, pressed flat, baked and cut in six. */
export const pancake: Piece = (dice) =>
  `<path d="${blob(dice, 272, 268, 0.03)}" fill="#e3b265"/><path d="M0 0C20 -24 44 4 22 30C-6 58 -58 34 -52 -10C-44 -68 40 -78 74 -26C104 30 52 94 -14 92C-82 88 -116 16 -90 -44" stroke="#b87a30" stroke-width="9" fill="none" stroke-linecap="round"/>
  ${times(3, (cut) => `<path d="M-126 0H126" stroke="#8f5a28" stroke-width="6" transform="rotate(${cut * 60 + 20})"/>`)}`

/**
 * Skin first, then the smaller cut face, so that a dark rim remains all round. From stalk to tip
 * it spans about x -186 to 170, far more than most pieces here, so it suits being laid singly.
 */
export const eggplant: Piece = () =>
  `<path d="M-150 -6C-120 -40 -20 -50 70 -66C150 -76 176 -30 170 4C164 44 120 70 60 60C-20 50 -120 34 -150 -6Z" fill="#4d2350"/><path d="M-150 -6L-186 -20" stroke="#5f7a33" stroke-width="16" stroke-linecap="round"/>
  <path d="M-122 -5C-90 -28 -10 -34 72 -48C130 -56 152 -24 148 4C142 32 110 50 58 42C-10 34 -92 20 -122 -5Z" fill="#d3a862"/>`

export const squid: Piece = () =>
  `<rect x="-30" y="-17" width="60" height="34" rx="15" fill="#f0c9a4"/><path d="M-19 -15V15M-7 -16V16M5 -16V16M17 -15V15" stroke="#c98556" stroke-width="4"/>`

/** A slab of sauce, broth or oil: its colour shows between the pieces. */
export const pool =
  (colour: string, width = 270, height = width): Piece =>
  (dice) =>
    `<path d="${blob(dice, width, height, 0.05)}" fill="${colour}"/>`
