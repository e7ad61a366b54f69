import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { till } from '../testing/till.ts'
import { testShop } from '../testing.ts'

const gift = {
  name: '店庆充值礼',
  type: '0',
  range: [0, 1, 2, 3],
  pay_sum: '500',
  gift_sum: '50',
  discount: '',
  bonus_employee: '5',
  ratio_employee: '1',
  bonus_sharer: '',
  ratio_sharer: '',
}

test('what a recharge promised holds, whatever becomes of the offer before it is paid', async () => {
  const { cashier, phone, shop } = await checkoutTable()
  const owner = phone('laoban')
  const couponOf = async (name: string) => (await owner.call('admin/coupons/index/', { name })).data[0]!.id
  const coupons = [
    { id: await couponOf('晚市满200减30'), num: '2' },
    { id: await couponOf('拍黄瓜一份'), num: 0 },
  ]
  await owner.call('admin/activity/handle/', { ...gift, coupons })
  const { id } = (await owner.call('admin/activity/index/', { name: '店庆充值礼' })).data[0]!
  const terms = await owner.call('admin/activity/view/', { id })
  expect(terms).toMatchObject({ pay_sum: 500, bonus_employee: 5, coupons: [[{ num: 2 }], [{ num: 0 }]], status: 0 })

  const recharge = { user_id: 3, activity_id: id, sum: 500 }
  const order_sn = await cashier.call('pay/newrecharge/', recharge)
  await owner.call('admin/activity/handle/', { ...gift, id, gift_sum: '10', bonus_employee: '', ratio_employee: '' })
  await owner.call('admin/activity/status/', { id, status: 1 })
  // Saved once more, it stays off.
  await owner.call('admin/activity/handle/', { ...gift, id, coupons: [] })
  expect(await owner.call('admin/activity/view/', { id })).toMatchObject({ status: 1, coupons: [[], []] })
  expect(await cashier.ask('pay/newrecharge/', recharge)).toMatchObject({ code: 1 })

  await cashier.call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 500 })
  const { balance, coupon_list } = await cashier.call('member/view/', { id: 3 })
  expect([balance, coupon_list.map(({ coupon_name, num }) => `${coupon_name} ${num}`).sort()]).toEqual([
    550,
    ['拍黄瓜一份 0', '晚市满200减30 1', '晚市满200减30 1'],
  ])
  const reward = shop.sql.get`select employee_id, amount from rewards order by id desc limit 1`
  expect(reward).toEqual({ employee_id: cashier.id, amount: 10_00 })
})

test('a coupon without limit is good for every meal, up to its last day', async () => {
  const base = await checkoutTable()
  const { shop, phone } = base
  const owner = phone('laoban')
  const { id } = (await owner.call('admin/coupons/index/', { name: '拍黄瓜一份' })).data[0]!
  shop.sql.run`
    insert into held_coupons (coupon_id, member_id, start_time, end_time, unlimited, create_time)
    values (${id}, 3, 0, ${shop.now() + 3600}, 1, 0)`
  for (const table of ['A07', 'A08']) {
    const meal = await checkoutTable({ base, table })
    await meal.order({ 宫保鸡丁: 1, 蒜香拍黄瓜: 2 })
    await meal.verify(3)
    await meal.use('拍黄瓜一份')
    expect(await meal.payable()).toBe(60)
    await meal.pay(customer.pays)
    await meal.checkout()
  }
  shop.now = () => Math.floor(Date.now() / 1000) + 7200
  expect((await owner.call('member/view/', { id: 3 })).coupon_list).toEqual([])
})

test('a recharge makes later meals cheaper that the balance pays, where member prices are not lower still', async () => {
  const base = await checkoutTable()
  const owner = base.phone('laoban')
  const sell = async (name: string, discount: string) => {
    await owner.call('admin/activity/handle/', { ...gift, name, discount })
    await till(base).pay(500, name)
    base.wait(1)
  }
  const eat = async (table: string) => {
    const meal = await checkoutTable({ base, table })
    await meal.order({ 宫保鸡丁: 1, 麻婆豆腐: 1 })
    await meal.verify(3)
    return meal
  }
  await sell('八折礼', '80')
  const meal = await eat('A07')
  expect([await meal.payable(2), await meal.payable(4)]).toEqual([68, 54.4])
  // It holds for this meal, whatever the member buys meanwhile, and after it is paid.
  await sell('不打折', '100')
  await meal.payByBalance()
  expect(await meal.payable()).toBe(0)
  await meal.checkout()
  expect(await meal.view()).toMatchObject({ pay_status: 1, amount: 68, amount_paid: 54.4 })
  expect((await meal.view()).discounted).toContainEqual(expect.objectContaining({ sum: 13.6 }))

  // What was bought best stays, whatever comes after it.
  expect(await (await eat('A08')).payable(4)).toBe(54.4)
  await sell('九五折礼', '95')
  expect(await (await eat('A09')).payable(4)).toBe(54.4)
})

test('an activity can be taken on its days; the staff’s list says which are to come and which have ended', async () => {
  const { shop, phone } = testShop()
  const owner = phone('laoban')
  const [yesterday, today, tomorrow] = [-1, 0, 1].map((days) => shop.now() + days * 24 * 3600)
  const offers = { 已过的礼: [0, yesterday], 以后的礼: [tomorrow, 0], 今天的礼: [today, today] }
  for (const [name, [start_time, end_time]] of Object.entries(offers))
    await owner.call('admin/activity/handle/', { ...gift, name, start_time, end_time })
  const listed = (await owner.call('admin/activity/index/', { name: '的礼' })).data
  expect(listed.map(({ name, phase }) => [name, phase])).toEqual([
    ['今天的礼', 0],
    ['以后的礼', 1],
    ['已过的礼', 2],
  ])
  const offered = await owner.call('activity/', { user_id: 1, name: '的礼' })
  expect(offered.map(({ name }) => name)).toEqual(['今天的礼'])
})

test('a dish that a running offer gives is taken off only by who was told, and a coupon outlasts its offer', async () => {
  const { shop, phone } = testShop()
  const owner = phone('laoban')
  const day = (days: number) => shop.now() + days * 24 * 3600
  const dishes = shop.sql.all<{ id: number; name: string }>`
    select id, name from dishes where store_id = 1 and name in ('宫保鸡丁', '麻婆豆腐') order by id`
  const [given, other] = dishes as [{ id: number; name: string }, { id: number; name: string }]
  await owner.call('admin/coupons/handle/', {
    coupon_name: '送一份',
    coupon_type: 1,
    dishes_id: given.id,
    superposition: 1,
    set_size: 0,
    validity_type: 1,
    use_start_time: day(0),
    use_end_time: day(14),
  })
  const { id } = (await owner.call('admin/coupons/index/', { name: '送一份' })).data[0]!
  const offer = { ...gift, name: '充200送一份', start_time: day(1), coupons: [{ id, num: 1 }] }
  const save = async (end_time: number) => (await owner.ask('admin/activity/handle/', { ...offer, end_time })).data
  expect([await save(0), await save(day(30))]).toEqual(Array(2).fill('送一份在活动结束前到期，请改日期'))
  const takeOff = async (...id: number[]) => (await owner.ask('kitchen/dishes/update/', { id, type: 1 })).data
  expect(await takeOff(given.id)).toBe('下架成功')
  await owner.call('kitchen/dishes/update/', { id: given.id, type: 0 })

  expect(await save(day(14))).toMatch('创建成功')
  expect(await takeOff(other.id)).toBe('下架成功')
  const told = `“充200送一份”赠送${given.name}，确定请再下架`
  expect([await takeOff(other.id, given.id), await takeOff(other.id, given.id)]).toEqual([told, '下架成功'])
})

test('who has recharged is offered what is for such members, also with an empty balance, until it is paid back', async () => {
  const base = await checkoutTable()
  const owner = base.phone('laoban')
  await owner.call('admin/activity/handle/', { ...gift, name: '储值会员续充', range: [2] })
  const offered = async () => (await base.cashier.call('activity/', { user_id: 3, name: '续充' })).length
  expect(await offered()).toBe(0)
  const order_sn = await till(base).pay(37.8)
  expect(await offered()).toBe(1)
  await base.order({ 宫保鸡丁: 1 })
  await base.verify(3)
  await base.payByBalance()
  expect(await offered()).toBe(1)
  base.shop.sql
    .run`update recharges set refunded = 1 where order_id = (select id from orders where order_sn = ${order_sn})`
  expect(await offered()).toBe(0)
})

test('activities are found by what their type is called', async () => {
  const cashier = testShop().phone('shouyin')
  const found = await cashier.call('activity/', { name: '减免当餐' })
  expect(found.map(({ name }) => name)).toEqual(['充800当餐立减60', '充2倍餐费减20%'])
})

const meal = { ...gift, type: '1', double_recharge: '0', offset_sum: '50' }
test.for<[change: object, refusal: string]>([
  [{ name: '' }, '请输入活动名称'],
  [{ range: [] }, '请选择活动范围'],
  [{ pay_sum: '' }, '请输入单笔充值金额'],
  [{ gift_sum: '-50' }, '赠送金额不能小于0'],
  [{ gift_sum: '50001' }, '赠送金额不能超过50000元'],
  [{ discount: '九折' }, '享受折扣请填数字'],
  [{ discount: '8.8' }, '折扣请填百分数，88即8.8折'],
  [{ ratio_employee: '101' }, '提成比例不能超过100%'],
  [{ coupons: [{ id: 1, num: 0 }] }, '请输入满减券的数量'],
  [{ coupons: [{ id: 1, num: -1 }] }, '优惠券数量不能小于0'],
  [{ coupons: [1, 2].map((id) => ({ id, num: 501 })) }, '一次充值最多送1000张券'],
  [{ start_time: 2e9, end_time: 1.9e9 }, '结束日期不能早于开始日期'],
  [{ ...meal, double_recharge: undefined }, '请选择充值方式'],
  [{ ...meal, offset_sum: '' }, '请输入当餐立减金额'],
  [{ ...meal, double_recharge: '1', offset_sum: '120' }, '当餐立减餐费比例不能超过100%'],
])('an activity with %j is not offered', async ([change, refusal]) => {
  const owner = testShop().phone('laoban')
  expect(await owner.ask('admin/activity/handle/', { ...gift, ...change })).toEqual({ code: 1, data: refusal })
})
