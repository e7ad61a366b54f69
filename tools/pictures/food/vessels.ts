/*
 * Builds the dishware as SVG strings and supplies the gradients and the blur they refer to by id.
 * A recipe calls a vessel function for its `drawing` and `room`, puts the result first in a `Dish`
 * and adds food layers behind it. The drawings hold only references such as `url(#white)`, so the
 * finished picture must also contain `glazes`. Within a drawing later shapes cover earlier ones,
 * which is why the shadow comes first.
 */
import { times, type Layer } from './svg.ts'

/**
 * What a dish is served in, seen from above and drawn around 0,0. Food is drawn within 130 of the
 * middle; `room` fits it in.
 */
export interface Vessel {
  drawing: string
  /**
   * Goes with the size of the vessel's inside, from 1.06 for the tray to 1.24 for the plate.
   */
  room: number
}

/**
 * The vessel must stand first; the type allows a dish with no food at all.
 */
export type Dish = [vessel: Vessel, ...food: Layer[]]

/**
 * The fill on the group reaches only shapes without their own: the platter's ellipse takes the
 * brown, while a disc passed with `#000` stays black.
 */
const shadow = (shape: string) =>
  `<g transform="translate(5 13)" fill="#2a1c10" opacity=".26" filter="url(#soft)">${shape}</g>`
/**
 * With a fill of `none` and a stroke in `more` this makes a ring. The stroke straddles the radius,
 * so radius 190 and width 4 cover 188 to 192.
 */
const disc = (radius: number, fill: string, more = '') => `<circle r="${radius}" fill="${fill}" ${more}/>`

/**
 * `rim` must be an id made by `glaze`, because `${rim}Well` is used as well; an id from `shade`,
 * such as `slate`, has no well. A `line` of `none` leaves the coloured ring out.
 */
export const plate = (rim = 'white', line = 'none'): Vessel => ({
  room: 1.24,
  drawing: `${shadow(disc(204, '#000'))}
  ${disc(204, `url(#${rim})`)}${disc(190, 'none', `stroke="${line}" stroke-width="4"`)}${disc(153, `url(#${rim}Well)`)}${disc(153, 'none', 'stroke="#000" stroke-opacity=".07" stroke-width="3"')}`,
})

/** A deep bowl filled with broth. */
export const bowl = (broth: string, rim = 'white', line = 'none'): Vessel => ({
  room: 1.17,
  drawing: `${shadow(disc(196, '#000'))}
  ${disc(196, `url(#${rim})`)}${disc(184, 'none', `stroke="${line}" stroke-width="5"`)}${disc(170, '#000', 'opacity=".16"')}
  ${disc(166, broth)}${disc(166, 'url(#depth)')}`,
})

export const platter = (rim = 'white', line = 'none'): Vessel => ({
  room: 1.1,
  drawing: `${shadow('<ellipse rx="222" ry="158"/>')}
  <ellipse rx="222" ry="158" fill="url(#${rim})"/><ellipse rx="209" ry="146" fill="none" stroke="${line}" stroke-width="4"/><ellipse rx="184" ry="120" fill="url(#${rim}Well)" stroke="#000" stroke-opacity=".07" stroke-width="3"/>`,
})

/**
 * The bar behind the pot runs to 214 on both sides, so 28 stick out beyond the disc of 186 as
 * handles.
 */
export const clayPot = (broth: string): Vessel => ({
  room: 1.17,
  drawing: `${shadow('<circle r="184"/><rect x="-214" y="-30" width="428" height="60" rx="26"/>')}
  <rect x="-214" y="-30" width="428" height="60" rx="26" fill="#4a342a"/>${disc(186, 'url(#clay)')}${disc(164, '#2b1c15')}${disc(158, broth)}${disc(158, 'url(#depth)')}`,
})

export const ironPan = (): Vessel => ({
  room: 1.14,
  drawing: `${shadow('<rect x="-214" y="-170" width="428" height="340" rx="70"/>')}
  <rect x="-214" y="-170" width="428" height="340" rx="70" fill="url(#wood)"/><ellipse rx="192" ry="152" fill="#17181a"/><ellipse rx="180" ry="140" fill="url(#iron)"/>`,
})

/**
 * Nine slats run from y -152 to 152, each cut to the chord of a circle of radius 172. Slat 4 lies
 * at y 0 and is 172 long to either side; slat 0 reaches about 80. A tenth slat would lie at y 190,
 * outside the circle, and its root would be NaN.
 */
export const steamer = (): Vessel => ({
  room: 1.14,
  drawing: `${shadow(disc(208, '#000'))}
  ${disc(208, 'url(#bamboo)')}${disc(196, 'none', 'stroke="#8a5a26" stroke-width="3" opacity=".6"')}${disc(180, '#8d6130')}${disc(174, '#e9cf9c')}
  ${times(9, (slat) => `<path d="M${-Math.sqrt(172 ** 2 - (slat * 38 - 152) ** 2)} ${slat * 38 - 152}H${Math.sqrt(172 ** 2 - (slat * 38 - 152) ** 2)}" stroke="#c79f60" stroke-width="5"/>`)}`,
})

/**
 * Needs only a plain gradient id, so the `shade` ids `slate` and `wood` work here.
 */
export const tray = (fill = 'slate'): Vessel => ({
  room: 1.06,
  drawing: `${shadow('<rect x="-214" y="-178" width="428" height="356" rx="34"/>')}
  <rect x="-214" y="-178" width="428" height="356" rx="34" fill="url(#${fill})"/><rect x="-196" y="-160" width="392" height="320" rx="24" fill="#fff" opacity=".07"/>`,
})

/** A little dish of dip beside the food. */
export const dip = (x: number, y: number, sauce: string) => () =>
  `<g transform="translate(${x} ${y})"><circle cx="2" cy="5" r="44" fill="#2a1c10" opacity=".25" filter="url(#soft)"/>${disc(44, 'url(#white)')}${disc(33, sauce)}<ellipse cx="-10" cy="-12" rx="11" ry="5" fill="#fff" opacity=".45" transform="rotate(-35 -10 -12)"/></g>`

const glaze = (id: string, light: string, dark: string, well: string) => `
  <linearGradient id="${id}" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient>
  <radialGradient id="${id}Well" cx=".42" cy=".4" r=".72"><stop offset="0" stop-color="${well}"/><stop offset="1" stop-color="${dark}"/></radialGradient>`

const shade = (id: string, light: string, dark: string) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient>`

/**
 * These ids must stay unique within the picture, also against the light filters `big`, `mid`,
 * `small` and `sheen` if both are put into it.
 */
export const glazes = `
  <filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="9"/></filter>
  <radialGradient id="depth" cx=".45" cy=".42" r=".6"><stop offset=".55" stop-color="#fff" stop-opacity=".1"/><stop offset="1" stop-color="#1a0c04" stop-opacity=".3"/></radialGradient>
  ${glaze('white', '#ffffff', '#e6e1d9', '#fbf9f5')}${glaze('celadon', '#d9ebe0', '#a9c9b8', '#e4f1e9')}${glaze('blue', '#8fa9c9', '#57749b', '#a9bfd9')}
  ${glaze('stone', '#5c5f66', '#34363c', '#6a6d75')}${glaze('sand', '#f2e2c8', '#d6bd97', '#f7ebd7')}
  ${shade('clay', '#8a6450', '#4d3428')}${shade('iron', '#4b4e53', '#222428')}${shade('wood', '#c58f58', '#94612f')}${shade('bamboo', '#e6bf80', '#b58142')}${shade('slate', '#565a62', '#33363c')}`
