const browserDoes = globalThis.CSS?.supports('overflow-anchor', 'auto')

/** What has been scrolled with this in it, if anything */
export function scrollerOf(element?: Element | null) {
  let frame = element?.parentElement
  while (frame && !frame.scrollTop) frame = frame.parentElement
  return frame
}

/** New rows may come above what is being read: that stays where it is. Some browsers see to it by themselves. */
export function keepPlace(change: () => void) {
  if (browserDoes) return change()
  const read = document.elementFromPoint(innerWidth / 2, innerHeight / 2)
  const place = read?.getBoundingClientRect().top
  change()
  // Drawn anew, and not yet to be seen
  requestAnimationFrame(() => {
    const frame = scrollerOf(read)
    if (frame) frame.scrollTop += read!.getBoundingClientRect().top - place!
  })
}
