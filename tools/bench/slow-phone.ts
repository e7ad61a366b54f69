import type { Page } from 'playwright-core'
import { openRoute, type Phone } from '../../test/harness.ts'

/** A cheap phone on the shop's crowded wireless network. */
export async function slowDown(page: Page, { network = true } = {}) {
  const device = await page.context().newCDPSession(page)
  await device.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  if (network)
    await device.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 40,
      downloadThroughput: (8 * 1024 * 1024) / 8,
      uploadThroughput: (4 * 1024 * 1024) / 8,
    })
  return device
}

export const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!

export const beside = (app: number, floor: number) => ({ app, floor, ratio: (app / floor).toFixed(1) })

/** The least that could be tapped, on a page that could be scrolled. */
export const button = `<!doctype html><meta name="viewport" content="width=device-width">
  <button onclick="this.textContent++">0</button><div style="height: 20000px"></div>`

/** From the tap that opens the page to the frame that shows its content. */
export async function opening(phone: Phone, route: string, content: string) {
  const started = await phone.evaluate(() => performance.now())
  await phone.evaluate(openRoute, `/app/${route}`)
  const drawn = await phone.evaluate(
    async ([route, content]) => {
      const deadline = performance.now() + 30_000
      const page = () => [...document.querySelectorAll(`[data-route="/${route}"]`)].at(-1)
      while (!page()?.querySelector(content)) {
        if (performance.now() > deadline) throw new Error(`${route} shows no ${content}`)
        await new Promise(requestAnimationFrame)
      }
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
      return performance.now()
    },
    [route, content] as const,
  )
  await phone.settle()
  return Math.round(drawn - started)
}

/** From the finger to the next frame, as the browser itself counts it. */
export async function tapping(phone: Phone, taps: () => Promise<void>) {
  await phone.evaluate(() => {
    const times: number[] = []
    Object.assign(window, { times })
    new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'click') times.push(duration)
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
  })
  await taps()
  await phone.waitForTimeout(300)
  return median(await phone.evaluate(() => (window as unknown as { times: number[] }).times))
}

/** Thumbs through the whole of it, and counts the frames that did not come in time, in per cent. */
export async function scrolling(phone: Phone) {
  const device = await phone.context().newCDPSession(phone)
  const frames = { DrawFrame: 0, DroppedFrame: 0 }
  device.on('Tracing.dataCollected', ({ value }) => {
    for (const { name } of value as { name: string }[]) if (name in frames) frames[name as keyof typeof frames]++
  })
  const categories = ['devtools.timeline.frame', 'disabled-by-default-devtools.timeline.frame']
  await device.send('Tracing.start', { traceConfig: { includedCategories: categories } })
  await device.send('Input.synthesizeScrollGesture', { x: 250, y: 600, yDistance: -6000, speed: 3000 })
  const told = new Promise((resolve) => device.once('Tracing.tracingComplete', resolve))
  await device.send('Tracing.end')
  await told
  return Math.round((frames.DroppedFrame / (frames.DrawFrame + frames.DroppedFrame)) * 100)
}
