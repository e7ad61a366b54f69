/** Angles as a canvas counts them: 0 points right, then clockwise. */
const quarter = Math.PI / 2

/** The rings in use: from where to where they run, and how they look while there is nothing to share. */
export const rings = {
  /** Open at the bottom */
  open: { from: 0.8 * Math.PI, to: 2.2 * Math.PI, lineWidth: 16, empty: '#f4664a' },
  closed: { from: -quarter, to: 3 * quarter, lineWidth: 32, empty: '#f9f9f9' },
}

export interface Share {
  amount: number
  color: string
}

interface Size {
  /** px */
  width?: number
  height?: number
  radius?: number
}

interface Style {
  lineWidth?: number
  lineCap?: CanvasLineCap
}

interface Arc {
  start: number
  end: number
  color: string
  lineWidth: number
  radius: number
  fill: boolean
}

/** Draws rings and arcs on a canvas, as sharp as the phone's screen. Labels and legends are the page's own. */
export class CanvasRingDrawer {
  private static instance?: CanvasRingDrawer
  private context?: CanvasRenderingContext2D
  private arcs: Arc[] = []
  private size = { width: 200, height: 150, radius: 100 }
  private style: Style = { lineWidth: 10 }
  private isCenter = true

  static getInstance() {
    return (this.instance ??= new CanvasRingDrawer())
  }

  initContext(context: CanvasRenderingContext2D) {
    this.context = context
    this.arcs = []
  }

  setOption(size: Size, style: Style = {}, isCenter = true) {
    this.size = { ...this.size, ...size }
    this.style = { lineWidth: this.style.lineWidth, ...style }
    this.isCenter = isCenter
  }

  getCenterPosition() {
    return this.isCenter ? { x: this.size.width / 2, y: this.size.height / 2 } : { x: 0, y: 0 }
  }

  /** One arc from angle to angle, clockwise; it shows with `render`. */
  drawCustomCircle(
    start: number,
    end: number,
    color = '#f4664a',
    lineWidth = 0,
    radius = this.size.radius,
    fill = false,
  ) {
    this.arcs.push({ start, end, color, lineWidth: lineWidth || this.style.lineWidth!, radius, fill })
  }

  /** A whole ring: each share gets its part of it, in turn. */
  drawShares(shares: Share[], { from, to, lineWidth, empty } = rings.open) {
    // A refund can leave an amount below nothing: it has no part of the ring.
    const parts = shares.filter(({ amount }) => amount > 0)
    const total = parts.reduce((sum, { amount }) => sum + amount, 0)
    let start = from
    for (const { amount, color } of parts) {
      const end = start + ((to - from) * amount) / total
      this.drawCustomCircle(start, end, color, lineWidth)
      start = end
    }
    if (!total) this.drawCustomCircle(from, to, empty, lineWidth)
  }

  clean() {
    this.arcs = []
    this.context?.clearRect(0, 0, this.size.width, this.size.height)
  }

  /** Shows what was drawn since `initContext`, in place of what the canvas showed before. */
  render() {
    const { context, size, style } = this
    if (!context) return
    const { canvas } = context
    // Setting its size empties the canvas.
    canvas.width = size.width * devicePixelRatio
    canvas.height = size.height * devicePixelRatio
    canvas.style.width = `${size.width}px`
    canvas.style.height = `${size.height}px`
    context.scale(devicePixelRatio, devicePixelRatio)
    context.lineCap = style.lineCap || 'butt'
    const { x, y } = this.getCenterPosition()
    for (const { start, end, color, lineWidth, radius, fill } of this.arcs) {
      context.beginPath()
      context.arc(x, y, radius, start, end)
      context.fillStyle = context.strokeStyle = color
      context.lineWidth = lineWidth
      if (fill) context.fill()
      else context.stroke()
    }
  }
}
