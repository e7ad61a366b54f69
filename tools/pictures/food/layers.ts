import { between, place, round, times, type Dice, type Layer, type Light, type Piece } from './svg.ts'

const golden = Math.PI * (3 - Math.sqrt(5))

interface Spread {
  /** how far from the middle the pieces reach */
  reach?: number
  light?: Light
  /** where the middle of the pieces lies */
  x?: number
  y?: number
  /** height of the spread against its width, for oval dishes */
  flat?: number
  scale?: number
}

/** Pieces taken in turn and laid from the rim inwards, so that the middle lies on top. */
export const heap =
  (
    pieces: Piece[],
    count: number,
    { reach = 128, light = 'mid', x = 0, y = 0, flat = 1, scale = 1 }: Spread = {},
  ): Layer =>
  (dice) =>
    times(count, (step) => {
      const index = count - 1 - step
      const away = reach * Math.sqrt((index + 0.3) / count)
      const angle = index * golden + between(dice, -0.25, 0.25)
      const piece = pieces[step % pieces.length]!
      const [left, top] = [x + Math.cos(angle) * away, y + Math.sin(angle) * away * flat]
      return place(piece(dice), left, top, dice() * 360, light, scale)
    })

/** Pieces side by side in a circle, all pointing outwards. */
export const ring =
  (
    piece: Piece,
    count: number,
    radius: number,
    { light = 'mid', x = 0, y = 0, flat = 1, scale = 1 }: Spread = {},
    turn = 0,
  ): Layer =>
  (dice) =>
    times(count, (index) => {
      const angle = (index / count) * 360 - 90
      const [left, top] = [
        Math.cos((angle * Math.PI) / 180) * radius,
        Math.sin((angle * Math.PI) / 180) * radius * flat,
      ]
      return place(piece(dice), x + left, y + top, angle + 90 + turn, light, scale)
    })

/** Pieces in a row, each lying a little over the one before. */
export const row =
  (
    piece: Piece,
    count: number,
    from: [number, number],
    to: [number, number],
    turn = 0,
    light: Light = 'mid',
    scale = 1,
  ): Layer =>
  (dice) =>
    times(count, (index) => {
      const part = count === 1 ? 0.5 : index / (count - 1)
      const [x, y] = [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part]
      return place(piece(dice), x, y, turn + between(dice, -3, 3), light, scale)
    })

export const one = (piece: Piece, x = 0, y = 0, turn = 0, light: Light = 'big', scale = 1): Layer =>
  row(piece, 1, [x, y], [x, y], turn, light, scale)

/** Many tiny things strewn at once: sesame, pepper, chopped herbs. */
export const strew =
  (
    piece: Piece,
    count: number,
    { reach = 125, light = 'small', x = 0, y = 0, flat = 1, scale = 1 }: Spread = {},
  ): Layer =>
  (dice) => {
    const bits = times(count, () => {
      const [away, angle] = [reach * Math.sqrt(dice()), dice() * 2 * Math.PI]
      const [left, top] = [x + Math.cos(angle) * away, y + Math.sin(angle) * away * flat]
      return `<g transform="translate(${round(left)} ${round(top)}) rotate(${round(dice() * 360)}) scale(${scale})">${piece(dice)}</g>`
    })
    return `<g filter="url(#${light})">${bits}</g>`
  }

/** Long things lying in loose coils: noodles, shreds. */
export const coils =
  (colours: string[], count: number, { reach = 120, x = 0, y = 0 }: Spread = {}, width = 7): Layer =>
  (dice) => {
    const strand = (dice: Dice, limit: number) => {
      const radius = between(dice, limit * 0.25, limit * 0.62)
      const [away, angle] = [dice() * (limit - radius), dice() * 2 * Math.PI]
      const length = between(dice, 0.4, 0.75) * 2 * Math.PI * radius
      return `<circle cx="${round(x + Math.cos(angle) * away)}" cy="${round(y + Math.sin(angle) * away)}" r="${round(radius)}" fill="none" stroke="${colours[Math.floor(dice() * colours.length)]}" stroke-width="${width}" stroke-linecap="round" stroke-dasharray="${round(length)} 2000" transform="rotate(${round(dice() * 360)} ${x} ${y})"/>`
    }
    const batches = 6
    return times(
      batches,
      () => `<g filter="url(#small)">${times(Math.ceil(count / batches), () => strand(dice, reach))}</g>`,
    )
  }
