import { expect, test } from 'vitest'
import { kitchenCall, lineStatus } from '#contract/codes.ts'
import { readTickets } from '../../testing/cook.ts'
import { diningRoom } from '../../testing/dining.ts'

/** What has come out since somebody asked last: "热菜 催菜 宫保鸡丁 2" */
function pass(shop: ReturnType<typeof diningRoom>['shop']) {
  let last = 0
  return () => {
    const tickets = readTickets(shop, last)
    last = tickets.at(-1)?.id ?? last
    return tickets.map(({ station, news, rows }) =>
      [station, news, ...rows.map(({ name, num, waits }) => `${name} ${num}${waits ? ' 等叫' : ''}`)]
        .filter(Boolean)
        .join(' '),
    )
  }
}

test('a ticket comes out for what a cook has to know, and for nothing else', async () => {
  const { shop, phone, one, two, table, wait } = diningRoom()
  const manager = phone('jingli')
  shop.sql.run`update dishes set stall_id = null where name in ('可乐', '鲜啤酒')`
  const { order_sn } = await one.call('table/open/', { id: table('A05'), number: 2 })
  const idOf = (name: string) => shop.sql.get<{ id: number }>`select id from dishes where name = ${name}`!.id
  const extras = [{ id: idOf('老醋花生'), num: 1 }]
  await phone('chushizhang').call('kitchen/dishes/handle/', { id: idOf('鲜啤酒'), is_bundle: 1, extras })
  const order = (wanted: Record<string, number>, is_wait = false) =>
    two.call('order/order/', {
      order_sn,
      dishes: Object.entries(wanted).map(([name, num]) => ({ id: idOf(name), num, is_wait })),
    })
  const line = async (name: string) => {
    const { dishes } = await one.call('order/view/', { order_sn })
    return { id: dishes.findLast(({ dishes_name }) => dishes_name === name)!.id }
  }
  const set = async (name: string, status: 2 | 3 | 7) => one.call('order/status/', { ...(await line(name)), status })
  const complain = async (path: 'order/back/' | 'order/change/' | 'order/gift/', name: string) =>
    one.call(path, await line(name))
  const agree = async () => {
    const { data } = await manager.call('manager/authorization/index/', {})
    return manager.call('manager/authorization/approve/', { id: data[0]!.id })
  }
  const all = (status: 1 | 2) => one.call('orderdishes/handle/', { order_sn, type: 0, status })
  const { making, served, urged } = lineStatus

  const news = pass(shop)
  const steps: [what: () => unknown, ...tickets: string[]][] = [
    [() => order({ 可乐: 2 })],
    [() => order({ 宫保鸡丁: 2, 口水鸡: 1 }, true), '热菜 宫保鸡丁 2 等叫', '凉菜 口水鸡 1 等叫'],
    [() => order({ 宫保鸡丁: 1, 麻婆豆腐: 1 }), '热菜 加菜 宫保鸡丁 1 麻婆豆腐 1'],
    [() => complain('order/gift/', '宫保鸡丁')],
    [() => one.call('order/wait/', { order_sn }), '热菜 等叫 宫保鸡丁 1 等叫 麻婆豆腐 1 等叫'],
    [() => set('口水鸡', making), '凉菜 叫起 口水鸡 1'],
    [() => set('口水鸡', served)],
    [() => all(kitchenCall.callUp), '热菜 叫起 宫保鸡丁 3 麻婆豆腐 1'],
    [() => all(kitchenCall.urge), '热菜 催菜 宫保鸡丁 3 麻婆豆腐 1'],
    [() => set('麻婆豆腐', urged), '热菜 催菜 麻婆豆腐 1'],
    [() => set('麻婆豆腐', making)],
    [() => complain('order/gift/', '麻婆豆腐')],
    [() => complain('order/change/', '麻婆豆腐'), '热菜 退菜 麻婆豆腐 1'],
    // What is eaten already is no cook's business; whether it is made again, is.
    [() => complain('order/back/', '口水鸡')],
    [agree],
    [() => order({ 口水鸡: 1 }), '凉菜 加菜 口水鸡 1'],
    [() => set('口水鸡', served)],
    [() => (wait(0.5), set('口水鸡', making))],
    [() => set('口水鸡', served)],
    [
      async () => {
        wait(5)
        // Whoever only corrects a state has to hear that it is cooked once more.
        expect(await set('口水鸡', making)).toBe('已改为制作中，厨房将重做这道菜')
      },
      '凉菜 重做 口水鸡 1',
    ],
    [() => complain('order/back/', '口水鸡')],
    [agree, '凉菜 退菜 口水鸡 1'],
    [() => one.call('table/change/', { id: table('A05'), to: table('A06') }), '热菜 换桌 A05 → A06'],
    [() => complain('order/back/', '宫保鸡丁'), '热菜 退菜 宫保鸡丁 1'],
    // Waiters fetch the beer, but not the nuts that come with it.
    [() => order({ 鲜啤酒: 1 }), '凉菜 加菜 老醋花生 1'],
  ]
  for (const [place, [act, ...tickets]] of steps.entries()) {
    await act()
    expect(news(), `step ${place}`).toEqual(tickets)
  }
})

test('the tables of a banquet are cooked for together, and what one of them orders comes to that one', async () => {
  const { shop, phone, one, table, today } = diningRoom()
  const idOf = (name: string) => shop.sql.get<{ id: number }>`select id from dishes where name = ${name}`!.id
  const extras = [
    { id: idOf('清蒸鲈鱼'), num: 1 },
    { id: idOf('口水鸡'), num: 2 },
  ]
  await phone('chushizhang').call('kitchen/dishes/handle/', { id: idOf('团圆宴'), is_bundle: 1, extras })
  const { order_sn } = await one.call('appointment/epulary/', {
    room_id: table('Y01'),
    people: 12,
    standard_id: idOf('团圆宴'),
    date: today(),
    time: '12:30',
    name: '李先生',
    phone: '10000000103',
  })
  const fresh = (title: string) => {
    const jobs = shop.sql.all<{ content: string }>`
      select content from print_jobs where title = ${title} and order_id = (select id from orders where order_sn = ${order_sn})`
    return jobs.map(({ content }) => content.replace(/\n单号.*\n.*/, '').split('\n')).at(-1)
  }
  await one.call('order/order/', { order_sn, dishes: [{ id: idOf('蜜汁烤鸡翅'), num: 12, remark: ['少辣'] }] })
  await one.call('table/start/', { order_sn, num: 12, is_wait: true, remark: '花生过敏' })
  expect(fresh('凉菜')).toEqual(['宴会区 Y01-Y12  120人', '口水鸡  x24  等叫（配团圆宴 花生过敏）'])
  expect(fresh('海鲜')).toEqual(['宴会区 Y01-Y12  120人', '清蒸鲈鱼  x12 各1斤  等叫（配团圆宴 花生过敏）'])
  expect(fresh('烧烤')).toEqual(['宴会区 Y01-Y12  120人', '蜜汁烤鸡翅  x12  等叫（少辣 花生过敏）'])

  const chicken = { order_sn, room_id: table('Y02'), dishes: [{ id: idOf('宫保鸡丁'), num: 1 }] }
  await one.call('order/order/', chicken)
  expect(fresh('热菜')).toEqual(['加菜', '宴会区 Y02  10人', '宫保鸡丁  x1'])
  const { dishes } = await one.call('order/view/', { order_sn })
  await one.call('order/back/', { id: dishes[3]!.id })
  expect(fresh('海鲜')).toEqual(['退菜', '宴会区 Y03  10人', '清蒸鲈鱼  x1斤  等叫（配团圆宴 花生过敏）'])
  await one.call('printer/area/', { order_sn })
  // What the cooks may have already says so: nobody makes it twice.
  expect(fresh('凉菜')).toEqual([
    '重打',
    '宴会区 Y01、Y02、Y04-Y12  110人',
    expect.stringMatching(/口水鸡 {2}x22 {2}等叫（配团圆宴 花生过敏）$/),
  ])
  await one.call('table/change/', { id: table('Y12'), to: table('A05') })
  expect(fresh('海鲜')).toEqual(['换桌 Y12 → A05', '大厅 A05  4人'])
  await one.call('printer/print/', { order_sn })
  expect(fresh('消费单')).toEqual(expect.arrayContaining([expect.stringMatching(/^团圆宴 {2}x11 {2}/)]))
})
