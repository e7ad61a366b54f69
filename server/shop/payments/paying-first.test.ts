/*
 * Plays whole meals against a bill and checks what was kept, what went back and to whom, when
 * prices or dishes change around a payment. Each table entry holds a title, the house rules and a
 * walk, and the runner at the end gives each walk a new billTable. The walks order, pay and
 * complain through the table's helpers, then read the result from view, payable and balance. Two
 * separate tests cover deposits and a refused recharge. Within a walk the order of steps is the
 * point, since the change has to fall before, between or after payments.
 */
import { expect, test } from 'vitest'
import { orderType } from '#contract/codes.ts'
import { billTable, type Rules } from '../../testing/bill.ts'
import { customer } from '../../testing/checkout.ts'
import { till } from '../../testing/till.ts'
import { orderById } from '../orders/orders.ts'
import { addPayment } from './ledger.ts'

type Table = Awaited<ReturnType<typeof billTable>>
/**
 * The titles compare a house with this very object, so an equal copy would be labelled as paying
 * after the meal.
 */
const first = { paysFirst: true }

/** A member's offer that takes 60 off this meal. */
const buyOffer = (table: Table, user_id = 1, sum = 800, more = {}) =>
  till(table, user_id).pay(sum, '充800当餐立减60', { consume_sn: table.order_sn, ...more })

/** Guests who had reserved and paid a deposit sit at this table. */
async function withDeposit(house: Rules, deposit: number) {
  const table = await billTable(house)
  const { shop, order_id, cashier } = table
  // The payment is entered in the name of the cashier, so the shop is given a staff member here.
  const acting = { ...shop, staff: { id: cashier.id, store_id: 1 } }
  // Only this copy of the row looks like a reservation that has not started; the stored order is
  // left as it is. The amount is in cents, so a deposit of 84 is entered as 8400.
  const order = { ...orderById(shop, order_id), type: orderType.reservation, start_time: null }
  addPayment(acting, order, { type: 2, amount: deposit * 100 })
  return table
}

test.for<[what: string, house: Rules, walk: (at: Table) => Promise<void>]>([
  ...[first, {}].map((house): [string, Rules, (at: Table) => Promise<void>] => [
    `whoever paid for a dish has their money back, where guests pay ${house === first ? 'first' : 'after the meal'}`,
    house,
    async (table) => {
      const { order, pay, balance, complain, agree, view } = table
      await order({ 清蒸鲈鱼: 1 })
      await pay(customer.pays)
      await order({ 宫保鸡丁: 3 })
      // Somebody else buys an offer, and their card pays the rest.
      const before = await balance(3)
      // One sum pays for both: 800 to charge, and 126 for three dishes less the 60 that the offer
      // takes off, 866 together.
      await buyOffer(table, 3, 800 + 126 - 60, { checkout: true })
      await complain('清蒸鲈鱼')
      await agree()
      // The fish was paid for with a scanned code, so its money doesn't reach member 3: their
      // balance is up by the 800 alone, and the 66 they paid stays on the bill.
      expect([(await view()).pay_amount, (await balance(3)) - before]).toEqual([66, 800])
      await complain('宫保鸡丁')
      await agree()
      // Now the 66 goes back to the balance that paid it, which makes 800 + 66 = 866.
      expect([(await view()).pay_amount, (await balance(3)) - before]).toEqual([0, 866])
    },
  ]),
  ...['an offer is bought', 'a manager agrees to a coupon', 'a member shows their card'].flatMap((change) =>
    [first, {}].map((house): [string, Rules, (at: Table) => Promise<void>] => [
      `${change} while a code is shown: its guest gets back what that takes off, paying ${house === first ? 'first' : 'in the end'}`,
      house,
      async (table) => {
        const { shop, order, verify, use, agree, showCode, payCode, view } = table
        shop.sql.run`update stores set vip_mode = 1, consent_sum = 4000`
        await order({ 宫保鸡丁: 3 })
        // The coupon is requested before the code is shown and agreed to afterwards, so that the
        // discount arrives while the guest is looking at the old sum.
        if (change.includes('coupon')) {
          await verify()
          await use('生日减50')
        }
        await showCode()
        if (change.includes('offer')) await buyOffer(table)
        else if (change.includes('coupon')) await agree()
        else await verify()
        await payCode()
        // What should be kept: 126 - 60 = 66 with the offer, 3 × 37.8 = 113.4 at member prices,
        // and 63.4 once the coupon takes 50 off those. Rounding to cents removes floating-point
        // remainders.
        const paid = change.includes('offer') ? 126 - 60 : change.includes('coupon') ? 3 * 37.8 - 50 : 3 * 37.8
        expect(await view()).toMatchObject({ pay_status: 1, pay_amount: Math.round(paid * 100) / 100 })
      },
    ]),
  ),
  [
    'a code that is paid for a dish which has left its cart gives that back, whatever others would like',
    first,
    async ({ cashier, order_sn, cart, order, showCode, payCode, payable, view }) => {
      const send = (wanted: Record<string, number>) =>
        cashier.call('order/draft/', { order_sn, cart: 'one', dishes: cart(wanted) })
      await send({ 可乐: 1 })
      const sums = (await cashier.call('table/', {})).filter((table) => table.order_sn === order_sn)
      expect(sums).toMatchObject([{ amount: 6 }])
      await showCode()
      // An empty draft for the same cart takes the dish away while its code for 6 is still on
      // show.
      await send({})
      expect(await view()).toMatchObject({ amount: 0, dishes: [] })
      await order({ 蒜香拍黄瓜: 1 })
      await payCode()
      // The 6 isn't set off against the new dish: nothing stays paid, and the full 18 is still to
      // be collected.
      expect([(await view()).pay_amount, await payable()]).toEqual([0, 18])
    },
  ],
  [
    'whoever collects for one of two guests hears that the other one’s dishes are on the bill, as it is paid',
    first,
    async ({ cashier, order_sn, cart, verify, use }) => {
      const send = (name: string, wanted: Record<string, number>) =>
        cashier.call('order/draft/', { order_sn, cart: name, dishes: cart(wanted) })
      await send('hers', { 可乐: 2 })
      await send('his', { 宫保鸡丁: 1 })
      const others = async (cart?: string) => (await cashier.call('order/payable/', { order_sn, cart })).others
      expect([await others(), await others('his')]).toEqual([
        { qrcode: 0, balance: 0 },
        { qrcode: 12, balance: 12 },
      ])
      await verify()
      await use('生日减50')
      // The bill is 12 + 42 = 54, of which the coupon leaves 4. At member prices it is 11 + 37.8 =
      // 48.8, less than the coupon's 50, so the balance owes nothing.
      expect(await others('hers')).toEqual({ qrcode: 4, balance: 0 })
    },
  ],
  [
    'guests who have paid a part of what waits may go without it, and have that back',
    first,
    async (table) => {
      const { cashier, order_sn, order, verify, payByBalance, balance } = table
      await till(table).pay(100)
      await order({ 宫保鸡丁: 3 })
      await verify(3)
      await payByBalance(100)
      const { id, unserved } = (await cashier.call('table/', {})).find((row) => row.order_sn === order_sn)!
      // The balance covered only a part, so the dishes still wait as one unserved line. Clearing
      // the table with that count puts the 100 back on the member's balance.
      await cashier.call('table/clear/', { id, order_sn, unserved })
      expect([unserved, await balance(3)]).toEqual([1, 100])
    },
  ],
  [
    'the money for a dish pays for nobody else’s',
    first,
    async ({ order, pay, complain, agree, payable, view }) => {
      await order({ 宫保鸡丁: 1 })
      await pay(customer.pays)
      await order({ 蒜香拍黄瓜: 1 })
      await complain('宫保鸡丁')
      // All 42 go back although 18 are open on the same bill.
      expect(await agree()).toBe(42)
      expect([(await view()).pay_amount, await payable()]).toEqual([0, 18])
    },
  ],
  [
    'a dish that nobody has paid for is given away by a manager, and made',
    first,
    async ({ shop, phone, order, complain, agree, lineOf, payable }) => {
      await order({ 麻婆豆腐: 1, 蒜香拍黄瓜: 1, 宫保鸡丁: 1 })
      expect(await complain('麻婆豆腐', 'gift')).toBe('该菜品还未付款，已提交赠菜申请，请等待授权')
      expect(await agree()).toBe(26)
      // Who may agree to it asks nobody.
      expect(await phone('jingli').call('order/gift/', { id: (await lineOf('宫保鸡丁')).id })).toBe('赠菜成功')
      // Of 26 + 18 + 42 only the 18 is left to pay, and the gift is no longer a draft.
      expect([(await lineOf('麻婆豆腐')).draft, await payable()]).toEqual([0, 18])
      expect(shop.sql.all`select title from print_jobs where content like '%麻婆豆腐%'`).toEqual([{ title: '热菜' }])
      // Whoever is asked has nothing to decide once it has left.
      await complain('蒜香拍黄瓜', 'gift')
      await complain('蒜香拍黄瓜')
      await expect(agree()).rejects.toThrow('该申请已处理')
    },
  ],
  [
    'what somebody has paid for is worth what was paid, whatever coupon is chosen since',
    {},
    async ({ order, pay, verify, use, complain, agree, view }) => {
      await order({ 蒜香拍黄瓜: 1 })
      await pay(customer.pays)
      await verify()
      await use('生日减50')
      await complain('蒜香拍黄瓜')
      // The coupon's 50 would cover this dish entirely, yet the refund is the 18 that was paid
      // before it was chosen.
      expect(await agree()).toBe(18)
      expect((await view()).pay_amount).toBe(0)
    },
  ],
])('%s', async ([, house, walk]) => walk(await billTable(house)))

// The deposits are one far above the bill and one that equals it exactly, 2 × 42 = 84. Either way
// nothing is payable, but the bill stays unsettled until the checkout, so the coupon still lowers
// it to 84 - 50 = 34. The later refund is that 34, not the deposit.
test.for([500, 84])('a deposit of %d sends dishes to the kitchen, and fixes no prices', async (deposit) => {
  const { order, lineOf, verify, use, complain, agree, payable, checkout, view } = await withDeposit(first, deposit)
  await order({ 宫保鸡丁: 2 })
  expect([(await lineOf('宫保鸡丁')).draft, (await view()).pay_status, await payable()]).toEqual([0, 0, 0])
  await verify()
  await use('生日减50')
  await checkout()
  expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 34 })
  await complain('宫保鸡丁')
  expect(await agree()).toBe(34)
})

test('a recharge that is refused ends none that a guest is about to pay', async () => {
  const { cashier, phone } = await billTable()
  const colleague = phone('jingli')
  const order_sn = await cashier.call('pay/newrecharge/', { user_id: 3, sum: 100 })
  const paying = { order_sn, type: 2, code: customer.waits, sum: 100 }
  const { err: pay_no } = (await cashier.call('/v2/pay/pay/', paying)) as { err: string }
  await expect(colleague.call('pay/newrecharge/', { user_id: 3, sum: 0 })).rejects.toThrow('请输入正确的充值金额')
  // A result of false means still waiting. Had the refused recharge voided this payment, the query
  // would answer with a reason instead.
  expect(await cashier.call('/v2/pay/query/', { order_sn, pay_no })).toEqual({ result: false })
})
