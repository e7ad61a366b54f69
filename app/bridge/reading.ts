const browserDoes = globalThis.CSS?.supports('overflow-anchor', 'auto')

/** New rows may come above what is being read: that stays where it is. Some browsers see to it by themselves. */
export function keepPlace(change: () => void) {
  if (browserDoes) return change()
  const read = document.elementFromPoint(innerWidth / 2, innerHeight / 2)
  const place = read?.getBoundingClientRect().top
  change()
  // Drawn anew, and not yet to be seen
  requestAnimationFrame(() => {
    let frame = read?.parentElement
    while (frame && !frame.scrollTop) frame = frame.parentElement
    if (frame) frame.scrollTop += read!.getBoundingClientRect().top - place!
  })
}
