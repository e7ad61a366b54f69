import { showToast } from './dialogs.ts'

export async function copy(text: string) {
  const copied = await navigator.clipboard?.writeText(text).then(
    () => true,
    () => false,
  )
  void showToast(copied || copyByHand(text) ? '复制成功' : '复制失败')
}

/** Browsers keep the clipboard from pages that come over plain http, but not what was selected. */
function copyByHand(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position: fixed; opacity: 0; font-size: 16px'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  return copied
}
