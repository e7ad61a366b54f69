/** A drawing on a field of 24 by 24: lines, or solid with `fill`. */
export interface Shape {
  /**
   * SVG path data: capital letters take absolute places on the field, small ones steps from the
   * current point. "M12 5v14" starts at 12, 5 and draws a line down to 12, 19.
   */
  d: string
  fill?: boolean
  /** of the lines */
  width?: number
}

/**
 * Strokes of length .01, as in `list-dot`, are there to show as dots, which takes round line ends.
 * `more-dot-fill` is made of them too, so despite its name it is drawn as lines, with a width of
 * 3.4. In `info-filled` the two bars run the opposite way round from the circle, which leaves them
 * open in the solid disc; drawn in the same direction they would be filled under SVG's default
 * rule.
 */
export const shapes = {
  left: { d: 'M15 5l-7 7 7 7' },
  right: { d: 'M9 5l7 7-7 7' },
  'arrow-down': { d: 'M5 9l7 7 7-7' },
  'arrow-down-fill': { d: 'M5.5 8.5h13L12 16z', fill: true },
  plus: { d: 'M12 5v14M5 12h14' },
  check: { d: 'M5 12.5l4.5 4.5L19 7.5', width: 2.4 },
  close: { d: 'M6 6l12 12M18 6L6 18' },
  reload: { d: 'M19.5 12a7.5 7.5 0 1 1-2.2-5.3L20 9.4M20 4.8v4.6h-4.6' },
  'more-dot-fill': { d: 'M5 12h.01M12 12h.01M19 12h.01', width: 3.4 },
  list: { d: 'M4 6.5h16M4 12h16M4 17.5h16' },
  'list-dot': { d: 'M9 6.5h11M9 12h11M9 17.5h11M4.5 6.5h.01M4.5 12h.01M4.5 17.5h.01' },
  scan: {
    d: 'M4 8V5.5A1.5 1.5 0 0 1 5.5 4H8M16 4h2.5A1.5 1.5 0 0 1 20 5.5V8M20 16v2.5a1.5 1.5 0 0 1-1.5 1.5H16M8 20H5.5A1.5 1.5 0 0 1 4 18.5V16M4 12h16',
  },
  search: { d: 'M10.8 17.6a6.8 6.8 0 1 0 0-13.6 6.8 6.8 0 0 0 0 13.6zM15.8 15.8L20.5 20.5' },
  home: { d: 'M4 11l8-7 8 7v8.5a.9.9 0 0 1-.9.9H15v-6H9v6H4.9a.9.9 0 0 1-.9-.9z' },
  grid: { d: 'M4.5 4.5h6v6h-6zM13.5 4.5h6v6h-6zM4.5 13.5h6v6h-6zM13.5 13.5h6v6h-6z' },
  table: { d: 'M3.5 7.5h17M7 7.5L5 19M17 7.5L19 19M6.2 13h11.6' },
  account: { d: 'M12 11.5a3.9 3.9 0 1 0 0-7.8 3.9 3.9 0 0 0 0 7.8zM4.5 20.3c.6-3.7 3.6-5.6 7.5-5.6s6.9 1.9 7.5 5.6' },
  'rmb-circle': { d: 'M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM8.7 7.5L12 11.7l3.3-4.2M12 11.7V17M9 12.2h6M9 14.8h6' },
  setting: {
    d: 'M12 15.2a3.2 3.2 0 1 0 0-6.4 3.2 3.2 0 0 0 0 6.4zM10.5 3h3l.6 2.5 1.8 1 2.5-.7 1.5 2.6-1.8 1.8v2l1.8 1.8-1.5 2.6-2.5-.7-1.8 1-.6 2.5h-3l-.6-2.5-1.8-1-2.5.7-1.5-2.6 1.8-1.8v-2L4.1 8.4l1.5-2.6 2.5.7 1.8-1z',
  },
  chat: {
    d: 'M12 4.5c-4.7 0-8.5 3-8.5 6.9 0 2.2 1.2 4.1 3.1 5.4l-.6 3.2 3.6-1.9c.8.2 1.6.2 2.4.2 4.7 0 8.5-3 8.5-6.9S16.7 4.5 12 4.5zM8.5 11.5h.01M12 11.5h.01M15.5 11.5h.01',
  },
  compose: { d: 'M19 12.5V19a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1h6.5M9 15l.6-3L18.3 3.3l2.4 2.4L12 14.4z' },
  calendar: {
    d: 'M5 6h14a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM4 10.5h16M8.5 3.5V8M15.5 3.5V8',
  },
  'info-filled': {
    d: 'M12 2.5a9.5 9.5 0 1 0 0 19 9.5 9.5 0 0 0 0-19zM10.9 6.4h2.2v2.2h-2.2zM10.9 10.5h2.2v7.1h-2.2z',
    fill: true,
  },
} satisfies Record<string, Shape>

/**
 * Follows the keys above, so a new shape is a valid name at once. It works because `shapes` is
 * checked with `satisfies`; annotated as a `Record<string, Shape>` it would let any text through.
 */
export type IconName = keyof typeof shapes
