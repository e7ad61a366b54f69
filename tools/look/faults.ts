/**
 * What an eye easily misses on a page: taps that need a thin finger, pale or tiny words, sums written in another way than
 * beside them, days broken in the middle, texts that run into each other or out of their box. Runs in the browser, on what
 * is to be seen of the page on top.
 */
export function findFaults(): string[] {
  const faults = new Set<string>()
  const touch = 44
  const screen = { width: innerWidth, height: innerHeight }

  const says = (element: Element) =>
    `「${(element.getAttribute('aria-label') || element.textContent || element.getAttribute('placeholder') || element.className || element.tagName).toString().trim().replace(/\s+/g, ' ').slice(0, 16)}」`

  /** What a tap there would meet. */
  const at = (x: number, y: number) => document.elementFromPoint(x, y)

  const tappable = 'button, a, input, textarea, [role=button], [role=tab], [role=checkbox], [role=radio], [role=switch]'
  /** Whether a bar lies there: what is half under it can be scrolled up. */
  const isUnderBar = (x: number, y: number, element: Element) => {
    for (let met = at(x, y); met && !met.contains(element); met = met.parentElement)
      if (getComputedStyle(met).position === 'fixed') return true
    return false
  }

  /** How much of a height is to be seen in the lists that an element stands in. */
  const seenOf = (element: Element, { top, bottom } = { top: -Infinity, bottom: Infinity }) => {
    for (let list = element.parentElement; list; list = list.parentElement) {
      if (getComputedStyle(list).overflowY !== 'auto') continue
      const box = list.getBoundingClientRect()
      top = Math.max(top, box.top)
      bottom = Math.min(bottom, box.bottom)
    }
    return { top, bottom }
  }

  for (const element of document.querySelectorAll<HTMLInputElement>(tappable)) {
    if (element.disabled || element.closest('[inert], .van-cell, [aria-disabled=true]')) continue
    const { left, top, width, height } = element.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    const target = element.closest('label') ?? element
    const takes = (x: number, y: number) => {
      const met = at(x, y)
      return (
        met !== null &&
        (target.contains(met) || (met instanceof HTMLElement && met.contains(target) && met.matches(tappable)))
      )
    }
    if (!width || y < touch || y > screen.height - touch || !takes(x, y)) continue
    const list = seenOf(element)
    if (y - touch / 2 < list.top || y + touch / 2 > list.bottom) continue
    if (isUnderBar(x, top - 1, element) || isUnderBar(x, y + touch / 2, element)) continue
    const reach = (dx: number, dy: number) => {
      let far = 0
      while (far < touch && takes(x + dx * (far + 1), y + dy * (far + 1))) far++
      return far
    }
    const [wide, high] = [reach(-1, 0) + reach(1, 0) + 1, reach(0, -1) + reach(0, 1) + 1]
    if (wide < touch - 1 || high < touch - 1) faults.add(`${says(element)} takes taps on ${wide} × ${high} px`)
  }

  interface Colour {
    rgb: number[]
    alpha: number
  }
  const colourOf = (text: string): Colour => {
    const [red = 0, green = 0, blue = 0, alpha = 1] = (text.match(/[\d.]+/g) ?? []).map(Number)
    const unit = text.startsWith('color(') ? 255 : 1
    return { rgb: [red * unit, green * unit, blue * unit], alpha }
  }
  const over = ({ rgb, alpha }: Colour, below: number[]) => rgb.map((part, i) => part * alpha + below[i]! * (1 - alpha))
  const light = (rgb: number[]) => {
    const [red = 0, green = 0, blue = 0] = rgb.map((part) =>
      part / 255 <= 0.03928 ? part / 255 / 12.92 : ((part / 255 + 0.055) / 1.055) ** 2.4,
    )
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue
  }
  /** The colour behind an element; nothing where a picture or a shading lies there. */
  const groundOf = (element: Element | null): number[] | undefined => {
    if (!element) return [255, 255, 255]
    const { backgroundColor, backgroundImage } = getComputedStyle(element)
    if (backgroundImage !== 'none') return
    const ground = colourOf(backgroundColor)
    if (ground.alpha === 1) return ground.rgb
    const below = groundOf(element.parentElement)
    return below && over(ground, below)
  }

  interface Words {
    text: string
    element: Element
    box: DOMRect
  }
  /** Half of a pixel is lost in rounding. */
  const least = (22 / 750) * Math.min(screen.width, 480) - 0.5
  const words: Words[] = []
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (walker.nextNode()) {
    const node = walker.currentNode
    const text = node.textContent!.trim()
    const element = node.parentElement!
    if (!text || element.closest('[aria-hidden=true], .van-toast, .van-calendar__month-mark, script, style, svg'))
      continue
    const range = document.createRange()
    for (const { 0: number, index } of node.textContent!.matchAll(/\d{4}([-.])\d\d\1\d\d|\d{10,}/g)) {
      range.setStart(node, index)
      range.setEnd(node, index + number.length)
      if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) faults.add(`「${number}」 is broken`)
    }
    const sum = !element.closest('data') && /[¥￥] ?\d{4}|(?!20\d\d\.[01]\d)\d{4,}(\.\d\d?(?![\d.%])| ?元)/.exec(text)
    if (sum) faults.add(`「${sum.input.slice(0, 24)}」 is no money-text`)
    range.selectNodeContents(node)
    for (const box of range.getClientRects()) {
      const met = at(box.left + Math.min(box.width / 2, 8), box.top + box.height / 2)
      // Under a bar, a sheet or another page it is not to be read.
      if (met && (met.contains(element) || element.contains(met) || met.parentElement!.contains(element)))
        words.push({ text: text.slice(0, 16), element, box })
    }
  }

  for (const amount of document.querySelectorAll('data')) {
    const range = document.createRange()
    range.selectNodeContents(amount)
    const boxes = [...range.getClientRects()]
    const isBroken = Math.max(...boxes.map(({ top }) => top)) >= Math.min(...boxes.map(({ bottom }) => bottom))
    if (/^[-+¥￥\d.]+$/.test(amount.textContent) && isBroken) faults.add(`${says(amount)} is broken`)
  }

  for (const { text, element, box } of words) {
    const style = getComputedStyle(element)
    const behind = groundOf(element)
    // Words with an edge stand out from that.
    const ground = behind && style.textShadow !== 'none' ? over(colourOf(style.textShadow), behind) : behind
    if (ground && !element.closest(':disabled, .disabled')) {
      const [dark = 0, bright = 0] = [light(over(colourOf(style.color), ground)), light(ground)].sort((a, b) => a - b)
      const contrast = (bright + 0.05) / (dark + 0.05)
      if (contrast < 4.45) faults.add(`「${text}」 is pale: ${contrast.toFixed(1)}:1`)
    }
    if (parseFloat(style.fontSize) < least) faults.add(`「${text}」 is tiny: ${style.fontSize}`)
    if (box.right > screen.width + 1 && !element.closest('[role=tablist], .line, .van-swipe'))
      faults.add(`「${text}」 leaves the screen`)
    if (element.scrollWidth > element.clientWidth + 1 && style.overflowX === 'hidden')
      faults.add(`「${text}」 is cut off`)
  }

  for (const [index, one] of words.entries())
    for (const other of words.slice(index + 1)) {
      if (one.element === other.element) continue
      const wide = Math.min(one.box.right, other.box.right) - Math.max(one.box.left, other.box.left)
      if (wide <= 2) continue
      const [upper, lower] = [seenOf(one.element, one.box), seenOf(other.element, other.box)]
      const high = Math.min(upper.bottom, lower.bottom) - Math.max(upper.top, lower.top)
      if (high > 6) faults.add(`「${one.text}」 runs into 「${other.text}」`)
    }
  return [...faults]
}
