import { expect, test, vi } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { till, type Table } from '../../testing/till.ts'
import { catchUp } from './collecting.ts'
import { decide } from './provider.ts'
import { refundRecharge } from './recharge.ts'

type Walk = (table: Table, sold: ReturnType<typeof till>) => Promise<void>
const promises: [promise: string, walk: Walk][] = [
  [
    'money that was paid is credited, also when its gifts fail',
    async ({ shop }, { pay, member }) => {
      shop.sql.run`create trigger one before insert on held_coupons begin select raise(abort, 'broken'); end`
      shop.sql.run`create trigger two before insert on rewards begin select raise(abort, 'broken'); end`
      const log = vi.spyOn(console, 'error').mockReturnValue()
      await pay(1000, '充1000送150')
      expect(await member()).toMatchObject({ balance: 1150, coupon_list: [] })
      expect(log).toHaveBeenCalledTimes(2)
      log.mockRestore()
    },
  ],
  [
    'a meal that was paid is paid, also when its table can’t be closed',
    async ({ shop, cashier, order, order_sn, view }) => {
      await order({ 可乐: 1 })
      await cashier.call('order/qrpay/', { order_sn, sum: 6 })
      shop.sql.run`create trigger one before update of settle_time on orders begin select raise(abort, 'broken'); end`
      decide(shop, shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!.pay_no, true)
      const log = vi.spyOn(console, 'error').mockReturnValue()
      await catchUp(shop)
      expect(await view()).toMatchObject({ pay_amount: 6, pay_status: 0 })
      expect(log).toHaveBeenCalledTimes(1)
      log.mockRestore()
    },
  ],
  [
    'a meal that is closed meanwhile leaves a newcomer their gift; another recharge takes it',
    async ({ shop, order, order_sn, verify, pay, checkout }, { create, scan, member }) => {
      const [first, second] = [await create(200, '新会员首充礼'), await create(200, '新会员首充礼')]
      await order({ 可乐: 1 })
      await verify(3)
      await pay(customer.pays)
      await checkout()
      expect(shop.sql.get`select settle_time > 0 as closed from orders where order_sn = ${order_sn}`).toEqual({
        closed: 1,
      })
      expect(await scan(first.data, 200)).toMatchObject({ code: 0 })
      expect((await member()).balance).toBe(240)
      expect(await scan(second.data, 200)).toEqual({ code: 1, data: '活动已结束或不适用于该会员' })
    },
  ],
  [
    'what was prepared takes no payment after a quarter of an hour, neither a new one nor one by the code shown before',
    async ({ cashier, wait }, { create, scan, member }) => {
      const { data: order_sn } = await create(500, '充500送50')
      await cashier.call('pay/qrrecharge/', { order_sn })
      wait(15 * 60 - 10)
      await cashier.call('pay/qrrecharge/', { order_sn })
      wait(11)
      const late = { code: 1, data: '已过15分钟，请重新选择' }
      expect(await cashier.ask('pay/qrrecharge/', { order_sn })).toEqual(late)
      expect(await scan(order_sn, 500)).toEqual(late)
      expect((await member()).balance).toBe(0)
    },
  ],
  [
    'an offer that was changed after it was read out is not sold',
    async ({ phone, cashier }, { offer, create }) => {
      const owner = phone('laoban')
      const read = async () => {
        const offers = await cashier.call('activity/', { user_id: 3 })
        return offers.find(({ name }) => name === '充500送50')!.terms
      }
      const terms = await read()
      expect(await create(500, '充500送50', { terms })).toMatchObject({ code: 0 })
      const changed = { id: offer('充500送50'), name: '充500送50', type: 0, range: [0], pay_sum: 500, gift_sum: 5 }
      await owner.call('admin/activity/handle/', changed)
      expect(await create(500, '充500送50', { terms })).toEqual({ code: 1, data: '活动内容刚有变动，请重新选择' })
      expect(await create(500, '充500送50', { terms: await read() })).toMatchObject({ code: 0 })
    },
  ],
  [
    'a recharge that is taken back takes its discount along, from what is not paid yet',
    async (table, { pay, member }) => {
      const { shop, cashier, order, payable, verify, payByBalance, wait } = table
      shop.sql.run`update activities set discount = 9000 where name = '充500送50'`
      shop.sql.run`update activities set discount = 5000 where name = '充1000送150'`
      await pay(500, '充500送50')
      wait(1)
      const order_sn = await pay(1000, '充1000送150')
      await order({ 麻婆豆腐: 1 })
      await verify(3)
      expect([await payable(4), (await member()).discount]).toEqual([13, 50])
      const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!
      shop.transaction(() => refundRecharge({ ...shop, staff: { id: cashier.id, store_id: 1 } }, id))
      expect([await payable(4), (await member()).discount]).toEqual([23.4, 90])
      await payByBalance()
      expect(await payable(4)).toBe(0)
    },
  ],
  [
    'a coupon that has expired or is off the shelf is neither granted nor offered; prepared recharges keep it',
    async ({ shop, phone, cashier }, { create, scan, member }) => {
      const owner = phone('laoban')
      const names = async () => {
        const offers = await cashier.call('activity/', { user_id: 3 })
        return offers.find(({ name }) => name === '充3000送600')!.coupons.map(({ coupon_name }) => coupon_name)
      }
      const prepared = (await create(3000, '充3000送600')).data
      expect(await names()).toEqual(['家宴满500减80', '生日减50'])
      const idOf = (name: string) =>
        shop.sql.get<{ id: number }>`select id from coupons where coupon_name = ${name}`!.id
      const [family, birthday] = [idOf('家宴满500减80'), idOf('生日减50')]
      shop.sql.run`
        update coupons set validity_type = 1, use_start_time = 1, use_end_time = ${shop.now() - 86_400}, share = 1
        where id = ${family}`
      await owner.call('admin/coupons/status/', { id: birthday, status: 1 })
      expect(await names()).toEqual([])
      const expired = { code: 1, data: '该优惠券已过期' }
      expect(await owner.ask('coupons/send/', { id: family, user_id: 3 })).toEqual(expired)
      await scan(prepared, 3000)
      expect(shop.sql.all`select coupon_id from held_coupons where member_id = 3`).toHaveLength(2)

      const { data: later } = await create(3000, '充3000送600')
      await scan(later, 3000)
      expect(shop.sql.all`select coupon_id from held_coupons where member_id = 3`).toHaveLength(2)
      expect((await member()).balance).toBe(7200)
    },
  ],
]

test.for(promises)('%s', async ([, walk]) => {
  const table = await checkoutTable()
  await walk(table, till(table))
})
