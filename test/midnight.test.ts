import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { pay, personOf } from '../server/db/seed/persona.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { placeLines } from '../server/shop/orders/lines.ts'
import { moveClock } from '../tools/days/clock.ts'
import { front, startShop, tap, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
afterAll(() => shop.close())

/** A phone whose minutes pass when the test says so. */
async function openPhone(user: string) {
  const phone = await shop.phone({ user })
  await phone.addInitScript(() => {
    const { setTimeout } = window
    const later: (() => void)[] = []
    const kept = (work: () => void, pause = 0) => {
      if (pause > 4000) later.push(work)
      return setTimeout(work, pause)
    }
    Object.assign(window, { setTimeout: kept, passMinute: () => later.splice(0).forEach((work) => work()) })
  })
  await phone.reload()
  await front(phone, 'index/index').waitFor()
  return phone
}

async function passMidnight(phones: Phone[]) {
  const left = dayjs().add(1, 'day').startOf('day').add(1, 'minute').diff(dayjs())
  moveClock(left)
  for (const phone of phones) {
    await phone.evaluate(moveClock, left)
    await phone.evaluate('passMinute()')
  }
}

test('whatever a page calls today is the new day, once midnight has passed', async () => {
  const waiter = personOf(shop.shop, 'fuwuyuan', 1)
  const { sql } = shop.shop
  const { id, dish } = sql.get<{ id: number; dish: number }>`
    select tables.id, dishes.id as dish from tables join dishes using (store_id)
    where tables.name = 'A06' and dishes.name = '宫保鸡丁' and store_id = 1`!
  const order = openTable(waiter, { id, number: 2 })
  placeLines(waiter, order, [{ id: dish, num: 20 }])
  pay(waiter, order.id)
  sql.run`update earnings set time = ${shop.shop.now()} where time > ${shop.shop.now() - 40 * 86400}`

  const [owner, cook, host, waitress] = await Promise.all(['laoban', 'chushi', 'dianzhang', 'fuwuyuan'].map(openPhone))
  await Promise.all([
    owner!.open('pages/bossIndex/order'),
    cook!.open('pages/property/dishesDetail'),
    waitress!.open('pages/revenue/orderBonus/index?rule_type=0'),
    host!.open('pages/schedule/reservation/table'),
  ])
  await tap(host!, '预约')
  const lists = [owner!, cook!, waitress!]
  const rows = () => Promise.all(lists.map((phone) => front(phone).locator('.list-row').count()))
  await expect.poll(async () => Math.min(...(await rows()))).toBeGreaterThan(0)

  await passMidnight([...lists, host!])
  await expect.poll(rows).toEqual([0, 0, 0])
  await front(owner!).locator('.paid', { hasText: '今日订单实收金额(元) 暂无数据' }).waitFor()
  await front(host!).getByText(dayjs().format('YYYY-MM-DD')).waitFor()
  await front(host!).getByText('时间：00:00').waitFor()
  expect([...lists, host!].flatMap(({ errors }) => errors)).toEqual([])
})
