import iconv from 'iconv-lite'

/** On paper of 58 mm and of 80 mm; a Chinese character takes two of them, and in double size all take twice as many. */
const columns = 32

const start = Buffer.of(0x1b, 0x40)
const size = (isLarge = false) => Buffer.of(0x1d, 0x21, isLarge ? 0x11 : 0)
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
    ...rows.flatMap((row) => {
      const lines = arranged(row, row.large ? columns / 2 : columns)
      return [size(row.large), ...lines.map((line) => iconv.encode(`${line}\n`, 'gb18030'))]
    }),
    size(false),
    end,
  ])

/**
 * What the printers' letters are: those of two bytes, and the rare ones of names (U+3400 to U+4DBF). Whatever else
 * people have typed would come out as digits, or command the printer.
 */
const printable = (text: string) =>
  [...text.replace(/\s/g, ' ')]
    .filter(
      (letter) =>
        /[ -~㐀-䶿]/.test(letter) || (iconv.encode(letter, 'gb18030').length === 2 && !/\p{Co}/u.test(letter)),
    )
    .join('')

const widthOf = (text: string) => [...text].reduce((sum, letter) => sum + (letter > '~' ? 2 : 1), 0)

/** What is too wide for a column goes on in its row. */
function arranged(row: Row, width: number) {
  const [text = '', right = '', more] = [row.text, row.right, row.more].map((part = '') => printable(part).trim())
  if (!right || widthOf(right) > width - 2) return broken(lineOf({ text, right, more }), width)
  const lines = broken(text, width)
  if (widthOf(lines.at(-1)!) + 1 + widthOf(right) > width) lines.push('')
  const last = lines.pop()!
  const line = last + ' '.repeat(width - widthOf(last) - widthOf(right)) + right
  return [...lines, line, ...(more ? broken(inward(more), width) : [])]
}

const apart = /( {2,}|（[^（）]*）)/
/** A number keeps its unit, and no line begins with a comma. */
const words = / +|[!-~]+[^ -~（]?[，。、；：！？）]*|（?[^ -~][，。、；：！？）]*/g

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
