/** A length for an inline style: a number counts rpx, and a text may use rpx as a style sheet does. */
export function toLength(length: string | number, unit = '--rpx') {
  const text = /^[\d.]+$/.test(String(length)) ? `${length}rpx` : String(length)
  // The screen is as high as what the browser's own bars leave of it.
  return text.replace(/(-?[\d.]+)rpx\b/g, `calc($1 * var(${unit}))`).replace(/([\d.]+)vh\b/g, 'calc($1 * var(--dvh))')
}

/** The same for text, which grows with the size that the phone's owner reads best. */
export const toFontSize = (length: string | number) => toLength(length, '--font-rpx')

/** px of what 1rpx is to text: it follows the size that the phone's owner has chosen. The root's text is 30 of them. */
export const textUnit = () => parseFloat(getComputedStyle(document.documentElement).fontSize) / 30
