import { expect, test } from 'vitest'
import { pay, personOf } from '../db/seed/persona.ts'
import { findOrder } from '../shop/orders/orders.ts'
import { addPayment } from '../shop/payments/ledger.ts'
import { newOrder, type Wanted } from '../testing/order.ts'

test('what two phones order adds up, at the prices of the menu, and leaves the stock', async () => {
  const { one, two, order_sn, cart, place, view, lines, left } = await newOrder()
  const before = left('宫保鸡丁')
  const replies = await Promise.all([
    place({ 宫保鸡丁: { num: 2, price: 0.01 }, 可乐: 3 }),
    place({ 麻婆豆腐: 1, 宫保鸡丁: 1 }, two),
  ])
  expect(replies).toMatchObject([{ code: 0 }, { code: 0 }])
  expect(await view()).toMatchObject({ amount: 3 * 42 + 3 * 6 + 26, product: [{ num: 3, price: 6 }] })
  expect(left('宫保鸡丁')).toBe(before - 3)

  // A reply that was lost: the same request comes again.
  const pork = left('回锅肉')
  const again = { order_sn, dishes: cart({ 回锅肉: 1 }) }
  const first = await one.ask('order/order/', again, 'lost')
  expect(await one.ask('order/order/', again, 'lost')).toEqual(first)
  expect(await lines()).toMatchObject({ 回锅肉: [0, 42] })
  expect(left('回锅肉')).toBe(pork - 1)

  // Or the phone was off in between, and its cart comes again with more in it.
  const send = (wanted: Wanted) => one.call('order/order/', { order_sn, cart: 'one', dishes: cart(wanted) })
  await send({ 蒜蓉粉丝蒸扇贝: 4 })
  await send({ 蒜蓉粉丝蒸扇贝: 5, 口水鸡: 1 })
  await send({ 蒜蓉粉丝蒸扇贝: 5, 口水鸡: 1 })
  const placed = (await view()).dishes.slice(-3)
  expect(placed.map((line) => [line.dishes_name, line.dishes_number])).toEqual([
    ['蒜蓉粉丝蒸扇贝', 4],
    ['蒜蓉粉丝蒸扇贝', 1],
    ['口水鸡', 1],
  ])
  // What was changed in it meanwhile doesn't reach the kitchen, and nobody believes that it did.
  const chicken = (line: Wanted[string]) => send({ 蒜蓉粉丝蒸扇贝: 5, 口水鸡: line, 可乐: 1 })
  for (const change of [{ num: 1, remark: ['花生过敏'] }, { num: 1, is_wait: 1 } as const, { num: 0.5 }])
    await expect(chicken(change)).rejects.toThrow('上次已下单成功，刚改的没有提交，请返回核对')
  await expect(send({ 蒜蓉粉丝蒸扇贝: 5 })).rejects.toThrow('上次已下单成功')
  expect((await view()).dishes.slice(-3)).toEqual(placed)
})

test('an order is taken whole or not at all, and names what is short', async () => {
  const { shop, phone, place, left, lines, cart, one } = await newOrder()
  const chef = phone('chushizhang')
  const [fish, pork] = cart({ 清蒸鲈鱼: 1, 回锅肉: 1 }).map(({ id }) => id) as [number, number]
  await chef.call('dishes/out/', { id: fish, stocks: '1' })
  const before = left('回锅肉')
  expect(await place({ 回锅肉: 1, 清蒸鲈鱼: 2 })).toEqual({ code: 1, data: '余量不足：清蒸鲈鱼（剩1斤）' })
  expect([left('回锅肉'), left('清蒸鲈鱼'), await lines()]).toEqual([before, 1, {}])

  shop.sql.run`update dishes set is_show = 1 where id = ${pork}`
  expect(await place({ 回锅肉: 1 })).toEqual({ code: 1, data: '回锅肉已下架' })
  expect(await place({ 宫保鸡丁: 1.5 })).toMatchObject({ code: 1 })
  expect(await place({})).toEqual({ code: 1, data: '请先选择菜品' })
  // Weighed dishes have two decimals, and no portion is lost between them.
  shop.sql.run`update dishes set stocks = 0.3 where id = ${fish}`
  for (const num of [0.1, 0.1, 0.1]) expect(await place({ 清蒸鲈鱼: num })).toMatchObject({ code: 0 })
  expect(left('清蒸鲈鱼')).toBe(0)
  expect(await one.ask('order/order/', { order_sn: '1', dishes: [] })).toEqual({
    code: 1,
    data: '该订单不在本店，请返回重选',
  })
})

test('dishes wait for their call, are urged by kind, and are served one by one', async () => {
  const { one, order_sn, place, lines, line } = await newOrder()
  const signal = (status: 1 | 2, type: 0 | 1 | 2 | 3) => one.ask('orderdishes/handle/', { order_sn, type, status })
  const waits = { num: 1, is_wait: 1 } as const
  await place({ 宫保鸡丁: waits, 口水鸡: waits, 五常米饭: 1 })
  expect(await lines()).toMatchObject({ 宫保鸡丁: [6, 42], 口水鸡: [6, 36], 五常米饭: [0, 3] })
  expect(await signal(1, 2)).toEqual({ code: 0, data: '已叫起1道菜' })
  // Guests who still wait ask again.
  for (let time = 0; time < 2; time++) expect(await signal(2, 0)).toEqual({ code: 0, data: '已催2道菜' })
  expect(await lines()).toMatchObject({ 宫保鸡丁: [6, 42], 口水鸡: [7, 36], 五常米饭: [7, 3] })
  await one.call('order/status/', { id: await line('口水鸡'), status: 3 })
  expect(await one.ask('order/status/', { id: await line('口水鸡'), status: 7 })).toMatchObject({ code: 1 })
  expect(await one.ask('order/status/', { id: await line('口水鸡'), status: '' })).toMatchObject({ code: 1 })
  expect(await signal(1, 3)).toEqual({ code: 1, data: '没有待起的菜品' })

  expect(await one.call('order/make/', { order_sn })).toBe('已叫起1道菜')
  expect(await one.call('order/wait/', { order_sn })).toBe('1道菜已设为等叫')
  expect(await lines()).toMatchObject({ 宫保鸡丁: [6, 42], 口水鸡: [3, 36], 五常米饭: [7, 3] })
})

test('where guests pay first, dishes wait as drafts and are placed once paid', async () => {
  const { shop, one, order_sn, order_id, id, cart, place, lines, left } = await newOrder(2, 'M01', ['lianghong'])
  expect(await place({ 麻辣小面: 1 })).toEqual({ code: 1, data: '本店先付款后下单，请先收款' })
  const before = left('麻辣小面')
  const draft = (num: number, name: string) =>
    one.ask('order/draft/', { order_sn, dishes: cart({ 麻辣小面: num }), cart: name })
  const status = async () => (await one.call('table/', {})).find((table) => table.id === id)!.status
  const serve = () => shop.sql.run`update order_lines set status = 3 where order_id = ${order_id}`

  // The page sends its lines again: they are not ordered twice.
  await draft(1, 'first')
  await draft(2, 'first')
  expect(await lines()).toEqual({ 麻辣小面: [1, 32] })
  expect(left('麻辣小面')).toBe(before - 2)

  pay(personOf(shop, 'lianghong', 2), order_id)
  expect([await lines(), await status()]).toEqual([{ 麻辣小面: [0, 32] }, 1])
  expect(await one.ask('table/clear/', { id })).toEqual({ code: 1, data: 'M01还有菜未上，不能清台' })
  serve()
  expect(await status()).toBe(2)
  expect(await draft(3, 'first')).toEqual({ code: 1, data: '这些菜品已经付款，请返回桌台查看' })
  // More dishes, and the table is in use until they are paid, or the guests think better of it.
  await draft(1, 'second')
  expect(await status()).toBe(1)
  pay(personOf(shop, 'lianghong', 2), order_id)
  serve()
  expect(await status()).toBe(2)
  await draft(1, 'third')
  const [more] = (await one.call('order/view/', { order_sn })).dishes.filter((line) => line.draft)
  await one.call('order/back/', { id: more!.id })
  expect([await status(), left('麻辣小面')]).toEqual([2, before - 3])

  // Guests who can't wait any longer leave without what they paid for or would pay now, if whoever
  // clears the table means it.
  await draft(1, 'fourth')
  const clear = (unserved?: number) => one.ask('table/clear/', { id, unserved })
  pay(personOf(shop, 'lianghong', 2), order_id)
  expect((await one.call('table/', {})).find((table) => table.id === id)).toMatchObject({ status: 1, unserved: 1 })
  expect(await clear()).toEqual({ code: 1, data: 'M01还有菜未上，不能清台' })
  // A colleague has taken another order since the map was looked at.
  await draft(2, 'fifth')
  expect(await clear(1)).toEqual({ code: 1, data: 'M01现有2道菜未上，请重新确认' })
  expect(await clear(2)).toMatchObject({ code: 0 })
  expect([await status(), left('麻辣小面')]).toEqual([0, before - 4])
  expect(shop.sql.get`select settle_time is not null as settled from orders where id = ${order_id}`).toEqual({
    settled: 1,
  })
})

test('printing adds to a list of jobs, one for each station', async () => {
  const { shop, phone, one, order_sn, place } = await newOrder()
  const now = shop.now()
  shop.now = () => now
  expect(await one.ask('printer/print/', { order_sn, task: 11 })).toEqual({ code: 1, data: '没有可打印的菜品' })
  await place({ 宫保鸡丁: 1, 口水鸡: 2 })
  shop.sql.run`delete from print_jobs`
  await one.call('printer/print/', { order_sn, task: 11 })
  expect(await one.call('printer/area/', { order_sn, task: 11 })).toBe('2张区域单已加入打印队列')
  const jobs = shop.sql.all<{ title: string; content: string }>`select title, content from print_jobs order by id`
  expect(jobs.map(({ title }) => title)).toEqual(['消费单', '热菜', '凉菜'])
  expect(jobs[0]!.content).toMatch(/合计  114.00$/)

  // What was paid already is not asked for again, and what was let go was never paid.
  const waiter = personOf(shop, 'fuwuyuan', 1)
  addPayment(waiter, findOrder(waiter, order_sn), { type: 2, amount: 1400 })
  addPayment(waiter, findOrder(waiter, order_sn), { type: 9, amount: 60 })
  await one.call('printer/print/', { order_sn, task: 11 })
  const { content } = shop.sql.get<{ content: string }>`select content from print_jobs order by id desc limit 1`!
  expect(content).toMatch(/合计  114.00\n抹零  -0.60\n已收  14.00\n应收  99.40$/)

  // A station hears what it makes to go with a dish, its own or another's.
  const chef = phone('chushizhang')
  const idOf = (name: string) =>
    shop.sql.get<{ id: number }>`select id from dishes where store_id = 1 and name = ${name}`!.id
  const extras = [
    { id: idOf('老醋花生'), num: 2 },
    { id: idOf('毛血旺'), num: 1 },
  ]
  const tickets = async () => {
    const { id: last } = shop.sql.get<{ id: number }>`select max(id) as id from print_jobs`!
    await one.call('printer/area/', { order_sn, task: 11 })
    const printed = shop.sql.all<{ title: string; content: string }>`
      select title, content from print_jobs where id > ${last}`
    return printed.map(({ title, content }) => [title, ...content.split('\n').slice(4)])
  }
  const note = '少辣 团圆宴 x2'
  const 热菜 = ['热菜', '宫保鸡丁  x1', `宫保鸡丁  x2（${note}）`, `毛血旺  x2（配宫保鸡丁 ${note}）`]
  await chef.call('kitchen/dishes/handle/', { id: idOf('宫保鸡丁'), is_bundle: 1, extras })
  await place({ 宫保鸡丁: { num: 2, remark: ['少辣\n团圆宴  x2'] } })
  // What was sold before had none, and what the menu says later is for later guests.
  await chef.call('kitchen/dishes/handle/', { id: idOf('宫保鸡丁'), is_bundle: 0 })
  expect(await tickets()).toEqual([热菜, ['凉菜', '口水鸡  x2', `老醋花生  x4（配宫保鸡丁 ${note}）`]])

  // The kitchen hears only of guests who sit here; their bill can be had at any time.
  for (const [here, data] of [
    [{ type: 4, close_time: null }, '客人还未到店'],
    [{ type: 2, close_time: 2 }, '该桌已清台'],
  ] as const) {
    shop.sql.run`update orders set type = ${here.type}, close_time = ${here.close_time} where order_sn = ${order_sn}`
    expect(await one.ask('printer/area/', { order_sn })).toEqual({ code: 1, data })
    expect(await one.ask('printer/print/', { order_sn })).toMatchObject({ code: 0 })
  }
})
