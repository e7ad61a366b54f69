/*
 * Renders rings onto a fake canvas and compares the notes it took, in order: an arc, then its
 * stroke or fill. The tests share one drawer, whose size and style outlast a test, while
 * `initContext` drops its arcs; so each drawing starts with that call and sets the options it
 * relies on.
 */
import { expect, test } from 'vitest'
import { CanvasRingDrawer, rings, type Share } from './ring.ts'

/** Notes each arc as the canvas gets it, in parts of a half turn. */
function fakeCanvas() {
  const drawn: unknown[] = []
  // Rounded, since `toEqual` compares exactly and an angle divided by π may come back a hair off.
  const half = (angle: number) => Number((angle / Math.PI).toFixed(3))
  const context = {
    canvas: document.createElement('canvas'),
    lineWidth: 0,
    strokeStyle: '',
    scale() {},
    beginPath() {},
    arc: (x: number, y: number, radius: number, from: number, to: number) =>
      drawn.push([x, y, radius, half(from), half(to)]),
    stroke: () => drawn.push([context.strokeStyle, context.lineWidth]),
    fill: () => drawn.push('filled'),
  }
  return { context: context as unknown as CanvasRenderingContext2D, drawn }
}

function draw(shares: Share[], ring?: (typeof rings)['open']) {
  const { context, drawn } = fakeCanvas()
  const drawer = CanvasRingDrawer.getInstance()
  drawer.initContext(context)
  drawer.setOption({ width: 300, height: 200, radius: 80 })
  drawer.drawShares(shares, ring)
  drawer.render()
  return drawn
}

test('shares follow each other around the ring; refunds and empty rings are drawn soundly', () => {
  const shares = [
    { amount: 3, color: 'red' },
    { amount: -2, color: 'grey' },
    { amount: 1, color: 'blue' },
  ]
  // The refund stays out of the total of 4: red gets 3/4 of the two half turns, from -0.5 to 1,
  // and blue the rest.
  expect(draw(shares, rings.closed)).toEqual([
    [150, 100, 80, -0.5, 1],
    ['red', 32],
    [150, 100, 80, 1, 1.5],
    ['blue', 32],
  ])
  expect(draw([])).toEqual([
    [150, 100, 80, 0.8, 2.2],
    ['#f4664a', 16],
  ])
})

test('an arc takes the default width and colour, or is filled and not stroked', () => {
  const { context, drawn } = fakeCanvas()
  const drawer = CanvasRingDrawer.getInstance()
  drawer.initContext(context)
  drawer.setOption({ radius: 100 }, { lineWidth: 12 }, false)
  // The default width 0 gives way to the style's 12; uncentred, the arc lies around 0, 0.
  drawer.drawCustomCircle(0, Math.PI)
  drawer.drawCustomCircle(0, Math.PI, '#fafafa', 0, 140, true)
  drawer.render()
  expect(drawn).toEqual([[0, 0, 100, 0, 1], ['#f4664a', 12], [0, 0, 140, 0, 1], 'filled'])
})
