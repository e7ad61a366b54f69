import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { personOf } from '../db/seed/persona.ts'
import { orderById, settleOrder } from '../shop/orders/orders.ts'
import { addPayment } from '../shop/payments/ledger.ts'
import { releaseMissed } from '../shop/dining/reservations.ts'
import { diningRoom } from '../testing/dining.ts'

test('guests who reserved and find others at their table get another one, with all that they had reserved', async () => {
  const { one, two, table, at, order, wait, today } = diningRoom()
  const reserve = (room: string, time: string, people = 4) => {
    const guest = { name: '钱女士', phone: '10000000102', date: today(), time, people }
    return two.call('appointment/scattered/', { ...guest, room_id: table(room) })
  }
  const { order_sn } = await reserve('A05', '18:00')
  await reserve('A07', '17:30')
  await order(order_sn)
  wait(3 * 60)
  const others = await one.call('table/open/', { id: table('A05'), number: 2 })
  wait(60)
  expect(await one.ask('table/start/', { order_sn })).toEqual({ code: 1, data: 'A05还有客人，请先换桌或清台' })

  const move = (to: string, sn = order_sn) =>
    one.ask('table/change/', { id: table('A05'), to: table(to), order_sn: sn })
  expect(await move('A01')).toEqual({ code: 1, data: '该时段仍有客人，请换桌或改时间' })
  expect(await move('A07')).toEqual({ code: 1, data: '该时段已有预约，请换桌或改时间' })
  expect(await move('A05', (await reserve('Y01', '18:00', 9)).order_sn)).toMatchObject({ code: 1 })
  expect(await move('A06')).toMatchObject({ code: 0 })
  expect(await at('A05')).toMatchObject({ status: 1, order_sn: others.order_sn })
  const then = { booking: 1, date: today(), time: '18:00' }
  expect([(await at('A05', then)).booked, (await at('A06', then)).booked]).toMatchObject([null, { order_sn }])
  expect(await one.call('table/start/', { order_sn })).toEqual({ order_sn })
  expect(await at('A06')).toMatchObject({ status: 1, order_sn, amount: 42 })
})

test('a reservation for the evening moves to a table that is free at its hour, whoever sits there now', async () => {
  const { one, two, table, today } = diningRoom()
  const reserve = async (room: string) => {
    const guest = { name: '钱女士', phone: '10000000102', date: today(), time: '18:00', people: 2 }
    return (await two.call('appointment/scattered/', { ...guest, room_id: table(room) })).order_sn
  }
  const order_sn = await reserve('A05')
  await reserve('A07')
  await one.call('table/open/', { id: table('A06'), number: 2 })
  const move = (to: string) => one.ask('table/change/', { id: table('A05'), to: table(to), order_sn })
  expect(await move('A07')).toEqual({ code: 1, data: '该时段已有预约，请换桌或改时间' })
  expect(await move('A06')).toMatchObject({ code: 0 })
})

test('a reservation keeps its table for a meal, and lets go of it when nobody comes', async () => {
  const { shop, one, two, table, at, order, wait, today } = diningRoom()
  const reserve = (time: string, more = {}) =>
    two.ask('appointment/scattered/', {
      room_id: table('A05'),
      name: '钱女士',
      phone: '10000000102',
      date: today(),
      time,
      people: 4,
      guarantee_deposit: '',
      ...more,
    })
  const refusals = [
    ['18:00', { name: '女士' }, '请输入姓名'],
    ['18:00', { phone: '' }, '请输入正确的联系方式'],
    ['18:00', { phone: '139 1234 567' }, '请输入正确的联系方式'],
    ['18:00', { people: '' }, '请输入预约人数'],
    ['11:00', {}, '预约时间已过，请重新选择'],
  ] as const
  for (const [time, more, data] of refusals) expect(await reserve(time, more)).toEqual({ code: 1, data })

  expect(await reserve('18:00')).toMatchObject({ code: 0 })
  expect(await reserve('16:30')).toEqual({ code: 1, data: '该时段已有预约，请换桌或改时间' })
  expect(await reserve('19:59')).toMatchObject({ code: 1 })
  expect(await reserve('20:00')).toMatchObject({ code: 0 })
  const later = (time: string) => at('A05', { booking: 1, date: today(), time })
  expect(await later('18:00')).toMatchObject({ status: 0, booked: { time: '18:00', name: '钱女士', people: 4 } })
  // At noon the table is free, and says until when.
  const evening = dayjs(`${today()} 18:00`).unix()
  expect(await at('A05')).toMatchObject({ status: 0, booked: null, next_guests: evening })
  expect(await later('15:00')).toMatchObject({ booked: null, next_guests: evening })
  expect(await later('21:00')).toMatchObject({ booked: { time: '20:00' } })

  // Lunch guests leave in time for the evening; who comes at five would not.
  const lunch = { id: table('A05'), number: 2 }
  await one.call('table/open/', lunch)
  expect(await at('A05')).toMatchObject({ status: 1 })
  wait(5 * 60)
  // Some stay on; the guests of the evening are not forgotten.
  const early = await later('17:00')
  expect(early).toMatchObject({ status: 0, booked: { time: '18:00' } })
  const start = { order_sn: early.booked!.order_sn }
  expect(await one.ask('table/start/', start)).toEqual({ code: 1, data: 'A05还有客人，请先换桌或清台' })
  await one.call('table/close', { id: lunch.id })
  expect(await one.ask('table/open/', lunch)).toMatchObject({ code: 1 })

  wait(60 + 59)
  const { order_sn } = (await at('A05')).booked!
  expect(await two.call('appointment/view/', { order_sn })).toEqual((await at('A05')).booked)
  const left = () => shop.sql.get<{ stocks: number }>`select stocks from dishes where name = '宫保鸡丁'`!.stocks
  shop.sql.run`update dishes set limited = 1`
  const before = left()
  await order(order_sn)
  releaseMissed(shop)
  expect(left()).toBe(before - 1)
  wait(1)
  releaseMissed(shop)
  releaseMissed(shop)
  expect(left()).toBe(before)
  expect(await at('A05')).toMatchObject({ booked: { time: '20:00' } })
  expect(await two.ask('appointment/view/', { order_sn })).toEqual({ code: 1, data: '该预约已结束，请返回重选' })
  // Late as they are, the guests still find their table if nobody else sits there.
  expect(await one.call('table/start/', { order_sn })).toEqual({ order_sn })
  expect(await two.ask('table/start/', { order_sn })).toEqual({ code: 1, data: '该预约已开台，请返回桌台' })
  expect(await at('A05')).toMatchObject({ status: 1, order_sn })
})

test('dishes of guests who never came are free again, however long the shop was closed meanwhile', async () => {
  const { shop, one, table, order, wait, today } = diningRoom()
  shop.sql.run`update dishes set limited = 1`
  const left = () => shop.sql.get<{ stocks: number }>`select stocks from dishes where name = '宫保鸡丁'`!.stocks
  const guest = { room_id: table('A05'), name: '钱女士', phone: '10000000102', date: today(), time: '18:00', people: 4 }
  const before = left()
  await order((await one.call('appointment/scattered/', guest)).order_sn)
  wait(32 * 24 * 60)
  releaseMissed(shop)
  expect(left()).toBe(before - 1)
  releaseMissed(shop, 0)
  expect(left()).toBe(before)
})

test('guests who paid a deposit and come too late find it, though their table was given away', async () => {
  const { one, shop, phone, table, at, order, idOf, wait, today } = diningRoom()
  const reserve = (time: string, guarantee_deposit: number) =>
    one.ask('appointment/scattered/', {
      room_id: table('A05'),
      name: '钱女士',
      phone: '10000000102',
      date: today(),
      time,
      people: 4,
      guarantee_deposit,
    })
  expect(await reserve('13:00', 50_001)).toEqual({ code: 1, data: '押金最多50000元' })
  const { order_sn } = (await reserve('13:00', 100)).data as { order_sn: string }
  addPayment(personOf(shop, 'fuwuyuan', 1), orderById(shop, idOf(order_sn)), { type: 2, amount: 10000 })

  // Who reserved for the evening and comes now has others before them.
  const tonight = (await reserve('19:00', 0)).data as { order_sn: string }
  expect(await one.ask('table/start/', tonight)).toEqual({ code: 1, data: 'A05有更早的预约，请换一桌' })

  wait(60 + 61)
  expect(await at('A05')).toMatchObject({ status: 0, booked: null })
  const then = await at('A05', { booking: 1, date: today(), time: '13:00' })
  expect(then.booked).toMatchObject({ order_sn, deposit_paid: 100 })
  // Their table stays, or nobody would find them any more.
  wait(6 * 60)
  expect(await phone('laoban').ask('manager/table/del/', { id: table('A05'), store_id: 1 })).toEqual({
    code: 1,
    data: expect.stringMatching(/^该桌位还有预约（.+13:00.+），不能删除$/),
  })
  expect(await one.call('table/start/', { order_sn })).toEqual({ order_sn })
  expect((await one.call('order/view/', { order_sn })).create_time).toBe(shop.now())
  for (let dish = 0; dish < 3; dish++) await order(order_sn)
  expect(await one.call('/v2/order/payable/', { order_sn, pay_type: 2 })).toMatchObject({ payable: 26 })
})

test('a banquet opens several tables with one order, and orders its meal for each', async () => {
  const { shop, one, table, at, idOf, wait, today } = diningRoom()
  const [standard] = await one.call('front/dinner/index/', { all: 1 })
  const reserve = (room: string, people: number, more = {}) =>
    one.ask('appointment/epulary/', {
      room_id: table(room),
      name: '李先生',
      phone: '10000000103',
      date: today(),
      time: '18:00',
      people,
      prepare_number: 1,
      standard_id: standard!.id,
      standard: '1000',
      ...more,
    })
  expect(await reserve('Y01', 3, { standard_id: '' })).toEqual({ code: 1, data: '请选择餐标' })
  const reply = await reserve('Y01', 3)
  expect(await reserve('Y07', 8)).toEqual({ code: 1, data: '该时段本区只剩8桌' })
  expect((await at('Y01', { booking: 1, date: today(), time: '18:00' })).booked).toMatchObject({
    type: 1,
    standard: 1000,
    people: 3,
    prepare_number: 1,
  })

  wait(6 * 60)
  const { order_sn } = reply.data as { order_sn: string }
  const start = (num: string) => one.ask('table/start/', { order_sn, num, is_wait: true, remark: '少辣' })
  expect(await start('')).toEqual({ code: 1, data: '请输入开台数量' })
  expect(await start('13')).toEqual({ code: 1, data: '本区只剩12张空桌' })
  expect(await start('3')).toMatchObject({ code: 0 })
  for (const name of ['Y01', 'Y02', 'Y03'])
    expect(await at(name)).toMatchObject({ status: 1, merge_sn: order_sn, amount: 3000 })
  const { dishes, table: served } = await one.call('order/view/', { order_sn, room_id: table('Y02') })
  expect(served.name).toBe('Y02')
  expect(dishes.map(({ remark }) => remark)).toEqual(['Y01 少辣', 'Y02 少辣', 'Y03 少辣'])
  expect(dishes[0]).toMatchObject({ dishes_number: 1, dishes_status: 6, dishes_unit_price: 1000 })
  // One table isn't needed: its meal is taken back, and it goes to others, with its seats.
  await one.call('order/back/', { id: dishes[2]!.id, remark: '延时' })
  expect(await one.ask('table/close', { id: table('Y02') })).toMatchObject({ code: 1 })
  await one.call('table/close', { id: table('Y03') })
  expect([(await at('Y03')).status, (await one.call('order/view/', { order_sn })).people]).toEqual([0, 20])

  settleOrder(shop, idOf(order_sn))
  await one.call('table/clear/', { id: table('Y02') })
  expect([(await at('Y01')).status, (await at('Y02')).status]).toEqual([2, 0])
})

test('a banquet is reserved with whatever a store sells by the table', async () => {
  const { phone, one, table, shop, today } = diningRoom()
  const guest = { name: '李先生', phone: '10000000103', date: today(), time: '18:00', people: 1 }
  const reserve = (standard_id: number) =>
    one.ask('appointment/epulary/', { ...guest, standard_id, room_id: table('Y01') })
  shop.sql.run`update dishes set is_show = 1 where unit = '桌'`
  expect(await one.call('front/dinner/index/', {})).toEqual([])
  expect(await reserve(0)).toEqual({ code: 1, data: '请先添加规格为“桌”的菜品' })

  const { id: classification_id } = shop.sql.get<{
    id: number
  }>`select id from categories where store_id = 1 and type = 0`!
  const feast = { name: '满月酒', unit: '桌', selling_price: 1588, classification_id }
  await phone('laoban').call('kitchen/dishes/handle/', feast)
  const [standard] = await one.call('front/dinner/index/', {})
  expect(standard).toMatchObject({ name: '满月酒', price: 1588, unit: '桌' })
  expect(await reserve(standard!.id)).toMatchObject({ code: 0 })
})

test('tables that are left one after the other take no guests from a bill that is closed', async () => {
  const { shop, one, table, idOf, wait, today } = diningRoom()
  const [standard] = await one.call('front/dinner/index/', { all: 1 })
  const guest = { name: '李先生', phone: '10000000103', date: today(), time: '13:00', people: 3 }
  const meal = { standard_id: standard!.id, standard: '1000' }
  const { order_sn } = await one.call('appointment/epulary/', { ...guest, ...meal, room_id: table('Y01') })
  wait(60)
  await one.call('table/start/', { order_sn, num: 3 })
  const { dishes } = await one.call('order/view/', { order_sn })
  await one.call('order/back/', { id: dishes[2]!.id })
  settleOrder(shop, idOf(order_sn))
  await one.call('table/clear/', { id: table('Y01') })
  await one.call('table/close', { id: table('Y03') })
  expect((await one.call('order/view/', { order_sn })).people).toBe(30)
})
