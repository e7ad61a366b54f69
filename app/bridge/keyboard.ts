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
  let height = 0
  let field: HTMLElement | null | undefined

  function follow() {
    const before = { height, field }
    height = sight!.height
    // Whoever zooms in sees less, too, and chooses what.
    const isZoomed = sight!.scale > 1.01
    const isCovered = !isZoomed && Math.round(height * sight!.scale) < root.clientHeight
    field = isCovered ? document.activeElement?.closest<HTMLElement>('input, textarea, [contenteditable=true]') : null
    root.style.setProperty('--dvh', field ? `${height / 100}px` : '')
    root.classList.toggle('typing', Boolean(field))
    if (sight!.pageTop && !isZoomed) scrollTo(0, 0)
    // Once: who scrolls on from there is reading.
    if (field && (field !== before.field || height !== before.height)) showWritten(field)
  }
  for (const type of ['resize', 'scroll']) sight?.addEventListener(type, follow)
  addEventListener('pointerdown', noteLine, { capture: true, passive: true })
}

/** px from the top of a text to the line that was tapped: there one goes on writing. */
let line = 0
function noteLine({ target, clientY }: PointerEvent) {
  if (target instanceof HTMLTextAreaElement) line = clientY - target.getBoundingClientRect().top
}

/** Brings a field into sight; of a long text the line that is written. */
function showWritten(field: HTMLElement) {
  // An empty line of the editor has no text in it, and is the node itself.
  const node = field.isContentEditable ? getSelection()!.focusNode : field
  const element = node instanceof Element ? node : node?.parentElement
  element?.scrollIntoView({ block: 'nearest' })
  if (!(field instanceof HTMLTextAreaElement)) return
  field.style.scrollMargin = `${Math.min(20 - line, 0)}px 0 ${Math.min(line + 20 - field.offsetHeight, 0)}px`
  field.scrollIntoView({ block: 'nearest' })
  field.style.scrollMargin = ''
}
