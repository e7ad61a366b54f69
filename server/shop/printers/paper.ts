import iconv from 'iconv-lite'
import { goesOn, inRows, widthOf } from './remarks.ts'

/** On paper of 58 mm and of 80 mm; a Chinese character takes two of them, and in double size all take twice as many. */
const columns = 32

const start = Buffer.of(0x1b, 0x40)
const sizes = { usual: 0, tall: 0x01, large: 0x11 }
const size = (letters: keyof typeof sizes) => Buffer.of(0x1d, 0x21, sizes[letters])
const end = Buffer.of(0x1b, 0x64, 5, 0x1d, 0x56, 1)

/** What stands on paper in a line of its own */
export interface Row {
  text: string
  /** How many, how much or who: it stands at the right edge, where it can be read down the paper. */
  right?: string
  /** What is said of it, below: "等叫（不要辣）" */
  more?: string
  /** In double size: what has to be read from afar */
  large?: boolean
  /** Only as high, since it says more than a few words */
  tall?: boolean
}

/** Stands further in, so that it isn't taken for another row. A bracket does so by itself. */
const inward = (text: string) => (text.startsWith('（') ? '' : '  ') + text

/** The row in one line */
export const lineOf = ({ text, right, more }: Row) =>
  [text, right && `  ${right}`, more && inward(more)]
    .filter(Boolean)
    .join('')
    .replace(/[\r\n]+/g, ' ')

/** A job as printers understand it. They would break long rows anywhere, and "x12" would read "x1": so it is done here. */
export const onPaper = (rows: Row[]) =>
  Buffer.concat([
    start,
    ...rows.flatMap(arranged).flatMap(([letters, line]) => [size(letters), iconv.encode(`${line}\n`, 'gb18030')]),
    size('usual'),
    end,
  ])

/** In one line, without what only screens need. Of the pictures, printers have a cross and a tick. */
const plain = (text: string) =>
  text
    .replace(/[❌❎✖✕✗✘🚫⛔]/gu, '×')
    .replace(/[✅✔✓]/gu, '√')
    .replace(/\s/g, ' ')
    .replace(/[\p{C}\p{M}]/gu, '')

/**
 * What the printers' letters are: those of two bytes, and the rare ones of names (U+3400 to U+4DBF). Whatever else
 * people have typed would come out as digits, or command the printer. Without a mark for a picture, "不要🌶️多放醋" would read
 * "不要多放醋".
 */
const printable = (text: string) =>
  [...plain(text)]
    .map((letter) => (/[ -~㐀-䶿]/.test(letter) || iconv.encode(letter, 'gb18030').length === 2 ? letter : '□'))
    .join('')

type Line = [letters: keyof typeof sizes, line: string]

/** The columns of a row, and what is said of it. What is too wide for a column goes on in its row. */
function arranged(row: Row): Line[] {
  const [text = '', right = '', more = ''] = [row.text, row.right, row.more].map((part = '') => printable(part).trim())
  if (row.tall) return inRows(text, columns).map((line) => ['tall', line])
  const width = row.large ? columns / 2 : columns
  const fits = widthOf(right) <= width - 2
  const lines = broken(fits ? text : lineOf({ text, right }), width)
  if (right && fits) {
    if (widthOf(lines.at(-1)! + right) + 1 > width) lines.push('')
    const last = lines.pop()!
    lines.push(last + ' '.repeat(width - widthOf(last + right)) + right)
  }
  return [...lines.map((line): Line => [row.large ? 'large' : 'usual', line]), ...said(more)]
}

/** It is as large as the dish, unless one of its rows could be misread by itself: then it is only as high. */
function said(more: string): Line[] {
  if (!more) return []
  const whole = inward(more)
  if (widthOf(whole) <= columns / 2) return [['large', whole]]
  const [, state, remark = ''] = /^([^（]*)(.*)$/.exec(more)!
  const large = inRows(remark, columns / 2)
  const isClear = large.every((line) => !line.startsWith(goesOn))
  const lines = isClear ? large : inRows(remark, columns)
  return [
    ...(state ? [['large', inward(state)] satisfies Line] : []),
    ...lines.map((line): Line => [isClear ? 'large' : 'tall', line]),
  ]
}

const apart = /( {2,}|（[^（）]*）)/
/** A number keeps its unit, "不" what it turns, and no line begins with a comma. */
const words = / +|[!-~]+[^ -~（]?[，。、；：！？）]*|（?[不免少多加无]*[^ -~][，。、；：！？）]*/g

/** Breaks a row where its parts end, else between words. What goes on stands further in. */
function broken(text: string, width: number) {
  const lines: string[] = []
  let line = ''
  const add = (parts: string[], smaller: (part: string) => string[]) => {
    for (const part of parts) {
      const onward = inward(part.trim())
      if (widthOf(line + part) <= width) line += part
      else if (widthOf(onward) <= width) {
        if (line.trim()) lines.push(line)
        line = onward
      } else add(smaller(part), (word) => [...word])
    }
  }
  add(text.split(apart), (part) => part.match(words) ?? [])
  return [...lines, line]
}
