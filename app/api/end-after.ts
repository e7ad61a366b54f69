/** A signal that breaks off what takes longer than this. */
export function endAfter(milliseconds: number) {
  const controller = new AbortController()
  setTimeout(() => controller.abort(), milliseconds)
  return controller.signal
}
