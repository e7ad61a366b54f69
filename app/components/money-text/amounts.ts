/**
 * Part of a text: most of it as it is; of an amount its wide sign, three digits that follow others, the decimals; and
 * what is never broken at the end of a line.
 */
export interface Part {
  text: string
  look?: 'yuan' | 'thousands' | 'decimals' | 'whole'
}

/** The wide sign, days, and numbers with all their points */
const pieces = /￥|\d{4}-\d\d-\d\d|\d+(?:\.\d+)*/g
/** Days, and the numbers of telephones and orders */
const whole = /^(?:\d{4}([-.])\d\d\1\d\d|\d{10,})$/

/**
 * An amount has a sign before it, decimals, or its unit. Years and other numbers have none of these: whoever knows that
 * they are money says so.
 */
const isAmount = (number: string, before: string, after: string) =>
  /[¥￥][- ]?$/.test(before) || /^\d+\.\d\d?$/.test(number) || /^ ?元/.test(after)

/** Nothing of what stays as it is: a version has several points. */
function cut(piece: string, isMoney: boolean): Part[] {
  if (piece === '￥') return [{ text: piece, look: 'yuan' }]
  if (whole.test(piece)) return [{ text: piece, look: 'whole' }]
  const [, yuan, decimals] = (isMoney && /^(\d+)(\.\d+)?$/.exec(piece)) || []
  const groups = yuan?.match(/\d{1,3}(?=(\d{3})*$)/g) ?? []
  return [
    ...groups.map((text, index) => ({ text, look: index ? ('thousands' as const) : undefined })),
    ...(decimals ? [{ text: decimals, look: 'decimals' as const }] : []),
  ]
}

/** A text as it is drawn; its parts together are the text itself. */
export function partsOf(text: string, isMoney = false) {
  const parts: Part[] = []
  let end = 0
  for (const { 0: piece, index } of text.matchAll(pieces)) {
    const next = index + piece.length
    const drawn = cut(piece, isMoney || isAmount(piece, text.slice(0, index), text.slice(next)))
    if (!drawn.length) continue
    if (index > end) parts.push({ text: text.slice(end, index) })
    parts.push(...drawn)
    end = next
  }
  if (end < text.length) parts.push({ text: text.slice(end) })
  return parts
}
