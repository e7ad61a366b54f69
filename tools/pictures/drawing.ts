import { icons as phosphor } from '@iconify-json/ph'

/** The inside of a Phosphor icon, on a ground of 256 by 256. */
export function iconPath(name: string) {
  const icon = phosphor.icons[name]
  if (!icon) throw new Error(`There is no icon "${name}"`)
  return icon.body
}

export const hues = {
  blue: ['#8b9cff', '#6a7ffe'],
  orange: ['#ffbd5c', '#ff9d2e'],
  red: ['#ff9a80', '#f4664a'],
  green: ['#62d6a8', '#35b886'],
  cyan: ['#6fcdf2', '#35aee0'],
  violet: ['#c09bff', '#9b6df5'],
  grey: ['#a6adbd', '#8c93a3'],
} as const
export type Hue = keyof typeof hues

export const svg = (width: number, height: number, drawing: string, scale = 1) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width * scale}" height="${height * scale}" viewBox="0 0 ${width} ${height}">${drawing}</svg>`

/** An icon of the given size around x, y. */
export const icon = (name: string, colour: string, x: number, y: number, size: number, turn = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size / 256}) translate(-128 -128)" color="${colour}">${iconPath(name)}</g>`

export const shade = (id: string, [light, deep]: readonly [string, string]) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient>`

/** White on a coloured ground: what opens a page. */
export const tile = (name: string, hue: Hue) =>
  svg(
    144,
    144,
    `${shade('ground', hues[hue])}<rect x="8" y="8" width="128" height="128" rx="40" fill="url(#ground)"/>
    <path d="M8 48A40 40 0 0 1 48 8H96A40 40 0 0 1 134 36Q84 40 8 96Z" fill="#fff" opacity=".14"/>${icon(`${name}-fill`, '#fff', 72, 72, 76)}`,
  )

/** Two tones on a white ground: what does something at once. */
export const action = (name: string, hue: Hue) =>
  svg(
    144,
    144,
    `<rect x="10" y="10" width="124" height="124" rx="38" fill="#fff" stroke="#e8ebf5" stroke-width="3"/>${icon(`${name}-duotone`, hues[hue][1], 72, 72, 76)}`,
  )

/** A bare icon that stands in a line of text or a field. */
export const mark = (name: string, colour: string, size = 64) =>
  svg(size, size, icon(name, colour, size / 2, size / 2, size * 0.96))
