const numeric = '[inputmode=decimal], [inputmode=numeric], [type=tel]'

/** The field in which a comma was typed, and not yet judged */
let undecided: HTMLInputElement | undefined

/**
 * A keyboard set to Chinese writes digits and points of its own. Fields for numbers would drop them, and take "100。5"
 * for 1005: they get them as they can read them, before anybody else looks.
 */
export function readChineseDigits() {
  const read = (event: Event) => {
    const field = event.target
    if (!(field instanceof HTMLInputElement) || !field.matches(numeric) || (event as InputEvent).isComposing) return
    const value = field.value.normalize('NFKC').replaceAll('。', '.')
    if (value !== field.value) field.value = value
    undecided = value.includes(',') && field.inputMode === 'decimal' ? field : undefined
    if (undecided) event.stopImmediatePropagation()
  }
  addEventListener('input', read, { capture: true })
  for (const type of ['blur', 'pointerdown', 'keydown']) addEventListener(type, decide, { capture: true })
}

/** "28,5" is 28.5, and "1,234" is 1234: which of them it is shows when the field is left or sent. */
function decide(event: Event) {
  const field = undecided
  const stays = event.target === field && event.type !== 'blur' && (event as KeyboardEvent).key !== 'Enter'
  if (!field || stays) return
  field.value = field.value.replace(/^(-?\d*),(\d{1,2})$/, '$1.$2').replaceAll(',', '')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/**
 * A field with a limit drops what is pasted beyond it, without a word: this finds out how much, and tells. The keyboards of
 * phones paste, too, and then say only that text comes.
 */
export function watchPastes(tell: (message: string) => void) {
  const isText = (field: unknown): field is HTMLInputElement | HTMLTextAreaElement =>
    field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && field.type === 'text')
  const lengthOf = (text: string) => [...text].length
  addEventListener('beforeinput', ({ target: field, data, isComposing }) => {
    if (!isText(field) || field.matches(numeric) || !data || lengthOf(data) < 2 || isComposing) return
    // A full field would keep what is to be replaced.
    if (field.selectionStart !== field.selectionEnd) document.execCommand('delete')
    const pasted = data.replace(/\r?\n/g, field instanceof HTMLTextAreaElement ? '\n' : ' ')
    const { selectionStart: start, value: before } = field
    setTimeout(() => {
      const taken = field.value.slice(start!, start! + field.value.length - before.length)
      const lost = lengthOf(pasted) - lengthOf(taken)
      if (lost > 0 && pasted.startsWith(taken)) tell(`最多${lengthOf(field.value)}个字，后面的${lost}个字没有粘贴`)
    })
  })
}

/** iPhones lay their keyboard over the page, and push the page up: here it ends where the keyboard begins. */
export function endAboveKeyboard() {
  const { visualViewport: sight } = window
  const { documentElement: root } = document
  let room = ''
  function follow() {
    const { height, scale, pageTop } = sight!
    const field = document.activeElement?.closest('input, textarea, [contenteditable=true]')
    // Whoever zooms in sees less, too.
    const isCovered = field && scale < 1.01 && Math.round(height * scale) < root.clientHeight
    const before = room
    room = isCovered ? `${height / 100}px` : ''
    root.style.setProperty('--dvh', room)
    // The keyboard lies over the phone's home bar.
    root.style.setProperty('--safe-bottom', room && '0px')
    if (!isCovered || (room === before && !pageTop)) return
    scrollTo(0, 0)
    // Of a long text it is the line that is being written; an empty one has no text in it.
    const written = field.matches('input, textarea') ? field : getSelection()!.focusNode
    const line = written instanceof Element ? written : written?.parentElement
    line?.scrollIntoView({ block: 'nearest' })
  }
  for (const type of ['resize', 'scroll']) sight?.addEventListener(type, follow)
}
