/*
 * Reads colours out of the stylesheet and computes their contrast ratios as WCAG defines them, so
 * that a pair of words and ground below 4.5 fails the test by name.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const theme = readFileSync(join(import.meta.dirname, 'theme.css'), 'utf8')
/**
 * Three-digit colours are doubled, #abc to #aabbcc, because light slices two digits per channel. A
 * name without a hex value in the stylesheet throws here.
 */
const colour = (name: string) =>
  theme.match(new RegExp(`--${name}: (#\\w+);`))![1]!.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3')

function light(name: string) {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const part = parseInt(colour(name).slice(at, at + 2), 16) / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

/**
 * Sorting makes the order of the arguments irrelevant; black and white give 1.05 / 0.05 = 21.
 */
function contrast(one: string, other: string) {
  const [dark, bright] = [light(one), light(other)].sort((a, b) => a - b)
  return (bright! + 0.05) / (dark! + 0.05)
}

test('small words can be read on every ground that they stand on', () => {
  const hues = ['primary', 'danger', 'warning', 'success']
  const pairs = [
    ...['text', 'text-soft', 'text-faint', ...hues.map((hue) => `${hue}-text`)].flatMap((words) => [
      [words, 'surface'],
      [words, 'page'],
    ]),
    ...hues.map((hue) => [`${hue}-text`, `${hue}-soft`]),
    ['on-primary', 'primary'],
    ['on-primary', 'danger'],
    ['text', 'warning'],
    ['text', 'success'],
  ]
  const pale = pairs.filter(([words, ground]) => contrast(words!, ground!) < 4.5).map((pair) => pair.join(' on '))
  expect(pale).toEqual([])
})
