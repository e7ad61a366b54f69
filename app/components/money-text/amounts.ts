/** Part of a text: most of it as it is, and of an amount its wide sign, three digits that follow others, the decimals. */
export interface Part {
  text: string
  look?: 'yuan' | 'thousands' | 'decimals'
}

/**
 * An amount has a sign before it, decimals, or its unit. Years, telephone numbers and the numbers of orders have none of
 * these, and stay in one piece.
 */
const drawn = /￥|(?<=[¥￥][- ]?)\d+(?:\.\d+)?|(?<![\d.])\d+(?:\.\d{1,2}(?![\d.])|(?= ?元))/g

function cut(amount: string): Part[] {
  if (amount === '￥') return [{ text: amount, look: 'yuan' }]
  const [whole = '', decimals] = amount.split('.')
  const groups = whole.match(/\d{1,3}(?=(\d{3})*$)/g)!
  return [
    ...groups.map((text, index) => ({ text, look: index ? ('thousands' as const) : undefined })),
    ...(decimals ? [{ text: `.${decimals}`, look: 'decimals' as const }] : []),
  ]
}

/** A text as it is drawn; its parts together are the text itself. */
export function partsOf(text: string) {
  const parts: Part[] = []
  let end = 0
  for (const { 0: found, index } of text.matchAll(drawn)) {
    if (index > end) parts.push({ text: text.slice(end, index) })
    parts.push(...cut(found))
    end = index + found.length
  }
  if (end < text.length) parts.push({ text: text.slice(end) })
  return parts
}
