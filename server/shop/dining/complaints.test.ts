/*
 * Checks what becomes of a dish, its price and the guest's money when a waiter returns it,
 * exchanges it or gives it away. Each test starts its own order, complains as a waiter and, where
 * that has to wait, answers from a manager's phone. `lines` shows a dish as its status and amount;
 * `ask` keeps the code of a reply that `call` leaves out. The steps build on each other: what was
 * served, paid or given before decides whether the next complaint goes through at once.
 */
import { expect, test } from 'vitest'
import { pay, personOf } from '../../db/seed/persona.ts'
import { newOrder } from '../../testing/order.ts'

test('returned and exchanged dishes are final and cost nothing; a gift stays free', async () => {
  const { shop, one, place, lines, line, left, view } = await newOrder()
  await place({ 宫保鸡丁: 1, 回锅肉: 1, 麻婆豆腐: 1, 口水鸡: 1 })
  const before = left('宫保鸡丁')
  // Neither served nor paid for, so the exchange below still needs no manager.
  await one.call('order/status/', { id: await line('回锅肉'), status: 2 })
  expect(await one.call('order/back/', { id: await line('宫保鸡丁'), remark: '延时' })).toBe('退菜成功')
  await one.call('order/change/', { id: await line('回锅肉'), remark: '口味问题' })
  await one.call('order/gift/', { id: await line('麻婆豆腐'), remark: '', type: 0 })
  // Serving replaces the gift status 9 with 3. That the dish was given away is kept apart from its
  // status, so it still costs nothing.
  await one.call('order/status/', { id: await line('麻婆豆腐'), status: 3 })
  expect(await lines()).toEqual({ 宫保鸡丁: [5, 0], 回锅肉: [8, 0], 麻婆豆腐: [3, 0], 口水鸡: [0, 36] })
  expect((await view()).amount).toBe(36)
  // Nobody had begun to cook it.
  expect(left('宫保鸡丁')).toBe(before + 1)

  const id = await line('宫保鸡丁')
  const refused = { code: 1, data: '宫保鸡丁已退换，不能再修改' }
  expect(await one.ask('order/status/', { id, status: 3 })).toEqual(refused)
  expect(await one.ask('order/gift/', { id })).toEqual(refused)
  expect(await one.ask('order/back/', { id: 0 })).toEqual({ code: 1, data: '请选择菜品' })
  // The returned dish was the first one placed, so its id and those above it take in the whole
  // order.
  const log = shop.sql.all`select kind, remark, employee_id from abnormal_lines where line_id >= ${id} order by id`
  expect(log.map((row) => Object.values(row as object))).toEqual([
    [5, '延时', one.id],
    [8, '口味问题', one.id],
    [9, '', one.id],
  ])
})

test('gifts that come to much on one bill wait for a manager, also before they are served; a dessert goes at once', async () => {
  const { phone, one, place, line, view } = await newOrder()
  await place({ 麻婆豆腐: 1, 口水鸡: 1, 清蒸鲈鱼: 2, 水煮鱼: 2 })
  const give = async (name: string, by = one) => by.call('order/gift/', { id: await line(name) })
  const asked = '该桌赠菜超过100元，已提交赠菜申请，请等待授权'
  expect([await give('麻婆豆腐'), await give('清蒸鲈鱼')]).toEqual(['赠菜成功', asked])
  const before = (await view()).amount
  // Who may agree to it gives at once, and leaves waiters their dessert.
  const manager = phone('jingli')
  expect(await give('水煮鱼', manager)).toBe('赠菜成功')
  // The manager's own gift doesn't count towards the limit: 26 + 36 = 62, which is within 100.
  expect(await give('口水鸡')).toBe('赠菜成功')
  const [request] = (await manager.call('manager/authorization/index/', {})).data
  await manager.call('manager/authorization/approve/', { id: request!.id })
  expect([before > 0, (await view()).amount]).toEqual([true, 0])
  // What came back from the table was eaten all the same.
  for (const name of ['麻婆豆腐', '口水鸡']) {
    await one.call('order/status/', { id: await line(name), status: 3 })
    // A gift costs nothing, so it goes back without a manager even after it was served.
    await one.call('order/back/', { id: await line(name) })
  }
  // By the time of the answer it is off the bill already, or the manager has given it away.
  for (const [name, path, by] of [
    ['宫保鸡丁', 'order/back/', one],
    ['回锅肉', 'order/gift/', manager],
  ] as const) {
    await place({ [name]: 1 })
    // The two gifts that were served and came back still count: 62 + 42 for 宫保鸡丁 is 104, over the
    // limit. Without them, 42 would pass at once.
    expect(await give(name)).toBe(asked)
    await by.call(path, { id: await line(name) })
    const [late] = (await manager.call('manager/authorization/index/', {})).data
    const answer = await manager.call('manager/authorization/approve/', { id: late!.id })
    expect(answer).toBe('该菜品已退换或赠送，无需授权')
  }
})

test('a dish that is made again, and given away as an apology, is still to come', async () => {
  const { phone, one, order_sn, place, lines, line } = await newOrder()
  await place({ 宫保鸡丁: 1 })
  const id = await line('宫保鸡丁')
  // Served, then back in the kitchen. The time of serving stays, which is why a gift of only 42
  // has to wait for a manager.
  for (const status of [3, 2] as const) await one.call('order/status/', { id, status })
  await one.call('order/gift/', { id, remark: '太咸' })
  const manager = phone('jingli')
  const [request] = (await manager.call('manager/authorization/index/', {})).data
  await manager.call('manager/authorization/approve/', { id: request!.id })
  // Only a dish that is ordered or served takes the gift status. This one keeps 2, so the kitchen
  // can still be urged to finish it.
  expect(await lines()).toEqual({ 宫保鸡丁: [2, 0] })
  expect(await one.call('orderdishes/handle/', { order_sn, type: 0, status: 2 })).toBe('已催1道菜')
})

test.for([
  ['after eating', 1, 'A05', 'fuwuyuan', 'jingli', ['宫保鸡丁', '回锅肉', '麻婆豆腐']],
  ['first', 2, 'M01', 'lianghong', 'laoban', ['红烧牛肉面', '担担面', '麻辣小面']],
] as const)('where guests pay %s, a paid dish leaves the bill only with a manager', async (given) => {
  const [, store, table, user, head, [back, change, gift]] = given
  const { shop, phone, one, order_sn, order_id, cart, lines, line, view } = await newOrder(store, table, [user])
  // Where guests pay first, dishes stay drafts until the payment below.
  const path = store === 1 ? 'order/order/' : 'order/draft/'
  await one.call(path, { order_sn, dishes: cart({ [back]: 1, [change]: 1, [gift]: 1 }) })
  pay(personOf(shop, user, store), order_id)
  const [before, { pay_amount }] = [await lines(), await view()]

  expect(await one.call('order/back/', { id: await line(back), remark: '延时' })).toContain('已提交退菜申请')
  expect(await one.call('order/change/', { id: await line(change) })).toContain('已提交换菜申请')
  expect(await one.call('order/gift/', { id: await line(gift) })).toContain('已提交赠菜申请')
  // A dish has one open request at a time, whatever the second one asks for.
  expect(await one.ask('order/back/', { id: await line(gift) })).toEqual({
    code: 1,
    data: '已提交过授权申请，请等待审批',
  })
  // Asking alone changes neither the dishes nor the money.
  expect([await lines(), (await view()).pay_amount]).toEqual([before, pay_amount])

  const manager = phone(head, store)
  const { data: requests } = await manager.call('manager/authorization/index/', {})
  // The latest request comes first, so the return is approved last.
  expect(requests.map(({ complaint }) => complaint)).toEqual(['赠菜', '换菜', '退菜'])
  for (const { id } of requests) await manager.call('manager/authorization/approve/', { id })
  // A paid dish that is returned ends as refunded, 4, and not as 5 like the unpaid one in the
  // first test.
  expect(await lines()).toEqual({ [back]: [4, 0], [change]: [8, 0], [gift]: [9, 0] })
  expect((await view()).pay_amount).toBe(0)
})
