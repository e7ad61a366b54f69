/*
 * Starts a shop with sample data, opens the asked pages in it as a phone would, and saves a
 * picture of each. For every mix of width and text size, `shoot` takes the pictures and prints the
 * faults found, then `sheet` lays them side by side. The shop is shared by all rounds and closed
 * at the end.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import sharp from 'sharp'
import { startShop } from '../test/harness.ts'
import { routes as allRoutes, samples } from '../test/samples.ts'
import { findFaults } from './look/faults.ts'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'laoban' },
    store: { type: 'string', default: '1' },
    width: { type: 'string', default: '390' },
    text: { type: 'string', default: '1' },
    scale: { type: 'string' },
    to: { type: 'string', default: 'build/look' },
    whole: { type: 'boolean', default: false },
    hard: { type: 'boolean', default: false },
    offline: { type: 'boolean', default: false },
    help: { type: 'boolean', default: false },
  },
})

// Leaves before a shop is started.
if (values.help || !positionals.length) {
  console.log(`Pages as one of the shop's people sees them on a phone, each as a picture and all side by side on sheets:
  npm run look -- pages/index/index "pages/schedule/checkout/index?order_sn=…"
  npm run look -- pages/schedule/              every page whose route begins so; "pages/" for all

  --width 360,430     of the phone, one or several
  --text 1.3,1.6      of the size in which the phone shows text, one or several
  --hard              with the longest names and the largest amounts
  --offline           the network goes as the page opens
  --as fuwuyuan --store 2 --whole --scale 2 --to build/look`)
  process.exit()
}

/**
 * Only a trailing slash asks for a group. Other words stay as typed, query included, even if the
 * list of routes lacks them.
 */
const routes = positionals.flatMap((asked) =>
  asked.endsWith('/') ? allRoutes.filter((route) => route.startsWith(asked)) : asked,
)

const { shop, phone, close } = await startShop({ withHistory: true })
// Has to come before the samples are taken and pages open, so that both meet the long values. A
// price of 100 becomes 377700.
if (values.hard) {
  shop.sql.run`update dishes set name = name || '（招牌秘制・大份・微辣）'`
  shop.sql
    .run`update order_lines set name = name || '（招牌秘制・大份・微辣）', price = price * 3777, vip_price = vip_price * 3555`
  shop.sql.run`update members set nickname = '欧阳' || nickname || '（集团行政总厨）'`
  shop.sql.run`update accounts set name = '欧阳' || name || '（实习）'`
  shop.sql.run`update bills set sum = sum * 37, remark = remark || '（见本月二十八日的送货单与发票）'`
  shop.sql.run`update stores set store_name = store_name || '（城市广场旗舰店）'`
}
const { stored, queries } = samples(shop)
/**
 * One page alone is drawn at double density, 780 pixels for a width of 390; several get single
 * density unless `--scale` says otherwise.
 */
const scale = Number(values.scale ?? (routes.length > 1 ? 1 : 2))
mkdirSync(values.to, { recursive: true })

interface Shot {
  route: string
  file: string
}

async function shoot(width: number, text: number, size: string): Promise<Shot[]> {
  // The three photographers take from this one list. Nothing is awaited between the check and the
  // shift, so no entry is taken twice.
  const waiting = [...routes]
  const shots = new Map<string, Shot>()
  /** A phone of its own for each page: nothing lies under it, and nothing of another page is left. */
  const photographer = async () => {
    for (let route = waiting.shift(); route; route = waiting.shift()) {
      // A query typed with the route wins; without one the sample query for that path is used.
      const [path = '', query = queries[path]] = route.split('?')
      const page = await phone({
        user: values.as,
        store: Number(values.store),
        width,
        height: width * 2,
        scale,
        text,
      })
      const file = join(values.to, `${path.replace(/[^\w-]+/g, '_')}-${size}.png`)
      // Set before the page opens, so that its code finds the values when it starts.
      await page.evaluate((stored) => {
        for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
      }, stored)
      // Only calls under /api/ fail; the page's own files still load.
      if (values.offline) await page.route('**/api/**', (request) => request.abort())
      // One page that doesn't open is a fault of its own: the others are still looked at.
      await page.open(query ? `${path}?${query}` : path).catch((error) => page.errors.push(`doesn't open: ${error}`))
      await page.waitForTimeout(500)
      // Grows the window by what the longest list hides: at width 390, 780 plus 600 hidden gives
      // 1380.
      if (values.whole) await page.setViewportSize({ width, height: width * 2 + (await page.evaluate(hiddenHeight)) })
      await page.screenshot({ path: file })
      shots.set(route, { route: path, file })
      // Faults are measured in the window as it was photographed, so with `--whole` in the taller
      // one.
      for (const fault of [...page.errors, ...(await page.evaluate(findFaults))]) console.log(`${path}: ${fault}`)
      await page.context().close()
    }
  }
  await Promise.all([photographer(), photographer(), photographer()])
  // Pages finish in any order; this brings them back into the order asked for.
  return routes.map((route) => shots.get(route)!)
}

/** How much of the page on top is still to be scrolled to. */
const hiddenHeight = () =>
  Math.max(
    ...[...document.querySelectorAll('[data-route]:last-child, [data-route]:last-child *')]
      .filter((element) => getComputedStyle(element).overflowY === 'auto')
      .map(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight),
    0,
  )

/** Some pages side by side, each under its route. */
async function sheet(shots: Shot[], file: string) {
  const [gap, label] = [24 * scale, 28 * scale]
  const pictures = await Promise.all(shots.map(({ file }) => sharp(file).metadata()))
  // All shots of a sheet come from one phone width, so the first one's width holds for all.
  // Heights can differ with `--whole`, and the tallest counts.
  const width = pictures[0]!.width
  const height = label + Math.max(...pictures.map(({ height }) => height))
  const named = ({ route }: Shot) =>
    Buffer.from(`<svg width="${width}" height="${label}"><text y="${label * 0.75}" font-size="${label * 0.5}"
      font-family="sans-serif">${route.replace('pages/', '')}</text></svg>`)
  await sharp({
    create: { width: gap + shots.length * (width + gap), height: height + gap, channels: 3, background: '#c8c8d0' },
  })
    .composite(
      shots.flatMap((shot, index) => {
        // At scale 1 and width 390, pictures start at 24, 438, 852 and so on.
        const left = gap + index * (width + gap)
        return [
          { input: named(shot), left, top: 0 },
          { input: shot.file, left, top: label },
        ]
      }),
    )
    .png()
    .toFile(file)
  console.log(file)
}

/** Pages on a sheet */
const perSheet = 5

const numbers = (listed: string) => listed.split(',').map(Number)
/**
 * Widths 360,430 with texts 1,1.3 make four phones.
 */
const phones = numbers(values.width).flatMap((width) => numbers(values.text).map((text) => ({ width, text })))

for (const { width, text } of phones) {
  // Goes into the file names, as 360 or 360-1.3, so that one phone's pictures don't replace
  // another's.
  const size = text === 1 ? `${width}` : `${width}-${text}`
  const shots = await shoot(width, text, size)
  // A single page needs no sheet. Twelve pages start sheets at 0, 5 and 10, numbered 1 to 3, the
  // last with two pages.
  if (shots.length === 1) console.log(shots[0]!.file)
  else
    for (let first = 0; first < shots.length; first += perSheet)
      await sheet(shots.slice(first, first + perSheet), join(values.to, `sheet-${size}-${first / perSheet + 1}.png`))
}
await close()
