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

/** A field with a limit drops what is pasted beyond it, without a word: this finds out how much, and tells. */
export function watchPastes(tell: (message: string) => void) {
  const isText = (field: unknown): field is HTMLInputElement | HTMLTextAreaElement =>
    field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && field.type === 'text')
  const lengthOf = (text: string) => [...text].length
  addEventListener('paste', ({ target: field, clipboardData }) => {
    if (!isText(field) || field.matches(numeric) || field.readOnly) return
    const copied = clipboardData?.getData('text').replaceAll('\r\n', '\n') ?? ''
    const pasted = field instanceof HTMLTextAreaElement ? copied : copied.replaceAll('\n', '')
    const [before, after] = [field.value.slice(0, field.selectionStart!), field.value.slice(field.selectionEnd!)]
    setTimeout(() => {
      const taken = pasted.slice(0, Math.max(field.value.length - before.length - after.length, 0))
      const isCut = taken.length < pasted.length && field.value === before + taken + after
      const lost = lengthOf(pasted) - lengthOf(taken)
      if (isCut) tell(`最多${lengthOf(field.value)}个字，后面的${lost}个字没有粘贴`)
    })
  })
}
