/** Narrow letters take one column of the paper, all others two. */
export const widthOf = (text: string) => [...text].reduce((sum, letter) => sum + (letter > '~' ? 2 : 1), 0)

/** Letters that turn what stands behind or before them: "不要葱", "香菜少放", "×葱" */
const turning = '不别免少多无没去忌勿另×√'
/** Letters that go with them, and name nothing to eat */
const idle = '加要放吃用给能有太很点些一了的进掉请也都'

const turned = new RegExp(`过敏|(?<![特分个])[请加${turning}]`)
const unnamed = new RegExp(`谢谢.*|[${turning}${idle}\\p{P}\\s]`, 'gu')
/** Whether it says by itself what to do with what: "不要葱" and "香菜少放" do, "葱" and "不要放了" don't. */
const isClear = (part: string) => turned.test(part) && part.replace(unnamed, '') !== ''

/** Where people pause */
const clausesOf = (text: string) => text.split(/(?<=[\s，,。；;！!？?])(?![\s，,。；;！!？?）)])/)

/** "少辣多酸不要葱": each begins with what turns it, as long as nothing is named first. */
const turn = new RegExp(`(?<![特分个请也都（(：:×√]|千万)(?=(?:请|也|千万)?[${turning}])`)
const turnsOf = (text: string) => text.split(turn)

/** Parts that can be read without each other: a row may end between two that are clear, and nowhere else. */
function sayingsOf(remark: string) {
  const parts = clausesOf(remark).flatMap((clause) => (turnsOf(clause).every(isClear) ? turnsOf(clause) : clause))
  const sayings: string[] = []
  for (const [place, part] of parts.entries())
    sayings.push(place && isClear(parts[place - 1]!) && isClear(part) ? part : (sayings.pop() ?? '') + part)
  return sayings
}

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' })
/** With the marks behind them; a number keeps its unit. */
function wordsOf(text: string) {
  const words: string[] = []
  for (const { segment, isWordLike } of segmenter.segment(text))
    words.push(isWordLike && !/[\d（(]$/.test(words.at(-1) ?? '') ? segment : (words.pop() ?? '') + segment)
  return words
}

/** Where two rows could be misread without each other, one ends with it and the other begins so. */
export const goesOn = '…'
/** What goes on stands further in, so that it isn't taken for another row. */
const inward = '  '

type Split = (text: string) => string[]

/** A remark in rows of that width */
export function inRows(remark: string, width: number) {
  const fits = (row: string) => widthOf(row.trimEnd()) <= width
  /** Parts that a row can hold, each with what that row begins with if it is the first there */
  function partsOf(text: string, [split, ...smaller]: Split[], first: string, onward: string): [string, string][] {
    return split!(text).flatMap((part, place) => {
      const start = place ? onward : first
      return fits(start + part + (onward === goesOn ? goesOn : ''))
        ? [[start, part]]
        : partsOf(part, smaller, start, goesOn)
    })
  }
  const parts = partsOf(remark, [sayingsOf, clausesOf, turnsOf, wordsOf, (word) => [...word]], '', inward)
  const rows = ['']
  for (const [place, [start, part]] of parts.entries()) {
    const mark = parts[place + 1]?.[0] === goesOn ? goesOn : ''
    if (fits(rows.at(-1)! + part + mark)) rows.push(rows.pop()! + part)
    else rows.push(rows.pop()! + (start === goesOn ? goesOn : ''), start + part)
  }
  return rows.map((row) => row.trimEnd())
}
