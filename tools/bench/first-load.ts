import { readdirSync, statSync } from 'node:fs'
import type { RunningShop } from '../../test/harness.ts'
import { median, slowDown } from './slow-phone.ts'

/** The least that a first page could be. */
export const floor = '<!doctype html><meta name="viewport" content="width=device-width"><h1>Varnoli</h1>'

/** From nothing to the first words on the screen, beside a page that is nothing but those words. */
export async function firstLoad(shop: RunningShop) {
  const paint = async (url: string) => {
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

  const least = await paint(shop.address.replace('/app', '/floor'))
  const app = await paint(`${shop.address}/`)
  const gzip = readdirSync('build/app/assets').filter((name) => name.endsWith('.js.gz'))
  return {
    'first words, ms': { app: app.ms, floor: least.ms, ratio: (app.ms / least.ms).toFixed(1) },
    'script before them, KB compressed': { app: Math.round(app.script / 1024) },
    'all script, KB gzip': {
      app: Math.round(gzip.reduce((sum, name) => sum + statSync(`build/app/assets/${name}`).size, 0) / 1024),
    },
  }
}
