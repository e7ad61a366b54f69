import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { front, on, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'
import { samples } from './samples.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
afterAll(() => shop.close())

const sleep = (phone: Phone) => phone.context().setOffline(true)
/** The phone finds its network, and asks for what has happened meanwhile. */
async function wake(phone: Phone) {
  await phone.context().setOffline(false)
  await phone.settle()
}

test('what one phone changes is there when the other is looked at again, where one was reading', async () => {
  const [one, two] = await Promise.all([shop.phone({ user: 'dianzhang' }), shop.phone({ user: 'laoban' })])
  const map = 'pages/schedule/reservation/table'
  await Promise.all([one, two].map((phone) => phone.open(map)))
  const clear = (phone: Phone) =>
    front(phone)
      .locator('.cell')
      .filter({ has: phone.getByText('A03', { exact: true }) })
      .getByRole('button', { name: '清台' })
  await clear(two).click()
  await tap(two, '确定')
  await told(two, '清台成功')
  // What this phone still offers is refused, and it sees why.
  await clear(one).click()
  await tap(one, '确定')
  await clear(one).waitFor({ state: 'hidden' })

  // As in browsers that let new rows push away what is being read
  await one.addInitScript(() => (CSS.supports = () => false))
  await one.reload()
  await one.addStyleTag({ content: '* { overflow-anchor: none }' })
  await one.open('pages/member/memberList/memberList')
  const rows = front(one).locator('.list-row')
  for (let count = 40; count <= 120; count += 20) {
    await rows.last().scrollIntoViewIfNeeded()
    await expect.poll(() => rows.count()).toBeGreaterThanOrEqual(count)
  }
  const read = rows.nth(70)
  await read.scrollIntoViewIfNeeded()
  const text = await read.innerText()
  const { y } = (await read.boundingBox())!
  await sleep(one)
  await two.open('pages/member/memberList/memberCreate')
  const form = on(two, 'memberCreate')
  await form.fill('会员姓名', '新来的')
  await form.fill('手机号码', '13800138001')
  await form.tap('保存')
  await told(two, /成功/)
  await wake(one)
  await expect.poll(() => rows.first().innerText()).toContain('新来的')
  expect(await rows.nth(71).innerText()).toBe(text)
  expect(Math.abs((await rows.nth(71).boundingBox())!.y - y)).toBeLessThan(10)
  await rows.last().scrollIntoViewIfNeeded()
  await expect.poll(() => rows.count()).toBe(121)

  // Back from another page, while that still slides away and two answers come at once. Soon after midnight the day's orders
  // are few: more guests sit down.
  const waiter = personOf(shop.shop, 'fuwuyuan', 1)
  const [last, ...free] = shop.shop.sql.all<{ id: number }>`
    select id from tables where store_id = 1 and name between 'A04' and 'A16'`
  for (const { id } of free) openTable(waiter, { id, number: 2 })
  await one.emulateMedia({ reducedMotion: 'no-preference' })
  await one.open('pages/bossIndex/order')
  const order = rows.nth(7)
  await order.evaluate((row) => row.scrollIntoView({ block: 'center' }))
  await one.settle()
  const number = await order.innerText()
  const place = (await order.boundingBox())!.y
  await one.open('pages/about/about')
  openTable(waiter, { id: last!.id, number: 2 })
  await one.goBack()
  await expect.poll(() => rows.nth(8).innerText()).toBe(number)
  await one.settle()
  expect(Math.abs((await rows.nth(8).boundingBox())!.y - place)).toBeLessThan(10)
  await one.goBack()

  // The store has a new name, and the workbench knows.
  shop.shop.sql.run`update stores set store_name = '江南春·新店' where id = 1`
  await one.goBack()
  await one.goBack()
  await one.getByText('江南春·新店').waitFor()
  expect([...one.errors, ...two.errors].filter((error) => !error.includes('ERR_INTERNET_DISCONNECTED'))).toEqual([])
})

test('what is chosen or searched for from further down begins at its top', async () => {
  const phone = await shop.phone({ user: 'laoban', width: 360, height: 640 })
  const field = () => front(phone).locator('input[type=search]:visible')
  const tab = (name: string) => () => front(phone).getByRole('tab', { name })
  for (const [route, rows, chooser, text] of [
    ['bossIndex/order', '.list-row', field, '1'],
    ['member/memberList/memberList', '.list-row', field, '1'],
    ['Kitchen/dishes/dishes', '.card:visible', field, '鱼'],
    ['index/notify', '.list-row', () => front(phone).getByRole('button', { name: '退菜' })],
    ['warehouse/warehouseList/warehouseList', '.list-row', tab('全部')],
    ['turnover/turnover', '.card', tab('报表')],
  ] as const) {
    await phone.open(`pages/${route}`)
    const list = front(phone).locator(rows)
    for (let page = 0; page < 3; page++) {
      await list.last().scrollIntoViewIfNeeded()
      await phone.settle()
    }
    // Whatever lies over it would take the tap.
    const isInSight = (what: typeof list) =>
      what.evaluate((element) => {
        const { left, top } = element.getBoundingClientRect()
        return element.contains(document.elementFromPoint(left + 20, top + 2))
      })
    const seen = () => Promise.all([list.first(), chooser()].map(isInSight))
    expect(await seen(), route).toEqual([false, true])
    if (text) {
      await chooser().fill(text)
      await phone.keyboard.press('Enter')
    } else await chooser().click()
    await phone.settle()
    await expect.poll(seen, { message: route }).toEqual([true, true])
    await phone.goBack()
  }
  expect(phone.errors).toEqual([])
})

const pages = [
  'pages/member/memberList/memberList',
  'pages/member/memberList/memberView',
  'pages/Kitchen/dishes/dishes',
  'pages/bossIndex/order_details',
  'pages/warehouse/warehouseList/warehouseList',
  'pages/schedule/coupon/index',
  'pages/score/scoreList',
  'pages/score/scoreDetail',
  'pages/employeeActivity/employeeActivity',
  'pages/bonus/bonusIndex',
  'pages/guazhang/guazhang',
  'pages/policy/policy',
  'pages/turnover/turnover',
]

test('whatever was opened and chosen before, a phone that wakes shows what a fresh one does', async () => {
  const { queries } = samples(shop.shop)
  const { sql } = shop.shop
  const [phone, fresh] = await Promise.all([shop.phone({ user: 'laoban' }), shop.phone({ user: 'laoban' })])
  let random = 11
  const below = (limit: number) => (random = (random * 48271) % 2147483647) % limit

  const choices = (phone: Phone) => front(phone).locator('[role=tab]:visible, .choice-chips > button:visible')
  const choose = async (phone: Phone, place: number) => {
    await choices(phone).nth(place).click()
    await phone.settle()
  }
  const seen = (phone: Phone) => front(phone).innerText()
  /** The pages that are open, each with what was chosen there */
  const open: { route: string; chosen: number[] }[] = []

  for (let step = 0; step < 40; step++) {
    const page = open.at(-1)
    const does = page ? (['opens', 'chooses', 'chooses', 'sleeps', 'returns'] as const)[below(5)] : 'opens'
    if (does === 'opens') {
      const route = pages[below(pages.length)]!
      open.push({ route: `${route}?${queries[route] ?? ''}`, chosen: [] })
      await phone.open(open.at(-1)!.route)
      continue
    }
    if (does === 'chooses') {
      const count = await choices(phone).count()
      if (!count) continue
      page!.chosen.push(below(count))
      await choose(phone, page!.chosen.at(-1)!)
      continue
    }
    if (does === 'sleeps') await sleep(phone)
    sql.run`update members set nickname = ${`会员${step}号`} || id where id % 3 = ${step % 3}`
    sql.run`update accounts set name = ${`同事${step}号`} || id where id % 3 = ${step % 3}`
    sql.run`update dishes set name = ${`新菜${step}号`} || id, is_show = 1 - is_show where id % 5 = ${step % 5}`
    sql.run`update coupons set coupon_name = ${`券${step}号`} || id`
    if (does === 'sleeps') await wake(phone)
    else {
      open.pop()
      await phone.goBack()
      await phone.settle()
      if (!open.length) continue
    }
    const { route, chosen } = open.at(-1)!
    await fresh.open(route)
    for (const place of chosen) await choose(fresh, place)
    await expect
      .poll(() => seen(phone), { message: `${step}: ${does}, ${route} ${chosen.join()}` })
      .toBe(await seen(fresh))
    await fresh.goBack()
  }
})
