/** A seeded source of numbers from 0 to 1: the same dish is drawn the same way every time. */
export type Dice = () => number
/** One thing on the plate, drawn around 0,0. */
export type Piece = (dice: Dice) => string
/** A layer of food, drawn around the middle of the plate. */
export type Layer = (dice: Dice) => string

export function diceFor(seed: string): Dice {
  let state = [...seed].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 7)
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

export const between = (dice: Dice, from: number, to: number) => from + dice() * (to - from)
export const pick = <T>(dice: Dice, list: readonly T[]) => list[Math.floor(dice() * list.length)]!
export const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('')
export const round = (value: number) => Math.round(value * 10) / 10

/** A closed soft outline, a little different each time. */
export function blob(dice: Dice, width: number, height: number, wobble = 0.16) {
  const points = Array.from({ length: 8 }, (_, index) => {
    const reach = 1 + (dice() - 0.5) * 2 * wobble
    const angle = (index / 8) * 2 * Math.PI
    return [(Math.cos(angle) * width * reach) / 2, (Math.sin(angle) * height * reach) / 2] as const
  })
  const middle = (index: number) => {
    const [a, b] = [points[index % 8]!, points[(index + 1) % 8]!]
    return `${round((a[0] + b[0]) / 2)} ${round((a[1] + b[1]) / 2)}`
  }
  const curves = points.map((_, index) => {
    const corner = points[(index + 1) % 8]!
    return `Q${round(corner[0])} ${round(corner[1])} ${middle(index + 1)}`
  })
  return `M${middle(0)}${curves.join('')}Z`
}

/**
 * Light from the upper left that gives flat shapes a body: the blurred outline serves as a height map.
 * `big` suits chunks, `mid` slices, `small` shreds and grains, `sheen` sauces and broths.
 */
const lights = {
  big: { blur: 5, height: 7, shine: 0.75, shadow: 5 },
  mid: { blur: 3, height: 4, shine: 0.65, shadow: 3.5 },
  small: { blur: 1.4, height: 2, shine: 0.5, shadow: 2 },
  sheen: { blur: 7, height: 5, shine: 0.8, shadow: 0 },
}
export type Light = keyof typeof lights

export const lightFilters = Object.entries(lights)
  .map(
    ([id, { blur, height, shine, shadow }]) => `
<filter id="${id}" x="-30%" y="-30%" width="170%" height="180%" color-interpolation-filters="sRGB">
  <feGaussianBlur in="SourceAlpha" stdDeviation="${blur}" result="relief"/>
  <feDiffuseLighting in="relief" surfaceScale="${height}" diffuseConstant="1.12" lighting-color="#fffaf2" result="day">
    <feDistantLight azimuth="235" elevation="60"/></feDiffuseLighting>
  <feSpecularLighting in="relief" surfaceScale="${height}" specularConstant="${shine}" specularExponent="36" lighting-color="#fff" result="gloss">
    <feDistantLight azimuth="235" elevation="52"/></feSpecularLighting>
  <feComposite in="SourceGraphic" in2="day" operator="arithmetic" k1="0.95" k2="0.08" result="body"/>
  <feComposite in="body" in2="gloss" operator="arithmetic" k2="1" k3="0.7" result="lit"/>
  <feComposite in="lit" in2="SourceAlpha" operator="in" result="food"/>
  <feDropShadow in="SourceAlpha" dx="${shadow * 0.5}" dy="${shadow}" stdDeviation="${shadow * 0.8 + 0.1}" flood-color="#3a1a08" flood-opacity="${shadow ? 0.42 : 0}" result="shade"/>
  <feMerge><feMergeNode in="shade"/><feMergeNode in="food"/></feMerge>
</filter>`,
  )
  .join('')

/** Places a piece. The light stays outside the turn, so that it always falls from the same side. */
export const place = (drawing: string, x: number, y: number, turn: number, light: Light, scale = 1) =>
  `<g filter="url(#${light})"><g transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${scale})">${drawing}</g></g>`
