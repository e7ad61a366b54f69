/**
 * Part of a text: most of it as it is; of an amount its wide sign, three digits that follow others, the decimals; and
 * what is never broken at the end of a line.
 */
export interface Part {
  text: string
  look?: 'yuan' | 'thousands' | 'decimals' | 'whole'
}

/** Days, and the numbers of telephones and orders */
const whole = String.raw`\d{4}([-.])\d\d\1\d\d|(?<![\d.])\d{10,}(?![\d.])`
/**
 * An amount has a sign before it, decimals, or its unit. Years and other numbers have none of these: whoever knows that
 * they are money says so.
 */
const drawn = new RegExp(
  String.raw`${whole}|￥|(?<=[¥￥][- ]?)\d+(?:\.\d+)?|(?<![\d.])\d+(?:\.\d{1,2}(?![\d.])|(?= ?元))`,
  'g',
)
const drawnAsMoney = new RegExp(String.raw`${whole}|￥|\d+(?:\.\d+)?`, 'g')

function cut(found: string): Part[] {
  if (found === '￥') return [{ text: found, look: 'yuan' }]
  if (/^\d{4}\D\d\d\D|^\d{10,}$/.test(found)) return [{ text: found, look: 'whole' }]
  const [yuan = '', decimals] = found.split('.')
  const groups = yuan.match(/\d{1,3}(?=(\d{3})*$)/g)!
  return [
    ...groups.map((text, index) => ({ text, look: index ? ('thousands' as const) : undefined })),
    ...(decimals ? [{ text: `.${decimals}`, look: 'decimals' as const }] : []),
  ]
}

/** A text as it is drawn; its parts together are the text itself. */
export function partsOf(text: string, isMoney = false) {
  const parts: Part[] = []
  let end = 0
  for (const { 0: found, index } of text.matchAll(isMoney ? drawnAsMoney : drawn)) {
    if (index > end) parts.push({ text: text.slice(end, index) })
    parts.push(...cut(found))
    end = index + found.length
  }
  if (end < text.length) parts.push({ text: text.slice(end) })
  return parts
}
