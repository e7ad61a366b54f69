import type { Shop } from '../../server/shop/shop.ts'
import { testShop } from '../../server/testing.ts'
import type { RunningShop } from '../../test/harness.ts'
import { beside, button, opening, slowDown, tapping } from './slow-phone.ts'

const tables = 500
const waiters = 50

/**
 * A map of 500 tables on a slow phone, beside an empty page and a bare button; then fifty phones that
 * ask for it at once.
 */
export async function tableMap(shop: RunningShop) {
  fillMap(shop.shop)
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await slowDown(phone, { network: false })
  const least = await opening(phone, 'pages/about/about', 'h1')
  const first = await opening(phone, 'pages/schedule/reservation/table', '.cell')
  const again = await opening(phone, 'pages/schedule/reservation/table', '.cell')
  const tabs = phone.locator('.page:visible').getByRole('navigation')
  const tap = await tapping(phone, async () => {
    for (let times = 0; times < 6; times++)
      for (const tab of ['空台', '全部']) await tabs.getByText(tab, { exact: true }).tap()
  })
  await phone.setContent(button)
  const bare = await tapping(phone, async () => {
    for (let times = 0; times < 12; times++) await phone.locator('button').tap()
  })
  await phone.context().close()

  const { map, areas } = await askAtOnce()
  return {
    'map of 500 tables opens, ms': beside(first, least),
    'opens again, ms': beside(again, least),
    'a tap on its tabs, ms': beside(tap, bare),
    'the last of 50 phones has the map, ms': beside(map, areas),
  }
}

const fillMap = ({ sql }: Shop) =>
  sql.run`
    with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${tables})
    insert into tables (store_id, area_id, name, people)
    select 1, id, 'N' || n, 4 from numbers join areas on areas.id = 1 + n % 4
    limit ${tables} - (select count(*) from tables where store_id = 1)`

/**
 * Within the server, so that the time of fifty browsers isn't in it. The floor is the shortest list
 * that phones ask for.
 */
async function askAtOnce() {
  const { shop, phone } = testShop()
  fillMap(shop)
  const phones = Array.from({ length: waiters }, () => phone('fuwuyuan'))
  const ask = async (path: 'table/' | 'area/index/') => {
    const started = performance.now()
    await Promise.all(phones.map(({ call }) => call(path, {})))
    return Math.round(performance.now() - started)
  }
  await ask('table/')
  const times = { map: await ask('table/'), areas: await ask('area/index/') }
  shop.close()
  return times
}
