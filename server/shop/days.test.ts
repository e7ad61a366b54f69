import dayjs from 'dayjs'
import { afterEach, expect, test } from 'vitest'
import { testShop } from '../testing.ts'

const home = process.env.TZ
afterEach(() => void (process.env.TZ = home))

/** A shop where clocks change at midnight: 30 October ends with an hour that comes twice, and 28 March begins at one. */
function shopOn(day: string) {
  const { shop, phone } = testShop()
  process.env.TZ = 'Asia/Beirut'
  shop.now = () => dayjs(`${day} 12:00`).unix()
  return { shop, phone }
}

test('what ends on a day is good in its last hour, also where that comes twice', async () => {
  const { shop, phone } = shopOn('2027-10-29')
  const [owner, waitress] = [phone('laoban'), phone('fuwuyuan')]
  const [last, midnight] = ['2027-10-30', dayjs('2027-10-31').unix()]
  expect(midnight - dayjs(last).unix()).toBe(25 * 3600)

  const [days, award] = [{ start_date: last, end_date: last }, [{ bonus: '100', prize: '' }]]
  await owner.call('admin/incentive/handle/', { activity_type: 0, department: 0, race_type: 0, award, ...days })
  const { id: cola } = shop.sql.get<{ id: number }>`select id from dishes where name = '可乐' and store_id = 1`!
  shop.sql.run`delete from sales_boards`
  await owner.call('admin/sales/bonus/', { ...days, data: [{ dishes_id: cola, sum: 1 }] })
  const pair = { mentor_id: phone('luojia').id, mentee_id: phone('lianghong').id, achievement: 100 }
  await owner.call('manager/mentor/relation/', { type: 0, ...pair, start_time: last, end_time: last })
  const ends = shop.sql.all`
    select max(end_time) as end from contests
    union all select max(end_time) from sales_boards
    union all select max(end_time) from apprenticeships`
  expect(ends).toEqual(Array(3).fill({ end: midnight }))

  const noon = dayjs(`${last} 12:00`).unix()
  const coupon = { coupon_name: '减五元', coupon_type: 0, face_amount: 5, superposition: 0, set_size: 0 } as const
  await owner.call('admin/coupons/handle/', { ...coupon, validity_type: 1, use_start_time: noon, use_end_time: noon })
  await owner.call('coupons/send/', {
    id: shop.sql.get<{ id: number }>`select max(id) as id from coupons`!.id,
    user_id: 1,
  })
  await owner.call('admin/activity/handle/', {
    name: '充一百',
    type: 0,
    range: [0, 1, 2, 3],
    pay_sum: 100,
    end_time: noon,
  })
  shop.now = () => midnight - 60
  const { coupon_list } = await owner.call('member/view/', { id: 1 })
  expect(coupon_list.map(({ coupon_name }) => coupon_name)).toContain('减五元')
  expect((await waitress.call('activity/', { user_id: 1 })).map(({ name }) => name)).toContain('充一百')
})

test('a day that begins at one o’clock is paid like all others', async () => {
  const { shop, phone } = shopOn('2027-03-31')
  const owner = phone('laoban')
  await owner.call('manager/account/handle/', {
    name: '新人',
    phone: '13900000009',
    pwd: '654321',
    entry_time: '2027-03-28',
  })
  const { id } = shop.sql.get<{ id: number }>`select max(id) as id from accounts`!
  await owner.call('manager/account/charge/', { id, salary: { 0: 3100 } })
  shop.sql.run`update accounts set username = 'new' where id = ${id}`
  expect((await phone('new').call('my/salary/', {})).stats.base).toBe(400)
})
