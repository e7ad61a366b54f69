/*
 * Builds whole foods as SVG fragments drawn around the origin, so that layers can move, turn and
 * scale them. Where colours can be set, a factory takes them once and returns the piece, which
 * then runs for each copy laid. Some pieces are fixed drawings that ignore the dice, while others
 * take an outline or a colour from it, so their copies differ. Within a fragment later shapes
 * cover earlier ones, which is how joints and inner ends are hidden.
 */
import { blob, pick, round, times, type Piece } from './svg.ts'

/** Whole animals, shells and made things: dumplings, buns, skewers. */
export const shrimp =
  (colour = '#ef7d4f', stripe = '#f9c3a0'): Piece =>
  () =>
    `<path d="M-30 16C-40 -14 -8 -40 20 -26C34 -18 36 -2 28 6C24 -8 8 -12 -4 -4C-14 2 -16 12 -12 22Z" fill="${colour}"/>
    <path d="M-31 2L-14 6M-25 -14L-10 -1M-10 -25L-1 -8M8 -29L9 -10" stroke="${stripe}" stroke-width="4"/>
    <path d="M-30 16L-40 32L-20 34L-12 22Z" fill="${colour}"/><circle cx="25" cy="-10" r="3" fill="#2b1510"/>
    <path d="M30 -8Q46 -20 44 -36M30 -4Q50 -8 56 -22" stroke="${colour}" stroke-width="2" fill="none"/>`

/**
 * Each turn of the loop draws one pair of legs in a single path, the right leg being the left one
 * with the sign of x turned. The factors on leg spread the feet more than the hips: the first pair
 * runs from y -2 to 10, the third from 30 to 70. Legs and arms come before the shell, which covers
 * their inner ends. The arms inherit the colour of the group but set a thicker stroke of their
 * own.
 */
export const crab: Piece = () => `
  <g fill="none" stroke="#cf3d1d" stroke-width="11" stroke-linecap="round">${times(3, (leg) => `<path d="M-46 ${leg * 16 - 2}Q-84 ${leg * 20 - 14} -92 ${leg * 30 + 10}M46 ${leg * 16 - 2}Q84 ${leg * 20 - 14} 92 ${leg * 30 + 10}"/>`)}
  <path d="M-44 -22Q-76 -34 -70 -60M44 -22Q76 -34 70 -60" stroke-width="14"/></g>
  <path d="M-72 -50C-100 -66 -92 -104 -62 -102L-70 -82L-52 -92C-40 -74 -52 -52 -72 -50ZM72 -50C100 -66 92 -104 62 -102L70 -82L52 -92C40 -74 52 -52 72 -50Z" fill="#d9431f"/>
  <path d="M-62 6C-62 -36 -28 -46 0 -46C28 -46 62 -36 62 6C50 40 26 50 0 50C-26 50 -50 40 -62 6Z" fill="#e2512a"/>
  <path d="M-34 -10Q0 -30 34 -10M-26 18Q0 30 26 18" stroke="#f59468" stroke-width="6" fill="none" stroke-linecap="round"/>
  <circle cx="-14" cy="-46" r="6" fill="#25120e"/><circle cx="14" cy="-46" r="6" fill="#25120e"/>`

/** A whole fish on its side, the head to the left. */
export const fish =
  (back = '#7d8a86', flank = '#c9d0c6', cuts = '#f7f3e6'): Piece =>
  () =>
    `
  <path d="M118 0L176 -44Q164 0 176 44Z" fill="${back}"/><path d="M-30 -48Q20 -84 74 -40Z" fill="${back}"/><path d="M-6 50Q14 76 40 44Z" fill="${back}"/>
  <path d="M-172 6C-150 -40 -90 -60 -20 -58C50 -54 96 -24 128 -4Q132 2 128 8C96 28 40 58 -30 56C-100 54 -150 36 -172 6Z" fill="${flank}"/>
  <path d="M-172 6C-150 -40 -90 -60 -20 -58C50 -54 96 -24 128 -4C70 -20 0 -30 -60 -26C-110 -22 -150 -10 -172 6Z" fill="${back}"/>
  <path d="M-100 -46Q-78 0 -100 44" stroke="${back}" stroke-width="6" fill="none"/><circle cx="-132" cy="-10" r="10" fill="#fff"/><circle cx="-132" cy="-10" r="5.5" fill="#20252a"/>
  ${times(4, (cut) => `<path d="M${-62 + cut * 42} -36Q${-46 + cut * 42} 0 ${-62 + cut * 42} 34" stroke="${cuts}" stroke-width="10" fill="none" stroke-linecap="round"/>`)}`

/** A shell lying open, hinge towards the middle of the plate. */
export const scallop: Piece = () => `
  <path d="M-12 44H12L16 32C40 26 54 6 52 -10A9 9 0 0 0 44 -26A10 10 0 0 0 28 -40A10 10 0 0 0 10 -48A10 10 0 0 0 -10 -48A10 10 0 0 0 -28 -40A10 10 0 0 0 -44 -26A9 9 0 0 0 -52 -10C-54 6 -40 26 -16 32Z" fill="#c9825f"/>
  ${times(7, (rib) => `<path d="M0 30L${(rib - 3) * 15} ${-42 + Math.abs(rib - 3) * 6}" stroke="#efc4a6" stroke-width="5"/>`)}<ellipse cy="-4" rx="26" ry="22" fill="#fbeed6"/>`

/**
 * Three outlines, each smaller than the one before, from 86 by 126 down to 46 by 72, so that a rim
 * of each stays in sight. They share one dice, so their order also decides which outline each
 * gets.
 */
export const oyster: Piece = (dice) =>
  `<path d="${blob(dice, 86, 126, 0.16)}" fill="#6f6a62"/><path d="${blob(dice, 64, 102, 0.08)}" fill="#d9d3c6"/><path d="${blob(dice, 46, 72, 0.14)}" fill="#c7a97e"/>`

/**
 * Only the colour of the shell is left to the dice. The ridges and the orange flesh are drawn to
 * fit this one outline and must move with it.
 */
export const clam: Piece = (dice) =>
  `<path d="M-30 6C-28 -26 28 -26 30 6C18 22 -18 22 -30 6Z" fill="${pick(dice, ['#cfa980', '#b98d66', '#dfc3a0'])}"/><path d="M-24 2Q0 -20 24 2M-18 8Q0 -6 18 8" stroke="#8a5f42" stroke-width="3" fill="none"/><path d="M-20 12Q0 22 20 12Q0 16 -20 12Z" fill="#f6a760"/>`

/** A roast bird is put together from its parts, each with a light of its own. */
export const drumstick: Piece = () =>
  `<path d="M30 -7L74 -10A10 10 0 1 1 76 6A9 9 0 1 1 66 14L30 9Z" fill="#f0dcbc"/><path d="M-52 0C-50 -32 -10 -36 16 -18L50 -9V9L16 18C-10 36 -50 32 -52 0Z" fill="#a84c17"/>`

/**
 * The two strokes are fixed while the outline varies, so they stay well inside the nominal 84 by
 * 40: at most 26 from the middle sideways and 7 up or down.
 */
export const flat: Piece = (dice) =>
  `<path d="${blob(dice, 84, 40, 0.1)}" fill="#b0581c"/><path d="M-26 -6H24M-22 7H20" stroke="#8a3f10" stroke-width="5" stroke-linecap="round"/>`

/**
 * The shape runs from x -120 to 104, so its middle lies 8 left of the origin; allow for that when
 * centring it on a plate.
 */
export const breast: Piece = () =>
  `<path d="M-120 0C-114 -48 -56 -70 8 -66C64 -62 104 -36 104 0C104 36 64 62 8 66C-56 70 -114 48 -120 0Z" fill="#a84c17"/><path d="M-84 -2H70" stroke="#85370d" stroke-width="7" stroke-linecap="round"/><path d="M-74 -30Q-20 -50 40 -38M-64 28Q-10 42 40 34" stroke="#d07a34" stroke-width="9" fill="none" stroke-linecap="round"/>`

/** Roast rib with the bone showing at the top. */
export const rib =
  (meat = '#8f3f18'): Piece =>
  () =>
    `<path d="M-6 -78Q0 -88 6 -78L8 -20H-8Z" fill="#f3e6cf"/><path d="M-22 -36C-10 -46 10 -46 22 -36L27 56C14 72 -14 72 -27 56Z" fill="${meat}"/><path d="M-14 -10L14 2M-15 18L16 30" stroke="#5f2409" stroke-width="5" stroke-linecap="round"/>`

/**
 * The stick is drawn first and the food over it. Five blocks, 40 high and 45 apart, start at y
 * -150, so 5 of stick shows between neighbours; the last ends at 70, which leaves the stick bare
 * down to 172 as a handle. Each block picks its own colour from the list, so neighbours may match.
 */
export const skewer =
  (food: string[]): Piece =>
  (dice) =>
    `<path d="M0 -172V172" stroke="#c79a62" stroke-width="7" stroke-linecap="round"/>${times(5, (bit) => `<rect x="-19" y="${-150 + bit * 45}" width="38" height="40" rx="11" fill="${pick(dice, food)}"/>`)}`

/** A crescent dumpling, its pleated seam outwards. */
export const dumpling =
  (skin = '#f7e8c9', seam = '#ecd5a8'): Piece =>
  () =>
    `<path d="M-50 6C-42 -30 42 -30 50 6C30 34 -30 34 -50 6Z" fill="${skin}"/>${times(9, (pleat) => {
      const angle = ((pleat - 4) * 17 * Math.PI) / 180
      return `<ellipse cx="${round(Math.sin(angle) * 46)}" cy="${round(6 - Math.cos(angle) * 32)}" rx="7.5" ry="10" fill="${seam}" transform="rotate(${(pleat - 4) * 12} ${round(Math.sin(angle) * 46)} ${round(6 - Math.cos(angle) * 32)})"/>`
    })}`

/**
 * One pleat is drawn pointing up and then turned about the middle in 14 steps of about 25.7
 * degrees. The small disc comes last, to close the centre where the pleats meet.
 */
export const bun: Piece = () =>
  `<circle r="40" fill="#f9ecd2"/>${times(14, (pleat) => `<path d="M0 -7Q7 -18 4 -33" stroke="#d9c7a4" stroke-width="3.2" fill="none" stroke-linecap="round" transform="rotate(${(pleat * 360) / 14})"/>`)}<circle r="6" fill="#d2bd95"/>`

/** Wonton: a small parcel with a loose tail. */
export const wonton: Piece = () =>
  `<path d="M-34 4C-52 -18 -36 -36 -14 -22C-4 -34 14 -32 18 -18C40 -32 54 -10 32 8C26 28 -26 28 -34 4Z" fill="#f9ead0"/><ellipse cy="2" rx="21" ry="15" fill="#e9ad88"/>`

/**
 * The factory has already been called here, so both entries are pieces to hand to a layer as they
 * are. They ignore the dice, and sharing one between many copies is harmless.
 */
export const sea = { shrimp: shrimp(), poached: shrimp('#f3936d', '#fde0d0') }
