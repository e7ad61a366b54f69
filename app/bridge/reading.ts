const browserDoes = globalThis.CSS?.supports('overflow-anchor', 'auto')

/** What has been scrolled with this in it, if anything */
function scrollerOf(element?: Element | null) {
  let frame = element?.parentElement
  while (frame && !frame.scrollTop) frame = frame.parentElement
  return frame
}

/** Leads to the top of what stands below an element that has stayed in sight. */
export function beginBelow(stays: HTMLElement) {
  // How far it has come along from where it belongs
  const place = stays.getBoundingClientRect().top
  stays.style.position = 'static'
  const way = place - stays.getBoundingClientRect().top
  stays.style.position = ''
  if (way > 0) scrollerOf(stays)!.scrollTop -= way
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
