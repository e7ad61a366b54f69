import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { pay, personOf } from '../server/db/seed/persona.ts'
import { authorizationPage, reject } from '../server/shop/authorizations/deciding.ts'
import { openTable, startReservation } from '../server/shop/dining/seating.ts'
import { reserve } from '../server/shop/dining/reservations.ts'
import { balanceOf, enter } from '../server/shop/members/balance.ts'
import { placeLines } from '../server/shop/orders/lines.ts'
import { orderById } from '../server/shop/orders/orders.ts'
import { agreeToCoupons, chooseCoupons, orderCoupons } from '../server/shop/payments/order-coupons.ts'
import { addPayment } from '../server/shop/payments/ledger.ts'
import { setMember } from '../server/shop/payments/order-member.ts'
import type { StaffedShop } from '../server/shop/shop.ts'
import { startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

const look = async (phone: Phone, name: string) =>
  void (process.env.LOOK && (await phone.screenshot({ path: `${process.env.LOOK}/${name}.png` })))

const tableNamed = (name: string) =>
  shop.shop.sql.get<{ id: number }>`select id from tables where name = ${name} and store_id = 1`!.id

function serve(colleague: StaffedShop, order_id: number, dishes: Record<string, number>) {
  const lines = Object.entries(dishes).map(([name, num]) => ({
    id: colleague.sql.get<{ id: number }>`select id from dishes where name = ${name} and store_id = 1`!.id,
    num,
  }))
  if (lines.length) placeLines(colleague, orderById(colleague, order_id), lines)
}

/** Guests at a table, and the colleague who serves them from another phone. */
function seat(table: string, dishes: Record<string, number> = {}) {
  const colleague = personOf(shop.shop, 'huangli', 1)
  const order = openTable(colleague, { id: tableNamed(table), number: 2 })
  serve(colleague, order.id, dishes)
  return { colleague, order }
}

async function atTable(table: string, user = 'shouyin') {
  const phone = await shop.phone({ user })
  await phone.open('pages/schedule/reservation/table')
  await phone.getByText(table, { exact: true }).click()
  await phone.waitForURL(/ordering|indexView/)
  return phone
}

test('what was ordered is not ordered again by going forward, and marks that were kept are not turned over', async () => {
  const { order } = seat('A05')
  const phone = await atTable('A05', 'fuwuyuan')
  await phone.getByLabel('增加').first().click()
  await tap(phone, '提交菜单')
  const everything = phone.getByText('等叫', { exact: true }).last()
  await everything.click()
  await tap(phone, '+ 继续加菜')
  await phone.getByLabel('增加').nth(1).click()
  await tap(phone, '提交菜单')
  await everything.click()
  await expect.poll(() => phone.getByRole('checkbox', { name: '等叫：' }).count()).toBe(2)
  await look(phone, 'waits')
  await tap(phone, '下单')
  await phone.waitForURL('**/reservation/table')
  const lines = () => shop.shop.sql.all<{ status: number }>`select status from order_lines where order_id = ${order.id}`
  expect(lines().map(({ status }) => status)).toEqual([6, 6])

  await phone.settle()
  await phone.goForward()
  await phone.goForward()
  await told(phone, '请求超时，请重试')
  expect(await phone.getByRole('button', { name: '下单', exact: true, disabled: false }).count()).toBe(0)

  // Whoever types an amount to collect comes back to where they were.
  await phone.open('pages/schedule/paymentCode/index')
  await tap(phone, '设置金额')
  await phone.waitForURL('**/paymentPrice')
  await tap(phone, '返回')
  await phone.waitForURL('**/paymentCode/index')
})

test('a small balance pays what it has, and a colleague’s dish is collected too', async () => {
  const { colleague, order } = seat('A06', { 宫保鸡丁: 2 })
  const member_id = 1
  const { principal, gift } = balanceOf(colleague, member_id)
  // They have spent all but 50 elsewhere.
  shop.shop.sql.run`
    insert into balance_entries (member_id, store_id, order_id, type, principal, gift, employee_id, create_time)
    select ${member_id}, 1, id, 2, ${50_00 - principal}, ${-gift}, employee_id, create_time from orders order by id limit 1`
  setMember(colleague, order, member_id)
  const phone = await atTable('A06')
  await tap(phone, '收款')
  await phone.getByText('会员付款').click()
  await phone.getByText('余额不足，其余 ¥34.00 请扫码付款').waitFor()
  await look(phone, 'partly')
  await tap(phone, '确认付款 ¥50.00，还需 ¥34.00')
  await phone.getByText('付款后还需收取：¥34.00').waitFor()
  await look(phone, 'partly-asked')
  await tap(phone, '确认付款')
  await told(phone, '收款成功')
  await phone.getByText('扫码付款', { exact: true }).click()
  await phone.getByText('¥34.00').first().waitFor()
  addPayment(colleague, order, { type: 2, amount: 34_00 })
  await phone.goBack()
  await tap(phone, '收款')
  await phone.getByRole('button', { name: '确认结账' }).waitFor()

  serve(colleague, order.id, { 可乐: 1 })
  await tap(phone, '确认结账')
  await told(phone, /还有¥6.00未收/)
  await expect.poll(() => phone.getByRole('button', { name: '确认结账' }).count()).toBe(0)
  await phone.getByRole('button', { name: '扫一扫', disabled: false }).waitFor()
  await look(phone, 'refused')
  expect(phone.errors).toEqual([])
})

test('a table that is settled, reserved or paid ahead says so before anybody is refused', async () => {
  const { colleague, order } = seat('A07', { 宫保鸡丁: 1 })
  const soon = dayjs().add(30, 'minutes')
  const guests = { name: '钱女士', phone: '10000000101', people: 2, book_type: 0, desc: '' } as const
  const at = (table: string, time = soon) => ({
    ...guests,
    room_id: tableNamed(table),
    date: time.format('YYYY-MM-DD'),
    time: time.format('HH:mm'),
    guarantee_deposit: 300_00,
  })
  const reserved = reserve(colleague, at('A08'), false)

  const phone = await atTable('A07', 'fuwuyuan')
  await tap(phone, '更多')
  await tap(phone, '更换桌位')
  await phone.getByText('选择桌台', { exact: true }).click()
  const picker = phone.locator('[data-route$=TableView]')
  await picker.getByRole('button', { name: 'A08' }).click()
  await phone.getByText(`A08已预约${soon.format('HH:mm')}，是否仍要选择`).waitFor()
  await look(phone, 'picker')
  await tap(phone, '取消')
  await phone.goBack()
  await phone.goBack()

  pay(colleague, order.id)
  await phone.goBack()
  await phone.getByText('A07', { exact: true }).click()
  await tap(phone, '+ 继续加菜')
  await told(phone, '该订单已结账，请先清台再开台')
  await tap(phone, '更多')
  await tap(phone, '更换桌位')
  expect(phone.url()).toContain('createOrder/indexView')
  await phone.goBack()

  // The deposit that was agreed on can still be collected; a new reservation begins with the next hour.
  await phone.getByText('A08', { exact: true }).click()
  expect(await phone.getByLabel('押金').inputValue()).toBe('300')
  await look(phone, 'deposit')
  await tap(phone, '收取押金')
  await phone.waitForURL('**/codePayment/index?*qrcode=300')
  await phone.goBack()
  await phone.getByText('预约', { exact: true }).filter({ visible: true }).last().click()
  await phone.getByText('时间：').waitFor()
  await phone.getByText('V05', { exact: true }).click()
  await phone.getByText(dayjs().add(1, 'hour').format('HH:00'), { exact: true }).waitFor()
  await look(phone, 'reserve')

  // It was more than they ate: the checkout names what goes back.
  addPayment(colleague, reserved, { type: 2, amount: 300_00 })
  startReservation(colleague, reserved)
  serve(colleague, reserved.id, { 宫保鸡丁: 1 })
  await phone.open(`pages/schedule/checkout/index?order_sn=${reserved.order_sn}`)
  await phone.getByText('¥258.00').waitFor()
  await look(phone, 'excess')
  expect(phone.errors).toEqual([])
})

test('whoever charges a member sees what each button charges, and what a coupon takes off', async () => {
  const { colleague, order } = seat('A09', { 宫保鸡丁: 6 })
  const { sql } = shop.shop
  const { member_id, id } = sql.get<{ member_id: number; id: number }>`
    select member_id, held_coupons.id from held_coupons join coupons on coupons.id = coupon_id
    where member_id > 1 and coupon_type = 0 and use_condition <= 20000 and end_time > ${colleague.now()}
      and not exists (select 1 from discounts where held_coupon_id = held_coupons.id)`!
  setMember(colleague, order, member_id)
  chooseCoupons(colleague, orderById(colleague, order.id), [id])
  const phone = await atTable('A09')
  await phone.open('pages/schedule/createOrder/member_payment')
  await phone.getByText('已用1张优惠券').waitFor()
  await phone.getByText(/^收付款码，券已减￥/).waitFor()
  await phone.getByText(/^余额支付，券已减￥/).waitFor()
  await look(phone, 'member')

  // Once it is paid, no way back leads to a bill of nothing or to dishes that could be ordered again.
  sql.run`
    insert into balance_entries (member_id, store_id, order_id, type, principal, gift, employee_id, create_time)
    select ${member_id}, 1, id, 1, ${500_00}, 0, employee_id, create_time from orders order by id limit 1`
  await tap(phone, '余额支付')
  await phone.waitForURL('**/paymentCode/success**')
  await phone.goBack()
  await phone.waitForURL('**/reservation/table')
  expect(phone.errors).toEqual([])
})

test('what a manager agrees to meanwhile is in the sum that is confirmed', async () => {
  const { colleague, order } = seat('A10', { 宫保鸡丁: 3 })
  const { sql } = shop.shop
  sql.run`update stores set consent_sum = 0`
  enter(colleague, { member_id: 1, order_id: order.id, type: 1, principal: 500_00, gift: 0 })
  setMember(colleague, order, 1)
  const { id } = sql.get<{ id: number }>`
    select held_coupons.id from held_coupons join coupons on coupons.id = coupon_id
    where member_id = 1 and coupon_name = '生日减50'`!
  chooseCoupons(colleague, orderById(colleague, order.id), [id])
  const phone = await atTable('A10')
  await phone.open('pages/schedule/createOrder/member_payment')
  await phone.getByText('等待授权').waitFor()

  await phone.open(`pages/schedule/checkout/index?order_sn=${order.order_sn}`)
  await phone.getByText('会员付款').click()
  await phone.getByText('等待授权').last().waitFor()
  agreeToCoupons(shop.shop, order.id)
  await phone.getByRole('button', { name: '确认付款 ¥' }).click()
  await phone.getByText('付款方式：会员余额').waitFor()
  await phone.getByText('-¥50.00').waitFor()
  expect(phone.errors).toEqual([])
})

test('no other member is charged than the one who was shown', async () => {
  const { colleague, order } = seat('A11', { 宫保鸡丁: 1 })
  setMember(colleague, order, 1)
  const phone = await atTable('A11')
  await tap(phone, '收款')
  await phone.getByText('会员付款').click()
  await phone.getByRole('button', { name: '确认付款 ¥' }).waitFor()
  await phone.settle()
  setMember(colleague, orderById(colleague, order.id), 2)
  await phone.getByRole('button', { name: '确认付款 ¥' }).click()
  await told(phone, '会员已更换，请核对后重试')
  expect(await phone.getByText('付款方式：会员余额').count()).toBe(0)
  expect(phone.errors).toEqual([])
})

test('whoever collects reads why a coupon went back: a manager said no, or a colleague took it off', async () => {
  const { colleague, order } = seat('A12', { 宫保鸡丁: 6 })
  shop.shop.sql.run`update stores set consent_sum = 0`
  setMember(colleague, order, 1)
  const bill = () => orderById(colleague, order.id)
  const { id } = orderCoupons(colleague, bill()).usable.find(({ coupon_type }) => coupon_type === 0)!
  const phone = await shop.phone({ user: 'shouyin' })
  const goesBack = async (how: () => void, words: string) => {
    chooseCoupons(colleague, bill(), [id])
    await phone.open(`pages/schedule/checkout/index?order_sn=${order.order_sn}`)
    const refresh = phone.getByRole('button', { name: '刷新' })
    await refresh.waitFor()
    how()
    await refresh.click()
    await phone.getByText(words).waitFor()
  }
  await goesBack(() => chooseCoupons(colleague, bill(), []), '已撤下')
  const manager = personOf(shop.shop, 'dianzhang', 1)
  const waiting = () => authorizationPage(manager, '', { page: 1, pagesize: 1, nopage: false }).data[0]!
  await goesBack(() => reject(manager, waiting().id, '该券只用于生日当天'), '未获授权：该券只用于生日当天')
  await look(phone, 'declined')
  expect(phone.errors).toEqual([])
})
