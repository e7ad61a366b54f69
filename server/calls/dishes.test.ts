import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { Dish } from '#contract/kitchen.ts'
import type { PagedList } from '#contract/reply.ts'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

/** A cook, who may add dishes, their head, who may change them, and a waiter, who may do neither. */
function kitchen(base = testShop()) {
  const { shop, phone } = base
  const idOf = (name: string) =>
    shop.sql.get<{ id: number }>`select id from dishes where store_id = 1 and name = ${name}`!.id
  const category = (type: number) =>
    shop.sql.get<{ id: number }>`select min(id) as id from categories where store_id = 1 and type = ${type}`!.id
  const special = { name: '金汤甲鱼', classification_id: category(0), selling_price: '128.5' }
  return {
    ...base,
    cook: phone('chushi'),
    chef: phone('chushizhang'),
    waiter: phone('fuwuyuan'),
    idOf,
    category,
    special,
  }
}

test('a dish takes what a form says, in typed texts, and refuses what cannot be', async () => {
  const { cook, chef, waiter, idOf, category, special, shop } = kitchen()
  const refusals: [change: object, message: string][] = [
    [{ name: ' ' }, '请输入菜品名称'],
    [{ name: '金'.repeat(17) }, '菜品名称最多16个字'],
    [{ selling_price: '' }, '请输入售价'],
    [{ selling_price: '一百' }, '售价请填数字'],
    [{ selling_price: 10_000_000 }, '售价应小于1000万'],
    [{ classification_id: '' }, '请选择菜品分类'],
    [{ classification_id: category(1) }, '该菜品分类已删除，请重新选择'],
    [{ stall_id: 999 }, '该档口已删除，请重新选择'],
    [{ minimum: '0' }, '最小下单数量应大于0'],
    [{ minimum: '1.5' }, '单份的最小下单数量请填整数'],
    [{ stocks: '许多' }, '请输入正确的余量'],
    [{ extras: [{ id: 9999, num: 1 }] }, '该配菜已删除，请重新选择'],
  ]
  for (const [change, data] of refusals)
    expect(await cook.ask('kitchen/dishes/handle/', { ...special, ...change })).toEqual({ code: 1, data })

  const sides = [{ id: idOf('可乐'), num: 2 }]
  const untouched = { type: '', vip_price: '', stall_id: '', discountable: '', is_base: '', gross_profit: '' } as const
  await cook.call('kitchen/dishes/handle/', { ...special, ...untouched, extras: sides, desc: { heat: '300' } })
  const id = idOf('金汤甲鱼')
  const created = await waiter.call('kitchen/dishes/view/', { id })
  expect(created).toMatchObject({
    selling_price: 128.5,
    unit: '份',
    stocks: 100,
    discountable: 1,
    heat: '300',
    abbr: 'jtjy',
  })
  expect(created).toMatchObject({ extras: [{ name: '可乐', num: 2 }], gross_profit: '', is_show: 0, is_product: 0 })

  // Absent fields stay; an edit changes neither the kind, nor the shelf, nor what is left.
  expect(await cook.ask('kitchen/dishes/handle/', { id, name: '甲鱼' })).toMatchObject({ code: 1 })
  await chef.call('kitchen/dishes/update/', { id, type: 1 })
  shop.sql.run`update dishes set stocks = 7 where id = ${id}`
  await chef.call('kitchen/dishes/handle/', { id, name: '甲鱼', is_product: 1, vip_price: 99, gross_profit: 40 })
  const renamed = { name: '甲鱼', pinyin: 'jiayu', abbr: 'jy', vip_price: 99, is_show: 1, stocks: 7 }
  expect(await waiter.call('kitchen/dishes/view/', { id })).toEqual({ ...created, ...renamed })
  // What it costs the shop is for the kitchen and who manages it.
  expect((await chef.call('kitchen/dishes/view/', { id })).gross_profit).toBe(40)
  await chef.call('kitchen/dishes/handle/', { id, by_weight: 1, minimum: 1.5 })
  expect(await chef.ask('kitchen/dishes/handle/', { id, by_weight: 0 })).toMatchObject({ code: 1 })
  await chef.call('kitchen/dishes/handle/', { id, vip_price: '', desc: { heat: '' } })
  expect(await waiter.call('kitchen/dishes/view/', { id })).toMatchObject({ vip_price: 0, heat: '', name: '甲鱼' })
})

test('many go off the shelf together or not at all, and the log tells who, when and why', async () => {
  const { cook, chef, waiter, idOf } = kitchen()
  const id = [idOf('可乐'), idOf('凉茶')]
  expect(await waiter.ask('kitchen/dishes/update/', { id, type: 1 })).toMatchObject({ code: 1 })
  expect(await cook.ask('kitchen/dishes/update/', { id: [...id, 9999], type: 1 })).toMatchObject({ code: 1 })
  const log = async (filter = {}) => (await chef.call('kitchen/dishes/statuslog/', { id: id[0]!, ...filter })).data
  expect(await log()).toEqual([])
  expect(await cook.call('kitchen/dishes/update/', { id, type: '1', remark: '缺货' })).toBe('下架成功')
  expect(await chef.call('kitchen/dishes/update/', { id: id[0]!, type: 0 })).toBe('上架成功')
  expect(await log()).toMatchObject([
    { status: 0, remark: '' },
    { status: 1, remark: '缺货' },
  ])
  expect(await log({ status: 1, start: '2020-01-01', end: '' })).toHaveLength(1)
  expect(await log({ end: '2020-01-01' })).toEqual([])
})

test('a deleted dish leaves the menu and its category; old orders and reserved banquets keep it', async () => {
  const { chef, shop, phone, idOf, category, special } = kitchen()
  await chef.call('kitchen/category/handle/', { name: '时令' })
  const { id: season } = shop.sql.get<{ id: number }>`select id from categories where name = '时令'`!
  await chef.call('kitchen/dishes/handle/', { ...special, classification_id: season })
  const id = idOf('金汤甲鱼')
  const { cashier, order_sn } = await checkoutTable({ base: { shop, phone } })
  await cashier.call('order/order/', { order_sn, dishes: [{ id, num: 1 }] })

  expect((await chef.ask('kitchen/category/del/', { id: season })).data).toBe(
    '该品类下还有1个菜品（金汤甲鱼），不能删除',
  )
  await chef.call('kitchen/dishes/del/', { id })
  await chef.call('kitchen/category/del/', { id: season })
  await chef.call('kitchen/category/handle/', { name: '时令' })
  expect(await chef.ask('kitchen/dishes/update/', { id, type: 0 })).toEqual({
    code: 1,
    data: '该菜品已删除，请返回重选',
  })
  expect(await chef.call('kitchen/dishes/index/', { key: '甲鱼', nopage: 1 })).toEqual([])
  expect(await cashier.ask('order/order/', { order_sn, dishes: [{ id, num: 1 }] })).toMatchObject({ code: 1 })
  expect((await cashier.call('order/view/', { order_sn })).dishes).toMatchObject([{ dishes_name: '金汤甲鱼' }])
  const coupon = { coupon_name: '送甲鱼', coupon_type: 1, superposition: 0, set_size: 0, validity_type: 0 } as const
  const give = (gift: object) => phone('laoban').ask('admin/coupons/handle/', { ...coupon, validity: 7, ...gift })
  for (const gift of [{ dishes_id: id }, { class_id: season }])
    expect(await give(gift)).toEqual({ code: 1, data: '请选择赠送内容' })
  const cucumber = { id: idOf('蒜香拍黄瓜') }
  const promised = { code: 1, data: expect.stringMatching(/^有优惠券（.+）赠送蒜香拍黄瓜，不能删除$/) }
  expect(await chef.ask('kitchen/dishes/del/', cucumber)).toEqual(promised)
  shop.sql.run`update coupons set status = 1 where dishes_id = ${cucumber.id}`
  expect(await chef.ask('kitchen/dishes/del/', cucumber)).toEqual(promised)
  shop.sql.run`update held_coupons set end_time = 1`
  expect(await chef.ask('kitchen/dishes/del/', cucumber)).toMatchObject({ code: 0 })
  expect(category(0)).toBeGreaterThan(0)

  // A side dish goes with its main dish, as long as that comes with any.
  const peanuts = { id: idOf('老醋花生') }
  const main = { id: idOf('宫保鸡丁'), extras: [{ ...peanuts, num: 1 }] }
  await chef.call('kitchen/dishes/handle/', { ...main, is_bundle: 1 })
  // Nothing comes with itself: it could never be deleted.
  const itself = { id: main.id, num: 2 }
  await chef.call('kitchen/dishes/handle/', { id: main.id, extras: [itself, ...main.extras] })
  expect((await chef.call('kitchen/dishes/view/', { id: main.id })).extras).toMatchObject(main.extras)
  expect((await chef.ask('kitchen/dishes/del/', peanuts)).data).toBe('老醋花生是宫保鸡丁的配菜，不能删除')
  await chef.call('kitchen/dishes/handle/', { id: main.id, is_bundle: 0 })
  await chef.call('kitchen/dishes/del/', peanuts)
  expect((await chef.ask('kitchen/dishes/handle/', main)).data).toBe('该配菜已删除，请重新选择')
  // Whoever changes the price alone has nothing to choose.
  await chef.call('kitchen/dishes/handle/', { id: main.id, selling_price: 39 })
  expect(await chef.call('kitchen/dishes/view/', { id: main.id })).toMatchObject({ selling_price: 39, extras: [] })

  const banquet = shop.sql.get<{ order_sn: string; standard_id: number }>`
    select order_sn, standard_id from reservations join orders on orders.id = order_id where standard_id is not null`!
  await chef.call('kitchen/dishes/del/', { id: banquet.standard_id })
  const hall = shop.sql.get<{ id: number }>`select id from tables where name = 'Y07'`!.id
  const guests = { name: '李先生', phone: '10000000103', date: '2099-01-01', time: '18:00', people: 1 }
  const asked = { room_id: hall, standard_id: banquet.standard_id, ...guests }
  expect((await cashier.ask('appointment/epulary/', asked)).data).toBe('该餐标已下架，请重新选择')
  await cashier.call('table/start/', { order_sn: banquet.order_sn, num: 1, agreed: true })
})

test('a finished good is one record behind two doors, and one of a store is the base of tableware', async () => {
  const { chef, idOf, category } = kitchen()
  const wine = {
    name: '米酒',
    brand: '古坊',
    cost: '12',
    price: '30',
    spec: '瓶',
    stocks: '24',
    classification_id: category(1),
  }
  await chef.call('front/product/handle/', { ...wine, pic: '/1.jpg', pic_w: '', pic_h: '' })
  const id = idOf('米酒')
  expect(await chef.call('front/product/view/', { id })).toMatchObject({
    ...wine,
    cost: 12,
    price: 30,
    stocks: 24,
    is_show: 0,
  })
  expect(await chef.call('kitchen/dishes/view/', { id })).toMatchObject({
    is_product: 1,
    unit: '瓶',
    selling_price: 30,
  })
  expect(await chef.ask('front/product/view/', { id: idOf('麻婆豆腐') })).toEqual({
    code: 1,
    data: '该成品已删除，请返回重选',
  })

  await chef.call('front/product/handle/', { id, price: 32 })
  await chef.call('front/product/handle/', { id, stocks: 20 })
  expect((await chef.call('dishes/log/', {})).data).toMatchObject([{ dishes_name: '米酒', stock_diff: -4 }])
  expect((await chef.call('front/product/index/', { name: '米酒' })).data).toMatchObject([{ price: 32, volume: 0 }])

  const base = async () => (await chef.call('kitchen/dishes/getbase/', {})).name
  await chef.call('kitchen/dishes/handle/', { id: idOf('消毒餐具'), is_base: 1 })
  await chef.call('kitchen/dishes/handle/', { id, is_base: 1 })
  await chef.call('kitchen/dishes/handle/', { id: idOf('消毒餐具'), is_base: 0 })
  expect(await base()).toBe('米酒')
  expect((await chef.call('kitchen/dishes/view/', { id })).is_base).toBe(1)
  await chef.call('kitchen/dishes/del/', { id })
  expect(await base()).toBe('')
})

test('sales leave out what came back; the log of a finished good tells of it', async () => {
  const { chef, shop, phone, idOf } = kitchen()
  const table = await checkoutTable({ base: { shop, phone } })
  const id = idOf('可乐')
  const volume = async () => (await chef.call('front/product/index/', { name: '可乐' })).data[0]!.volume!
  const before = await volume()
  await table.order({ 可乐: 3 })
  await table.order({ 可乐: 2 })
  const back = (await table.view()).product.at(-1)!
  await table.cashier.call('order/back/', { id: back.id })
  expect(await volume()).toBe(before + 3)
  // Times the price it is what the shop took, which is no newcomer's business.
  const { call } = phone('xinren')
  const seen = [await call('front/product/index/', {}), await call('kitchen/dishes/index/', {})].map((list) =>
    JSON.stringify(list),
  )
  for (const list of seen) expect(list).not.toMatch(/volume|bonus/)
  const here = <Row extends { order_sn: string }>({ data }: { data: Row[] }) =>
    data.filter(({ order_sn }) => order_sn === table.order_sn)
  const sold = {
    table_name: 'A05',
    dishes_number: 3,
    dishes_unit: '罐',
    dishes_all_unit_price: 18,
    all_vip_price: 16.5,
  }
  // What was sold stays what it was, however it is sold from now on.
  await chef.call('kitchen/dishes/handle/', { id, unit: '瓶' })
  expect(here(await chef.call('kitchen/dishes/logs/', { id }))).toMatchObject([
    { ...sold, is_vip: 0, stall_name: '酒水' },
  ])
  const all = here(await chef.call('front/product/logs/', { id }))
  expect(all.map(({ dishes_status, price }) => [dishes_status, price])).toEqual([
    [5, 6],
    [0, 6],
  ])
})

test('what guests order days ahead is sold once they come, and brings as much as any other dish', async () => {
  const { chef, shop, phone, idOf } = kitchen()
  const cashier = phone('shouyin')
  const id = idOf('宫保鸡丁')
  const sold = async () => {
    const { data } = (await chef.call('kitchen/dishes/index/', { key: '宫保鸡丁' })) as PagedList<Dish>
    return data.map(({ volume, bonus }) => [volume, bonus! > 0])[0]!
  }
  const [before] = await sold()
  // Dear enough to reach the cooks' target at once
  await chef.call('kitchen/dishes/handle/', { id, selling_price: 8000 })
  const guests = { name: '王女士', phone: '13900000000', people: 2 }
  const come = dayjs().add(5, 'days')
  const room_id = shop.sql.get<{ id: number }>`select id from tables where store_id = 1 and name = 'A05'`!.id
  const { order_sn } = await cashier.call('appointment/scattered/', {
    ...guests,
    room_id,
    date: come.format('YYYY-MM-DD'),
    time: '12:00',
  })
  await cashier.call('order/order/', { order_sn, dishes: [{ id, num: 3 }] })
  expect(await sold()).toEqual([before, false])

  const then = come.hour(12).minute(0).unix()
  shop.now = () => then
  await cashier.call('table/start/', { order_sn })
  expect(await sold()).toEqual([Number(before) + 3, false])
  await cashier.call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 24_000 })
  await cashier.call('/v2/order/checkout/', { order_sn, pay_type: 2 })
  expect(await sold()).toEqual([Number(before) + 3, true])
})
