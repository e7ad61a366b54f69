/*
 * Measures the menu page on a slowed phone, each figure beside a floor from the same phone. The
 * app's pages come first, with its about page as the floor for opening; then a bare button takes
 * their place and gives the floors for tapping and scrolling.
 */
import type { RunningShop } from '../../test/harness.ts'
import { beside, button, opening, scrolling, slowDown, tapping } from './slow-phone.ts'

const dishes = 2000

/**
 * A menu of 2,000 dishes on a slow phone: opened, tapped and scrolled, beside an empty page of the app
 * and a bare button.
 */
export async function menu(shop: RunningShop) {
  fillMenu(shop)
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await slowDown(phone, { network: false })

  const least = await opening(phone, 'pages/about/about', 'h1')
  const first = await opening(phone, 'pages/schedule/ordering/index', '.dish-line')
  const again = await opening(phone, 'pages/schedule/ordering/index', '.dish-line')
  const plus = phone.locator('.page:visible').getByLabel('增加')
  // Three taps on each of four dishes make twelve, as many as the bare button gets below.
  const tap = await tapping(phone, async () => {
    for (let dish = 0; dish < 4; dish++) for (let times = 0; times < 3; times++) await plus.nth(dish).tap()
  })
  const dropped = await scrolling(phone)

  // The app is gone from the page after this, so whatever needs it has to be measured before.
  await phone.setContent(button)
  const bare = await tapping(phone, async () => {
    for (let times = 0; times < 12; times++) await phone.locator('button').tap()
  })
  const plain = await scrolling(phone)
  await phone.context().close()

  return {
    'menu of 2,000 dishes opens, ms': beside(first, least),
    'opens again, ms': beside(again, least),
    'a tap on "+", ms': beside(tap, bare),
    'frames dropped while it scrolls, %': { app: dropped, floor: plain },
  }
}

/**
 * Copies the store's own dishes in turn to bring it up to 2,000: with 40 to start from, n % 40
 * picks the template and the limit lets 1,960 through.
 */
const fillMenu = ({ shop: { sql } }: RunningShop) =>
  sql.run`
    with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${dishes})
    insert into dishes (store_id, classification_id, stall_id, name, pinyin, abbr, selling_price, vip_price, photo, content)
    select store_id, classification_id, stall_id, dishes.name || n, pinyin || n, abbr || n, selling_price, vip_price, photo, content
    from numbers join (select *, row_number() over (order by id) - 1 as place, count(*) over () as total from dishes where store_id = 1)
      as dishes on place = n % total
    limit ${dishes} - (select count(*) from dishes where store_id = 1)`
