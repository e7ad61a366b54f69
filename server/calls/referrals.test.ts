/*
 * Checks who is credited with a new member, and in which store. The first test adds two members,
 * one without and one with a sharer, lets the second eat, and reads the lists by staff and by
 * shareholder. The second test lets someone join in one store and reads the same figures from two
 * stores. Both take the figures beforehand, so that only differences count.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { periodKind } from '#contract/codes.ts'
import { newMembersBy } from '../shop/figures/members.ts'
import { periodOf } from '../shop/figures/periods.ts'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

test('a new member counts once: for the shareholder who brought them, else for the colleague', async () => {
  const table = await checkoutTable()
  const { cashier, phone, shop } = table
  const owner = phone('laoban')
  const asked = (type: 0 | 1, period: 0 | 1 | 2 = 0) => owner.call('manager/referrals/index/', { type, period })
  const before = await asked(0)

  const add = async (nickname: string, phone: string, sharer: number | null) => {
    await cashier.call('member/handle/', { nickname, phone, sex: 1, birthday: '', pwd: '135790' })
    const { id } = await cashier.call('member/find/', { phone })
    // The call above is given no sharer, so it is written straight into the row; null leaves the
    // member to the cashier who entered them.
    shop.sql.run`update members set sharer_id = ${sharer} where id = ${id}`
    return id
  }
  await add('陆小凤', '13800138000', null)
  const id = await add('花满楼', '13800138001', 2)
  await cashier.call('pay/newrecharge/', { user_id: id, activity_id: 0, sum: 100 })
  await table.order({ 宫保鸡丁: 1 })
  await table.verify(id)
  await table.pay(customer.pays)
  await table.checkout()

  const [byStaff, byHolders] = [await asked(0), await asked(1)]
  // Two members raise the total by 2, one in each group, so 花满楼 is not credited to the cashier as
  // well.
  expect(byStaff.num).toEqual({
    total: before.num.total + 2,
    employee: before.num.employee + 1,
    holder: before.num.holder + 1,
  })
  expect(byStaff.data[0]).toMatchObject({ employee_id: cashier.id, user_name: '陆小凤', department_name: '收银员' })
  // The flow is the one dish at 42; the recharge of 100 is not in it.
  expect(byHolders).toMatchObject({ flow: 42, data: [{ employee_id: 2, user_name: '花满楼' }] })

  const today = dayjs.unix(shop.now()).format('YYYY-MM-DD')
  expect(byHolders.time).toEqual({ start: today, end: today })
  const holder = { employee_id: 2, type: 1, ...byHolders.time } as const
  expect(await owner.call('manager/referrals/view/', holder)).toMatchObject({
    num: 1,
    count: 1,
    sum: 42,
    data: [{ user_name: '花满楼', order_flow: 42 }],
  })
  // A start without an end is refused.
  expect(await owner.ask('manager/referrals/index/', { type: 0, start: today })).toMatchObject({ code: 1 })
  // Who works elsewhere and brought nobody is no referrer.
  const elsewhere = shop.sql.run`
    insert into accounts (name, phone, password, create_time) values ('外人', '13900000077', '', 0)`.lastInsertRowid
  const stranger = { employee_id: elsewhere, type: 0, ...byHolders.time } as const
  expect(await owner.ask('manager/referrals/view/', stranger)).toMatchObject({ code: 1 })
  expect(await phone('fuwuyuan').ask('manager/referrals/index/', { type: 0, period: 0 })).toMatchObject({ code: 1 })
})

test('who joins is new in that store alone, and a member of the whole chain', async () => {
  const { shop, phone } = testShop()
  const [here, there] = [phone('laoban'), phone('laoban', 2)]
  const counts = () =>
    Promise.all(
      [here, there].map(async ({ call }) => {
        const { new_member, all_member, bar } = await call('finance/statistics/member/', { type: 1, get: 1 })
        const { total } = (await call('manager/referrals/index/', { type: 0, period: 1 })).num
        const { new: joined } = await call('manager/statistics/users/', {})
        return [joined, new_member, total, all_member, Math.max(...Object.values(bar))]
      }),
    )
  const before = await counts()
  await there.call('member/handle/', { nickname: '陆小凤', phone: '13800138000', birthday: '' })
  const after = await counts()
  // Rows are stores, columns the five figures in the order they are returned above. The store
  // nobody joined still gains 1 in all_member and in the highest bar, which follow the chain.
  expect(after.map((figures, store) => figures.map((figure, i) => figure - before[store]![i]!))).toEqual([
    [0, 0, 0, 1, 1],
    [1, 1, 1, 1, 1],
  ])

  const today = periodOf(shop, { type: periodKind.day })
  // Only store_id is swapped, so the same account is looked up in both stores.
  const board = (store_id: number) => newMembersBy({ ...shop, staff: { id: here.id, store_id } }, today).get(here.id)
  // Whoever brought nobody has no entry, hence undefined and not 0.
  expect([board(1), board(2)]).toEqual([undefined, 1])
})
