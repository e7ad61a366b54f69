const numeric = '[inputmode=decimal], [inputmode=numeric], [type=tel]'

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
  }
  addEventListener('input', read, { capture: true })
}
