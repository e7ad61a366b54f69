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

/** What is being read while new rows are drawn, and where it stood before */
let kept: { row: Element; place: number } | undefined

function findRead() {
  // A page that still slides takes no taps, and none of its rows would be found.
  const page = document.querySelector<HTMLElement>('[data-route]:not([inert])')
  page?.style.setProperty('pointer-events', 'auto')
  const row = document.elementFromPoint(innerWidth / 2, innerHeight / 2)
  page?.style.removeProperty('pointer-events')
  return row ? { row, place: row.getBoundingClientRect().top } : undefined
}

/** New rows may come above what is being read: that stays where it is. Some browsers see to it by themselves. */
export function keepPlace(change: () => void) {
  // Another answer of the same moment has noted it already.
  if (browserDoes || kept) return change()
  kept = findRead()
  // Drawn anew by then, and not yet to be seen
  requestAnimationFrame(() => {
    const frame = scrollerOf(kept?.row)
    if (frame) frame.scrollTop += kept!.row.getBoundingClientRect().top - kept!.place
    kept = undefined
  })
  change()
}
