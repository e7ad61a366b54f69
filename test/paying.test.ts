import type { Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { approve } from '../server/shop/authorizations/deciding.ts'
import { draftLines } from '../server/shop/orders/drafts.ts'
import { placeLines } from '../server/shop/orders/lines.ts'
import { findOrder } from '../server/shop/orders/orders.ts'
import { setMember } from '../server/shop/payments/order-member.ts'
import { customer } from '../server/testing/checkout.ts'
import { front, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

const cashier = () => personOf(shop.shop, 'shouyin', 1)

function order(order_sn: string, name: string, num = 1) {
  const { id } = shop.shop.sql.get<{ id: number }>`select id from dishes where name = ${name} and store_id = 1`!
  const place = findOrder(cashier(), order_sn).payment_scheme ? draftLines : placeLines
  place(cashier(), findOrder(cashier(), order_sn), [{ id, num }])
}

/** Guests have sat down and ordered for ¥88 each. */
function dine(table: string, guests = 1) {
  const { id } = shop.shop.sql.get<{ id: number }>`select id from tables where name = ${table} and store_id = 1`!
  const { order_sn } = openTable(cashier(), { id, number: 2 })
  order(order_sn, '水煮鱼', guests)
  return order_sn
}

async function scan(phone: Phone, code: string) {
  await front(phone)
    .getByText(/扫一扫|扫码收款/)
    .click()
  await phone.getByLabel('编码').fill(code)
  await tap(phone, '确定')
}

const checkout = (order_sn: string) => `pages/schedule/checkout/index?order_sn=${order_sn}`
const sees = (phone: Phone, text: string | RegExp) =>
  front(phone).getByText(text).filter({ visible: true }).first().waitFor()

/** The shop does what it is asked, and the phone never hears of it. */
const loseAnswer = (route: Route) => route.fetch().then(() => route.abort())

test('why a payment did not come in stays until somebody has read it, and a colleague’s isn’t taken for one’s own', async () => {
  const order_sn = dine('A05')
  setMember(cashier(), findOrder(cashier(), order_sn), 1)
  const [till, other, waiter] = [
    await shop.phone({ user: 'shouyin' }),
    await shop.phone({ user: 'jingli' }),
    await shop.phone({ user: 'fuwuyuan' }),
  ]
  for (const phone of [till, other]) await phone.open(checkout(order_sn))
  await waiter.open(`pages/schedule/createOrder/member_payment?_=${order_sn}`)

  await scan(till, customer.goesAway)
  await told(till, '等待用户确认付款中')
  const { now } = shop.shop
  shop.shop.now = () => now() + 10
  await told(till, '客人未完成付款，请重新收款')
  await tap(till, '确定')

  await scan(till, customer.ignores)
  await till.getByText('等待用户确认付款中').waitFor()
  await scan(other, customer.pays)
  await told(till, '同事已发起新的收款')
  await tap(till, '确定')
  await sees(till, '已收齐')

  await tap(waiter, '余额支付')
  await sees(waiter, '支付失败：该订单已付清')
  await sees(waiter, '￥0.00')
})

test('a sum that may be paid by now is not asked for again, nor is called failed what came in', async () => {
  const order_sn = dine('A06')
  const phone = await shop.phone({ user: 'shouyin' })
  await phone.open(`pages/schedule/createOrder/indexView?_=${order_sn}`)
  await tap(phone, '收款')
  await sees(phone, '扫一扫')
  await phone.settle()
  await phone.route('**/api/**', (route) =>
    route.request().url().includes('v2/pay/pay') ? route.fallback() : route.abort(),
  )
  await scan(phone, customer.pays)
  await sees(phone, '收款成功，最新金额加载失败')
  expect(await front(phone).getByText('付款金额').isVisible()).toBe(false)
  await phone.goBack()
  await sees(phone, '未知')
  // Whatever is on its way is lost as well.
  await phone.getByRole('button', { name: '重试', exact: true }).last().waitFor()
  await phone.unrouteAll({ behavior: 'wait' })
  await tap(phone, '重试')
  await sees(phone, '已收齐')

  await phone.open(checkout(dine('A08')))
  await phone.route('**/api/**', loseAnswer)
  await scan(phone, customer.pays)
  await tap(phone, '取消')
  await sees(phone, '结果未知，请先核对是否已付款')
  // Whatever is on its way is lost as well.
  await phone.getByRole('button', { name: '重试', exact: true }).last().waitFor()
  await phone.unrouteAll({ behavior: 'wait' })
  await tap(phone, '重试')
  await sees(phone, '已收齐')
  expect(await front(phone).getByText('结果未知').isVisible()).toBe(false)

  await phone.open('pages/member/recharge/index?uid=3')
  await phone.getByRole('radio', { name: '充1000送150' }).click()
  await phone.route('**/order/checkout/', loseAnswer)
  await scan(phone, customer.pays)
  await phone.waitForURL('**/memberView?*')
})

test('a code is for what is due, and says so once another has taken its place', async () => {
  const order_sn = dine('A07')
  const phone = await shop.phone({ user: 'shouyin' })
  order(order_sn, '可乐')
  await phone.open(`pages/member/codePayment/index?_=${order_sn}&qrcode=88`)
  await sees(phone, '应付已变为¥94.00，请按新金额收款')
  await tap(phone, '重试')
  await phone.getByAltText('付款码').waitFor()
  await sees(phone, '¥ 94')

  const other = await shop.phone({ user: 'jingli' })
  await other.open(checkout(order_sn))
  await scan(other, customer.waits)
  await sees(phone, '同事已发起新的收款')
})

test('no bill is closed over a coupon that waits for a manager, unless somebody means it', async () => {
  const { sql } = shop.shop
  const paid = (order_sn: string) =>
    sql.get<{ settled: number; paid: number }>`
      select settle_time is not null as settled, sum(amount) / 100 as paid
      from orders join payments on order_id = orders.id where order_sn = ${order_sn} and status = 1`
  const answer = async (phone: Phone, coupon: string, name: string) => {
    await phone.getByText(`${coupon}还在等待授权，结账后不再抵扣`).filter({ visible: true }).waitFor()
    await tap(phone, name)
  }
  const choose = async (phone: Phone, ...coupons: string[]) => {
    await phone.getByRole('tab', { name: '会员付款' }).click()
    await tap(phone, '使用优惠券')
    for (const name of coupons) await phone.getByRole('checkbox', { name }).click()
    await tap(phone, '确认使用')
  }

  const order_sn = dine('A09', 12)
  setMember(cashier(), findOrder(cashier(), order_sn), 1)
  const till = await shop.phone({ user: 'shouyin' })
  await till.open(checkout(order_sn))
  await choose(till, '宴会满1000减150', '家宴满500减80')
  await told(till, '已选择1张优惠券，家宴满500减80未能使用')
  await till.getByRole('tab', { name: '扫码付款' }).click()
  await scan(till, customer.pays)
  await sees(till, '已收齐')
  await tap(till, '确认结账')
  await answer(till, '宴会满1000减150', '取消')
  expect(paid(order_sn)).toEqual({ settled: 0, paid: 1056 })
  // The manager agrees, and the page has not heard of it yet.
  const { id } = sql.get<{ id: number }>`select id from authorizations where status = 0 order by id desc`!
  shop.shop.transaction(() => approve(personOf(shop.shop, 'jingli', 1), id))
  await tap(till, '确认结账')
  await till.waitForURL('**/reservation/table')
  expect(paid(order_sn)).toEqual({ settled: 1, paid: 906 })

  // Where guests pay first, the payment closes it; a shown code does so everywhere.
  sql.run`update stores set payment_scheme = 1, consent_sum = 0`
  const next = dine('A10')
  setMember(cashier(), findOrder(cashier(), next), 1)
  await till.open(checkout(next))
  await choose(till, '生日减50')
  const waiter = await shop.phone({ user: 'fuwuyuan' })
  await waiter.open(`pages/schedule/createOrder/member_payment?_=${next}`)
  await tap(waiter, '收付款码')
  await answer(waiter, '生日减50', '确定')
  await waiter.getByAltText('付款码').waitFor()
  await till.getByRole('tab', { name: '扫码付款' }).click()
  await front(till).getByText('扫一扫').click()
  await answer(till, '生日减50', '确定')
  await till.getByLabel('编码').fill(customer.pays)
  await tap(till, '确定')
  await sees(till, '付款记录')
  expect(paid(next)).toEqual({ settled: 1, paid: 88 })
  // It may have been paid without the dish that the code was for.
  await told(waiter, '该订单已付清，请核对菜品')
})
