import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { checkoutTable } from '../testing/checkout.ts'
import { till } from '../testing/till.ts'
import { testShop } from '../testing.ts'

type Phone = ReturnType<ReturnType<typeof testShop>['phone']>

const cash = {
  coupon_name: '周年庆满50减20',
  coupon_type: 0,
  face_amount: '20',
  use_condition: '50',
  superposition: '1',
  set_size: '100',
  validity_type: '0',
  validity: '7',
  dishes_id: '',
  class_id: '',
}

test('a coupon goes from the owner to a colleague, to a member, to the checkout, and all counts agree', async () => {
  const table = await checkoutTable()
  const { cashier, phone, shop } = table
  const owner = phone('laoban')
  await owner.call('admin/coupons/handle/', cash)
  const { data } = await owner.call('admin/coupons/index/', { name: '周年庆' })
  const { id } = data[0]!
  const counts = async () => {
    const { set_size, remain_num, num } = await owner.call('admin/coupons/view/', { id })
    const quota = (await cashier.call('coupons/list/', { name: '周年庆' }))[0]?.num
    return [set_size, remain_num, quota, num.grant_total, num.unused, num.used]
  }
  expect(await counts()).toEqual([100, 100, undefined, 0, 0, 0])

  const waiter = phone('fuwuyuan')
  const share = (parts: Record<string, string | number>) => owner.ask('admin/coupons/allocation/', { id, data: parts })
  const wrong = [{ [cashier.id]: 99 }, { [cashier.id]: 101, [waiter.id]: -1 }, { [cashier.id]: 97.5, [waiter.id]: 2.5 }]
  for (const parts of wrong) expect(await share(parts)).toMatchObject({ code: 1 })
  expect(await share({ 9999: 100 })).toEqual({ code: 1, data: '部分员工已离职，请返回重选' })
  expect(await share({ [cashier.id]: 1, [waiter.id]: '99' })).toMatchObject({ code: 0 })
  expect(await share({ [cashier.id]: 1 })).toMatchObject({ code: 1 })
  expect(await counts()).toEqual([100, 0, 1, 0, 0, 0])

  // The last one, from two phones at once.
  const again = phone('shouyin')
  const grants = [cashier, again].map((phone) => phone.ask('coupons/send/', { id, user_id: 3 }))
  expect((await Promise.all(grants)).map(({ code }) => code).sort()).toEqual([0, 1])
  expect(await counts()).toEqual([100, 0, 0, 1, 1, 0])

  await table.order({ 宫保鸡丁: 2 })
  await table.verify(3)
  await table.use('周年庆满50减20')
  await table.pay('1'.repeat(18))
  await table.checkout()
  expect(await counts()).toEqual([100, 0, 0, 1, 0, 1])
  const member = shop.sql.get<{ nickname: string }>`select nickname from members where id = 3`!
  expect(await owner.call('admin/coupons/used/', { id })).toMatchObject({
    data: [{ ...member, sum: 64, count: 1, total: 64 }],
    num: { people: 1, income: 64, count: 1, total: 64 },
  })
  expect((await owner.call('admin/coupons/used/', { share: 1 })).data).toEqual([])
  expect((await owner.call('admin/coupons/view/', { id, status: 1 })).list.data).toHaveLength(1)
})

test('a coupon that comes with a recharge has left the stock, and what a colleague who leaves has not granted is back', async () => {
  const { cashier, phone, shop } = await checkoutTable()
  const owner = phone('laoban')
  await owner.call('admin/coupons/handle/', { ...cash, set_size: 10 })
  const { id } = (await owner.call('admin/coupons/index/', { name: '周年庆' })).data[0]!
  const left = async () => (await owner.call('admin/coupons/view/', { id })).remain_num
  const gift = { name: '送券', type: 0, range: [0, 1, 2], pay_sum: 100, coupons: [{ id, num: 3 }] }
  await owner.call('admin/activity/handle/', gift)
  const recharge = () => till({ shop, cashier }, 4).pay(100, '送券')
  await recharge()
  expect(await left()).toBe(7)
  expect((await owner.call('admin/coupons/view/', { id })).activities).toEqual(['送券'])

  const waiter = phone('fuwuyuan')
  await owner.call('admin/coupons/allocation/', { id, data: { [waiter.id]: 5, [cashier.id]: 2 } })
  await waiter.call('coupons/send/', { id, user_id: 1 })
  expect((await waiter.call('admin/coupons/view/', { id })).ungrantable).toBeUndefined()
  expect((await phone('jingli').call('admin/coupons/view/', { id })).ungrantable).toBe('这张券还没有分给您')
  await owner.call('manager/account/del/', { id: waiter.id })
  expect(await left()).toBe(4)

  // What was paid for is given, whether there is any or not.
  await recharge()
  await recharge()
  expect(await left()).toBe(0)
  expect(shop.sql.all`select 1 from held_coupons where coupon_id = ${id} and member_id = 4`).toHaveLength(9)

  const latest = async () => (await owner.call('admin/coupons/view/', { id })).list.data[0]!.id
  const last = await latest()
  shop.sql.run`update held_coupons set create_time = create_time - 60 where id = ${last}`
  expect(await latest()).not.toBe(last)
})

test('a meal that a coupon paid whole, in another store of the chain, counts like any other', async () => {
  const { phone, cashier, order_sn, verify, use, checkout } = await checkoutTable({
    store: 2,
    table: 'M01',
    seller: 'laoban',
  })
  const [dish] = await cashier.call('dishes/index/', {})
  await cashier.call('order/draft/', { order_sn, dishes: [{ id: dish!.id, num: 1 }] })
  await verify()
  await use('生日减50')
  await checkout()
  const owner = phone('laoban')
  const coupon = (await owner.call('admin/coupons/index/', { name: '生日减50' })).data[0]!
  const { num } = await owner.call('admin/coupons/used/', { id: coupon.id })
  expect(num).toEqual({ people: 1, income: 0, count: 1, total: 0 })
  expect((await owner.call('member/view/', { id: 1 })).consume).toEqual({ num: 1, sum: 0, average: 0 })
})

test('a coupon for a dish is good where that dish is sold, and says so in the other stores', async () => {
  const base = testShop()
  const { shop, phone } = base
  shop.sql.run`update stores set payment_scheme = 0`
  const { cashier, verify, use, order } = await checkoutTable({ base, store: 2, table: 'M01', seller: 'laoban' })
  const gift = '拍黄瓜一份'
  shop.sql.run`update dishes set name = '蒜香拍黄瓜' where id = (select min(id) from dishes where store_id = 2)`
  await order({ 蒜香拍黄瓜: 1 })
  await verify()
  const only_in = shop.sql.get<{ store_name: string }>`select store_name from stores where id = 1`!.store_name
  expect(await use(gift)).toMatchObject({ data: `${gift}仅限${only_in}使用` })
  const cards = await Promise.all(
    [cashier, phone('shouyin')].map(async ({ call }) => {
      const { coupon_list } = await call('member/view/', { id: 1 })
      return [gift, '生日减50'].map((name) => coupon_list.find(({ coupon_name }) => coupon_name === name)!.only_in)
    }),
  )
  expect(cards).toEqual([
    [only_in, ''],
    ['', ''],
  ])
})

test('only who can choose a member gets coupons to grant; what others still have is shared out anew, until it is over', async () => {
  const { phone, shop } = testShop()
  const [owner, waiter, cashier, cook, chef] = ['laoban', 'fuwuyuan', 'shouyin', 'chushi', 'chushizhang'].map((name) =>
    phone(name),
  ) as [Phone, Phone, Phone, Phone, Phone]
  const dates = { validity_type: 1, use_start_time: shop.now() + 0.5, use_end_time: shop.now() + 30 * 86_400 }
  await owner.call('admin/coupons/handle/', { ...cash, ...dates })
  const { id } = (await owner.call('admin/coupons/index/', { name: '周年庆' })).data[0]!
  const share = async (data: Record<string, number>) =>
    (await owner.ask('admin/coupons/allocation/', { id, data })).data
  const nameOf = (person: Phone) =>
    shop.sql.get<{ name: string }>`select name from accounts where id = ${person.id}`!.name
  expect(await share({ [waiter.id]: 40, [cook.id]: 30, [chef.id]: 30 })).toBe(
    `${nameOf(chef)}、${nameOf(cook)}不能选会员，请分给其他人`,
  )
  expect(await share({ [waiter.id]: 100 })).toBe('分配成功')
  await waiter.call('coupons/send/', { id, user_id: 1 })

  const positions = shop.sql.all<{ id: number; name: string }>`select id, name from departments where store_id = 1`
  const become = (name: string) =>
    owner.call('manager/account/charge/', {
      id: waiter.id,
      department_id: positions.find((position) => position.name === name)!.id,
    })
  await become('厨师')
  const mine = async () => (await waiter.call('coupons/list/', { name: '周年庆' })).map(({ num }) => num)
  expect([(await owner.call('admin/coupons/view/', { id })).remain_num, await mine()]).toEqual([99, []])
  expect(await waiter.ask('coupons/send/', { id, user_id: 1 })).toMatchObject({ data: '您没有此权限，请找店长开通' })
  expect(await share({ [cashier.id]: 99 })).toBe('分配成功')
  await become('服务员')
  expect(await mine()).toEqual([0])

  shop.now = () => dates.use_end_time + 86_400
  expect(await share({ [cashier.id]: 1 })).toBe('该优惠券已过期')
})

test.for<[change: object, refusal: string]>([
  [{ coupon_name: ' ' }, '请输入优惠券名称'],
  [{ face_amount: '' }, '请输入优惠面值'],
  [{ face_amount: '-5' }, '优惠面值不能小于0'],
  [{ face_amount: '50001' }, '优惠面值不能超过50000元'],
  [{ use_condition: '五十' }, '最低消费金额请填数字'],
  [{ superposition: '' }, '请选择叠加状态'],
  [{ set_size: '' }, '请输入发放数量'],
  [{ set_size: '2.5' }, '发放数量请填整数'],
  [{ validity_type: '' }, '请选择有效期'],
  [{ validity: '' }, '请填写发券后几天内有效'],
  [{ validity: 99_999_999 }, '有效天数不能超过36500'],
  [{ use_interval: '8' }, '券未生效就过期，请改天数'],
  [{ validity_type: 1, use_start_time: 1.9e9, use_end_time: 4e9, use_interval: 36_500 }, '券未生效就过期，请改天数'],
  [{ validity_type: '1' }, '请选择开始日期和结束日期'],
  [{ validity_type: '1', use_start_time: 2e9, use_end_time: 1.9e9 }, '结束日期不能早于开始日期'],
  [{ coupon_type: '1' }, '请选择赠送内容'],
  [{ coupon_type: '1', dishes_id: 99999 }, '请选择赠送内容'],
])('a coupon with %j is not issued', async ([change, refusal]) => {
  const owner = testShop().phone('laoban')
  expect(await owner.ask('admin/coupons/handle/', { ...cash, ...change } as typeof cash)).toEqual({
    code: 1,
    data: refusal,
  })
})

test('coupons that may be shared have no quotas: whoever issues them grants them, up to the limit for a member', async () => {
  const { phone, shop } = testShop()
  const [owner, waiter] = [phone('laoban'), phone('fuwuyuan')]
  await owner.call('admin/coupons/handle/', { ...cash, share: 1, set_size: 3, peo: 2 })
  const { data } = await owner.call('admin/coupons/index/', { share: 1, name: '周年庆' })
  const { id } = data[0]!
  const send = async (user_id: number, by = owner) => (await by.ask('coupons/send/', { id, user_id })).data
  expect(await send(1, waiter)).toBe('您没有此权限，请找店长开通')
  const offered = async (to = owner) => (await to.call('coupons/list/', { name: '周年庆' })).map(({ num }) => num)
  expect([await offered(), await offered(waiter)]).toEqual([[3], []])
  expect([await send(1), await send(1), await send(1)]).toEqual(['发放成功', '发放成功', '该优惠券每人限领2张'])
  expect([await send(2), await send(2)]).toEqual(['发放成功', '该优惠券已发完'])
  await owner.call('admin/coupons/handle/', { ...cash, set_size: 0 })
  expect(await offered()).toEqual([1, 0])
  expect(await owner.ask('admin/coupons/allocation/', { id, data: {} })).toMatchObject({ code: 1 })

  await owner.call('admin/coupons/status/', { id, status: 1 })
  expect(await send(3)).toBe('该优惠券已下架')
  // Its last day counts whole.
  const held = (await owner.call('member/view/', { id: 2 })).coupon_list.find(({ coupon_name }) =>
    /周年/.test(coupon_name),
  )
  const last = dayjs.unix(shop.now()).add(7, 'day').endOf('day').unix()
  expect(held).toMatchObject({ num: 1, end_time: last })
  shop.now = () => last + 1
  expect((await owner.call('member/view/', { id: 2 })).coupon_list).not.toContainEqual(held)
})

test('a coupon that was issued for longer than any calendar goes can still be granted', async () => {
  const { phone, shop } = testShop()
  const owner = phone('laoban')
  for (const [validity_type, validity, use_interval] of [
    [0, 99_999_999, 0],
    [1, 0, 99_999_999],
  ] as const) {
    shop.sql.run`
      update coupons set validity_type = ${validity_type}, validity = ${validity}, use_interval = ${use_interval},
        share = 1, set_size = 0, peo = 0, status = 0
      where id = 1`
    expect(await owner.ask('coupons/send/', { id: 1, user_id: 1 })).toEqual({ code: 0, data: '发放成功' })
  }
})
