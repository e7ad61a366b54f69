import { readdirSync, statSync } from 'node:fs'
import { password, type RunningShop } from '../../test/harness.ts'
import { beside, median, slowDown } from './slow-phone.ts'

/** The least that a first page could be. */
export const floor = '<!doctype html><meta name="viewport" content="width=device-width"><h1>Varnoli</h1>'

/** What the splash waits for in any case, ms: the logo stands still, then the user reads that they are logged in. */
const pauses = 2000 + 1000

/** From nothing to the first words on the screen, beside a page that is nothing but those words; then to the work. */
export async function firstLoad(shop: RunningShop) {
  const least = await paint(shop, shop.address.replace('/app', '/floor'))
  const app = await paint(shop, `${shop.address}/`)
  // Files of earlier builds lie there, too.
  const { mtimeMs: newest } = statSync('build/settings.json')
  const gzip = readdirSync('build/app/assets')
    .filter((name) => name.endsWith('.js.gz'))
    .map((name) => statSync(`build/app/assets/${name}`))
    .filter(({ mtimeMs }) => mtimeMs === newest)
  return {
    'first words, ms': beside(app.ms, least.ms),
    'script before them, KB compressed': { app: Math.round(app.script / 1024) },
    'all script, KB gzip': { app: Math.round(gzip.reduce((sum, { size }) => sum + size, 0) / 1024) },
    'the workbench can be used, ms after the pauses': beside(await workbench(shop), least.ms),
  }
}

async function paint(shop: RunningShop, url: string) {
  const times: number[] = []
  let script = 0
  for (let round = 0; round < 5; round++) {
    const page = await shop.phone()
    await slowDown(page)
    await page.goto(url)
    const measured = await page.evaluate(
      () =>
        new Promise<{ time: number; script: number }>((resolve) =>
          new PerformanceObserver((list) => {
            const [first] = list.getEntriesByName('first-contentful-paint')
            if (!first) return
            const scripts = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
            const loaded = scripts.filter(
              ({ name, responseEnd }) => name.endsWith('.js') && responseEnd <= first.startTime,
            )
            resolve({
              time: first.startTime,
              script: loaded.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
            })
          }).observe({ type: 'paint', buffered: true }),
        ),
    )
    times.push(measured.time)
    script = measured.script
    await page.context().close()
  }
  return { ms: Math.round(median(times)), script }
}

/** Somebody who was here yesterday opens the app, and waits for the first tile. */
async function workbench(shop: RunningShop) {
  const times: number[] = []
  for (let round = 0; round < 3; round++) {
    const page = await shop.phone()
    await page.context().addInitScript(
      ([user, password]) => {
        localStorage.quickEnter = JSON.stringify({ phone: user, password })
        localStorage.quickStore = '1'
        localStorage.quickLogin = 'true'
      },
      ['fuwuyuan', password],
    )
    await slowDown(page)
    await page.goto(`${shop.address}/`)
    const shown = await page.evaluate(async () => {
      const tile = () => document.querySelector('[data-route="/pages/index/index"] section button')
      while (!tile()?.checkVisibility({ opacityProperty: true })) await new Promise(requestAnimationFrame)
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
      return performance.now()
    })
    times.push(shown - pauses)
    await page.context().close()
  }
  return Math.round(median(times))
}
