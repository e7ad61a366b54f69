/*
 * Builds a rich text editor on the core of Quill, to which the formats in use are added when this
 * module loads, before an `Editor` can be created. The class reads and writes its content as HTML
 * and bundles edits that take several Quill calls. Those edits pass 'user' as their source, so
 * Quill ignores them while the editor is disabled.
 */
import Quill from 'quill/core.js'
import Bold from 'quill/formats/bold.js'
import Header from 'quill/formats/header.js'
import Image from 'quill/formats/image.js'
import Italic from 'quill/formats/italic.js'
import Link from 'quill/formats/link.js'
import List from 'quill/formats/list.js'
import Script from 'quill/formats/script.js'
import Strike from 'quill/formats/strike.js'
import Underline from 'quill/formats/underline.js'

type Attributor = new (name: string, style: string, options: { scope: number }) => never
interface Parchment {
  StyleAttributor: Attributor
  Scope: { BLOCK: number; INLINE: number }
}

const { StyleAttributor, Scope } = Quill.import('parchment') as unknown as Parchment
const paragraphs = { scope: Scope.BLOCK }
const words = { scope: Scope.INLINE }

/** Formats are written as styles, so that the text looks the same wherever it is read. */
const styles = [
  new StyleAttributor('align', 'text-align', paragraphs),
  new StyleAttributor('direction', 'direction', paragraphs),
  new StyleAttributor('lineHeight', 'line-height', paragraphs),
  new StyleAttributor('marginTop', 'margin-top', paragraphs),
  new StyleAttributor('marginBottom', 'margin-bottom', paragraphs),
  new StyleAttributor('marginLeft', 'margin-left', paragraphs),
  new StyleAttributor('letterSpacing', 'letter-spacing', words),
  new StyleAttributor('fontFamily', 'font-family', words),
  new StyleAttributor('fontSize', 'font-size', words),
  new StyleAttributor('color', 'color', words),
  new StyleAttributor('backgroundColor', 'background-color', words),
]

// Quill files each one under its own name, such as 'bold' or 'marginLeft', and `format` and
// `getFormat` know it by that name. `true` lets it replace an entry without a warning.
for (const format of [Bold, Italic, Underline, Strike, Script, Link, Image, Header, List, ...styles])
  Quill.register(format, true)

export class Editor extends Quill {
  constructor(element: HTMLElement) {
    super(element, { placeholder: '开始输入...' })
  }

  /** The text as it is stored; nothing when nothing was written. */
  get html() {
    // A blank editor still holds an empty paragraph, which would be stored as markup.
    if (this.editor.isBlank()) return ''
    // Quill's own list markers are taken out of a copy, since removing them from `root` would
    // change the text being edited.
    const copy = this.root.cloneNode(true) as HTMLElement
    for (const mark of copy.querySelectorAll('.ql-ui')) mark.remove()
    return copy.innerHTML
  }

  set html(html: string) {
    this.setContents(this.clipboard.convert({ html }))
    // Otherwise an undo would bring back what stood there before the text was loaded.
    this.history.clear()
  }

  /** Writes at the cursor. */
  insert(text: string) {
    // `true` focuses the editor first, so that there is a selection even after a tap elsewhere.
    // Selected text stays; the new text goes in front of it.
    const { index } = this.getSelection(true)
    this.insertText(index, text, 'user')
    this.setSelection(index + text.length)
  }

  removeFormats() {
    const { index, length } = this.getSelection(true)
    this.removeFormat(index, length, 'user')
  }

  /** Moves the paragraphs of the selection in or out, by two letters a step. */
  indent(steps: number) {
    // `parseFloat` drops the unit: from "2em" a step of 1 gives "4em", and a step of -1 gives 0,
    // for which `false` removes the format instead of writing a zero margin.
    const margin = parseFloat(String(this.getFormat().marginLeft ?? 0)) + 2 * steps
    this.format('marginLeft', margin > 0 && `${margin}em`, 'user')
  }
}
