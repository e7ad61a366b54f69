import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { BodyOf, Calls } from '#contract/index.ts'
import { personOf } from '../db/seed/persona.ts'
import { placeLines } from '../shop/orders/lines.ts'
import { orderById } from '../shop/orders/orders.ts'
import { checkoutTable } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

/** What happens to the dish, and what is left of it then as the menu shows it, or why it was refused. */
type Step =
  | ['set' | 'order', number, left: number | string]
  | ['make' | 'serve' | 'urge' | 'gift' | 'back' | 'change', left: number]

test.for<[rule: string, dish: string, ...steps: Step[]]>([
  [
    'a dish that nobody has counted never runs out; once somebody has, every portion counts',
    '五常米饭',
    ['order', 120, 100],
    ['back', 100],
    ['set', 100, 100],
    ['order', 60, 40],
    ['order', 60, '余量不足：五常米饭（剩40碗）'],
    ['back', 100],
  ],
  [
    'a dish that nobody counts is out of stock for a while, and then sold as before',
    '五常米饭',
    ['set', 0, 0],
    ['order', 1, '余量不足：五常米饭（剩0碗）'],
    ['set', 0, 0],
    ['set', 100, 100],
    ['order', 120, 100],
  ],
  [
    'any other number is one that somebody has counted',
    '五常米饭',
    ['set', 0, 0],
    ['set', 30, 30],
    ['order', 30, 0],
    ['set', 100, 100],
    ['order', 1, 99],
  ],
  [
    'whoever says what is left has counted without what was ordered before, also if the number stays',
    '五常米饭',
    ['set', 5, 5],
    ['order', 1, 4],
    ['set', 0, 0],
    ['back', 0],
    ['set', 3, 3],
    ['order', 2, 1],
    ['set', 1, 1],
    ['back', 1],
    ['order', 1, 0],
    ['back', 1],
  ],
  [
    'what nobody has begun to cook goes to others, also if it was urged or given away; what was begun doesn’t',
    '宫保鸡丁',
    ['set', 9, 9],
    ['order', 1, 8],
    ['urge', 8],
    ['back', 9],
    ['order', 1, 8],
    ['gift', 8],
    ['back', 9],
    ['order', 1, 8],
    ['make', 8],
    ['urge', 8],
    ['back', 8],
    ['order', 1, 7],
    ['serve', 7],
    ['back', 7],
  ],
  [
    'unopened bottles come back from the table, whatever was counted meanwhile; one that is exchanged doesn’t',
    '可乐',
    ['set', 9, 9],
    ['order', 2, 7],
    ['serve', 7],
    ['set', 5, 5],
    ['back', 7],
    ['order', 1, 6],
    ['serve', 6],
    ['change', 6],
  ],
])('%s', async ([, name, ...steps]) => {
  const base = testShop()
  const { order, cart, cashier, order_id } = await checkoutTable({ base })
  const [chef, manager] = [base.phone('chushizhang'), base.phone('jingli')]
  const { id } = cart({ [name]: 1 })[0]!
  const line = () =>
    base.shop.sql.get<{ id: number }>`select max(id) as id from order_lines where order_id = ${order_id}`!
  const status = (status: 2 | 3 | 7) => cashier.call('order/status/', { ...line(), status })
  /** What stood on the table leaves the bill once a manager agrees. */
  async function complain(path: 'order/back/' | 'order/change/') {
    await cashier.call(path, line())
    for (const { id } of (await manager.call('manager/authorization/index/', {})).data)
      await manager.ask('manager/authorization/approve/', { id })
  }
  const act = {
    set: (stocks = 0) => chef.call('dishes/out/', { id, stocks: String(stocks) }),
    order: (num = 0) => order({ [name]: num }),
    make: () => status(2),
    serve: () => status(3),
    urge: () => status(7),
    gift: () => cashier.call('order/gift/', line()),
    back: () => complain('order/back/'),
    change: () => complain('order/change/'),
  }
  const outcomes = []
  for (const [what, amount] of steps) {
    const refused = await act[what](Number(amount)).then(
      () => '',
      ({ message }: Error) => message,
    )
    outcomes.push(refused || (await chef.call('dishes/index/', {})).find((dish) => dish.id === id)!.stocks)
  }
  expect(outcomes).toEqual(steps.map((step) => step.at(-1)))
})

test('side dishes count with their dish; where they have run out, whoever orders is told once', async () => {
  const base = testShop()
  const { shop } = base
  const { order, cart, cashier, order_id, order_sn } = await checkoutTable({ base })
  const chef = base.phone('chushizhang')
  const [fish, cucumber] = cart({ 清蒸鲈鱼: 1.2, 蒜香拍黄瓜: 1 }) as [{ id: number; num: number }, { id: number }]
  const left = () => shop.sql.get<{ stocks: number }>`select stocks from dishes where id = ${cucumber.id}`!.stocks
  await chef.call('kitchen/dishes/handle/', { id: fish.id, is_bundle: 1, extras: [{ id: cucumber.id, num: 2 }] })
  await chef.call('dishes/out/', { id: cucumber.id, stocks: '5' })

  // However heavy the fish is, it comes with two; and what the menu says later changes nothing about them.
  await order({ 清蒸鲈鱼: 1.2 })
  expect(left()).toBe(3)
  await chef.call('kitchen/dishes/handle/', { id: fish.id, extras: [{ id: cucumber.id, num: 3 }] })
  const { dishes } = await cashier.call('order/view/', { order_sn })
  await cashier.call('order/back/', { id: dishes[0]!.id })
  expect(left()).toBe(5)

  // Guests who ask for the last ones get them; the fish comes without.
  const both = { 清蒸鲈鱼: 1, 蒜香拍黄瓜: 4 }
  await expect(order(both)).rejects.toThrow('清蒸鲈鱼的配菜蒜香拍黄瓜余量不足，确定请再下单')
  expect(left()).toBe(5)
  await order(both)
  expect(left()).toBe(-2)
  await order({ 清蒸鲈鱼: 1 })
  expect(left()).toBe(-5)
  // The next guests haven't heard of it; of a banquet it was agreed long ago.
  const next = await checkoutTable({ base, table: 'A06' })
  await expect(next.order({ 清蒸鲈鱼: 1 })).rejects.toThrow('确定请再下单')
  const agreed = { name: '清蒸鲈鱼', price: 6800, sides: JSON.stringify([[cucumber.id, 3, '蒜香拍黄瓜']]) }
  placeLines(personOf(shop, 'fuwuyuan', 1), orderById(shop, order_id), [{ ...fish, agreed }])
  expect(left()).toBe(-8)
})

test('who says what is left after a colleague did is told of it once; what was sold meanwhile is no news', async () => {
  const base = testShop()
  const [cook, chef] = [base.phone('chushi'), base.phone('chushizhang')]
  const { order, cart } = await checkoutTable({ base })
  const { id } = cart({ 宫保鸡丁: 1 })[0]!
  const read = async () => (await chef.call('dishes/index/', {})).find((dish) => dish.id === id)!
  const { stock_change } = await read()
  await cook.call('dishes/out/', { id, stocks: '0', stock_change })
  await expect(chef.call('dishes/out/', { id, stocks: '90', stock_change })).rejects.toThrow('孙磊刚改过，现剩0')
  expect((await read()).stocks).toBe(0)
  await chef.call('dishes/out/', { id, stocks: '90', stock_change })
  const later = await read()
  await order({ 宫保鸡丁: 1 })
  await cook.call('dishes/out/', { id, stocks: '10', stock_change: later.stock_change })
})

test('who changes what is left of a dish stands in the log, the latest first', async () => {
  const { phone } = testShop()
  const chef = phone('chushizhang')
  const [dish] = await chef.call('dishes/index/', { all: 1 })
  const set = (stocks: string) => chef.ask('dishes/out/', { id: dish!.id, stocks })
  for (const wrong of ['', '-1', '多', '1.234']) expect(await set(wrong)).toMatchObject({ code: 1 })
  for (const stocks of ['0', '2.5', '2.50']) expect(await set(stocks)).toMatchObject({ code: 0 })
  expect(await chef.call('dishes/log/', { page: 1, pagesize: 15 })).toMatchObject({
    data: [{ dishes_name: dish!.name, stock_diff: 2.5, name: '刘大勇' }, { stock_diff: -dish!.stocks }],
    lastPage: true,
    total: 2,
  })

  const { id } = ((await chef.call('account/index/', { nopage: 1, name: '刘大勇' })) as { id: number }[])[0]!
  const today = dayjs().format('YYYY-MM-DD')
  const yesterday = dayjs().subtract(1, 'day').format('YYYY-MM-DD')
  const filters: [BodyOf<Calls['dishes/log/']>, number][] = [
    [{ start: today, end: today, employee_id: id }, 2],
    [{ employee_id: id + 1 }, 0],
    [{ end: yesterday }, 0],
  ]
  for (const [filter, total] of filters) expect(await chef.call('dishes/log/', filter)).toMatchObject({ total })
})

test('a cart that still waits for its payment keeps its portions when it is sent again', async () => {
  const base = testShop()
  const { shop, cashier, cart, order_sn, order_id } = await checkoutTable({
    base,
    store: 2,
    table: 'M01',
    seller: 'lianghong',
  })
  const [noodles] = cart({ 麻辣小面: 1 })
  const set = (stocks: string) => cashier.call('dishes/out/', { id: noodles!.id, stocks })
  const left = () => shop.sql.get<{ stocks: number }>`select stocks from dishes where id = ${noodles!.id}`!.stocks
  const send = (num: number, remark: string[] = []) =>
    cashier.call('order/draft/', { order_sn, cart: 'one', dishes: [{ ...noodles!, num, remark }] })
  await set('5')
  await send(2)
  // The kitchen counts what is left beside them.
  await set('1')
  await send(2)
  await send(2, ['少辣'])
  expect(left()).toBe(1)
  await expect(send(4)).rejects.toThrow('余量不足：麻辣小面（剩3')
  await send(3)
  expect(left()).toBe(0)
  const { id } = shop.sql.get<{ id: number }>`select id from order_lines where order_id = ${order_id}`!
  await cashier.call('order/back/', { id })
  expect(left()).toBe(1)
})
