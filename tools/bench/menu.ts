import type { Phone, startShop } from '../../test/harness.ts'
import { median, slowDown } from './slow-phone.ts'

type RunningShop = Awaited<ReturnType<typeof startShop>>

const dishes = 2000

/** A menu of 2,000 dishes on a slow phone: opened, tapped and scrolled, beside an empty page of the app and a bare button. */
export async function menu(shop: RunningShop) {
  fillMenu(shop)
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await slowDown(phone, { network: false })

  const least = await opening(phone, 'pages/about/about', 'h1')
  const first = await opening(phone, 'pages/schedule/ordering/index', '.dish-line')
  const again = await opening(phone, 'pages/schedule/ordering/index', '.dish-line')
  const plus = phone.locator('.page:visible').getByLabel('增加')
  const tap = await tapping(phone, async () => {
    for (let dish = 0; dish < 4; dish++) for (let times = 0; times < 3; times++) await plus.nth(dish).tap()
  })
  const frames = await scrolling(phone)

  await phone.goto(`${shop.address.replace('/app', '')}/button`)
  const bare = await tapping(phone, async () => {
    for (let times = 0; times < 12; times++) await phone.locator('button').tap()
  })
  await phone.context().close()

  const beside = (app: number, floor: number) => ({ app, floor, ratio: (app / floor).toFixed(1) })
  return {
    'menu of 2,000 dishes opens, ms': beside(first, least),
    'opens again, ms': beside(again, least),
    'a tap on "+", ms': beside(tap, bare),
    'longest frame while it scrolls, ms': { app: frames.longest },
    'frames dropped while it scrolls, %': { app: frames.dropped },
  }
}

export const button = `<!doctype html><meta name="viewport" content="width=device-width">
  <button onclick="this.textContent++">0</button>`

const fillMenu = ({ shop: { sql } }: RunningShop) =>
  sql.run`
    with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${dishes})
    insert into dishes (store_id, classification_id, stall_id, name, pinyin, abbr, selling_price, vip_price, photo, content)
    select store_id, classification_id, stall_id, dishes.name || n, pinyin || n, abbr || n, selling_price, vip_price, photo, content
    from numbers join (select *, row_number() over (order by id) - 1 as place, count(*) over () as total from dishes where store_id = 1)
      as dishes on place = n % total
    limit ${dishes} - (select count(*) from dishes where store_id = 1)`

/** From the tap that opens the page to the frame that shows its content. */
export async function opening(phone: Phone, route: string, content: string) {
  const time = await phone.evaluate(
    async ([route, content]) => {
      const started = performance.now()
      const { depth = 0, position = 0 } = history.state
      const id = Math.random().toString(36)
      history.pushState({ id, depth: depth + 1, position: position + 1 }, '', `/app/${route}`)
      dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
      const page = () => [...document.querySelectorAll(`[data-route="/${route}"]`)].at(-1)
      while (!page()?.querySelector(content)) await new Promise(requestAnimationFrame)
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
      return performance.now() - started
    },
    [route, content] as const,
  )
  await phone.waitForLoadState('networkidle')
  return Math.round(time)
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

/** Thumbs through the whole of it; a frame is dropped when the next one comes later than 25 ms after it. */
async function scrolling(phone: Phone) {
  const device = await phone.context().newCDPSession(phone)
  await phone.evaluate(() => {
    const frames: number[] = []
    Object.assign(window, { frames })
    requestAnimationFrame(function next(time) {
      frames.push(time)
      requestAnimationFrame(next)
    })
  })
  await device.send('Input.synthesizeScrollGesture', { x: 250, y: 600, yDistance: -6000, speed: 3000 })
  const frames = await phone.evaluate(() => (window as unknown as { frames: number[] }).frames)
  const gaps = frames.slice(1).map((time, index) => time - frames[index]!)
  return {
    longest: Math.round(Math.max(...gaps)),
    dropped: Math.round((gaps.filter((gap) => gap > 25).length / gaps.length) * 100),
  }
}
