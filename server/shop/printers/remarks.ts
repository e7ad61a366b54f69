/** Narrow letters take one column of the paper, all others two. */
export const widthOf = (text: string) => [...text].reduce((sum, letter) => sum + (letter > '~' ? 2 : 1), 0)

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' })

/**
 * A number keeps its unit, and what opens a bracket or a list stays with it. "加糖" counts as two words, since the first
 * turns the second, and none is wider than a row.
 */
function wordsOf(text: string) {
  const words: string[] = []
  for (const { segment } of segmenter.segment(text))
    for (const word of segment.match(/^[不别免少多加无没去忌勿]|[ -~]{1,14}|.{1,7}/gu) ?? [])
      words.push(/[\d（(：:-]$/.test(words.at(-1) ?? '') ? words.pop()! + word : word)
  return words
}

/**
 * What a word does in a remark, as one letter: t turns what follows ("不", "多"), v leads on to it ("放"), a says that what
 * stands before does harm, a comma sets apart, and o is anything else, mostly what is to be eaten or not.
 */
const kinds = {
  ',': /^[\s，,、。.；;！!？?）)]+$/,
  t: /^([不别免少多加无没去忌勿附请都]|千万|尽量)$/,
  v: /^([放加吃要用给能有掉太很点些]|一点|一些|那么|这么)$/,
  a: /过敏|忌口/,
}
const kindOf = (word: string) =>
  Object.entries(kinds).find(([, words]) => words.test(word.replace(/^.*[（(：]/, '')))?.[0] ?? 'o'

/** Where a row may end ("|"), the best place first. */
const ends = [
  // What is set apart, where each side has its own "不要", or none has one
  /[ta][^,]*,+\|[^,]*[ta]|^[^ta]*[^,ta]{2},\|[^,ta]{2}[^ta]*$/,
  // Before a word that turns what follows, unless it may be turned itself: "不要加糖加冰"
  /(t[^,]*o|a)(?<!tv*t[^,]*)\|t[tv]*o/,
  // From here on, what follows could be misread by itself.
  /,\|(?!,)/,
  /(?<!t[tv]*)\|t[tv]*o/,
  /(?<!t[tv]*)\|(?!,)/,
  /\|/,
]
const misread = 2

/** What a row begins with that could be misread without the one above */
export const goesOn = '…'

/** A remark in rows of that width. What goes on stands further in, so that it isn't taken for another row. */
export function inRows(remark: string, width: number) {
  const words = wordsOf(remark)
  const all = words.map(kindOf).join('')
  // What stands further away has no say, and so a long text takes no longer than its rows.
  const harmAt = (place: number) => {
    const around = `${all.slice(Math.max(0, place - width), place)}|${all.slice(place, place + width)}`
    return ends.findIndex((end) => end.test(around))
  }
  const rows: string[] = []
  let begin = 0
  let indent = ''
  const row = (end: number) => indent + words.slice(begin, end).join('').trim()
  while (widthOf(row(begin + width)) > width) {
    let [end, least] = [begin + 1, ends.length]
    for (let place = end; widthOf(row(place)) <= width; place++) {
      const harm = harmAt(place)
      if (harm <= least) [end, least] = [place, harm]
    }
    rows.push(row(end))
    begin = end
    indent = least < misread ? '  ' : goesOn
  }
  return [...rows, row(words.length)]
}
