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
