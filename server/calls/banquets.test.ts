import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { personOf } from '../db/seed/persona.ts'
import { orderById, settleOrder } from '../shop/orders/orders.ts'
import { releaseMissed } from '../shop/dining/reservations.ts'
import { addPayment } from '../shop/payments/ledger.ts'
import { customer } from '../testing/checkout.ts'
import { diningRoom } from '../testing/dining.ts'

/** A dining room where banquets are reserved at 1,000 yuan a table. */
async function banquetHall() {
  const room = diningRoom()
  const { shop, one, two, table, today } = room
  const [standard] = await one.call('front/dinner/index/', { all: 1 })
  const guest = { name: '李先生', phone: '10000000103', date: today() }
  const banquet = (place: string, people: number, more = {}) =>
    one.ask('appointment/epulary/', {
      ...guest,
      room_id: table(place),
      time: '13:00',
      people,
      standard_id: standard!.id,
      standard: '1000',
      ...more,
    })
  const reserve = (place: string, more = {}) =>
    two.call('appointment/scattered/', { ...guest, room_id: table(place), time: '13:00', people: 2, ...more })
  const numberOf = ({ code, data }: Awaited<ReturnType<typeof banquet>>) => {
    expect([code, data]).toMatchObject([0, {}])
    return (data as { order_sn: string }).order_sn
  }
  const left = (name: string) =>
    shop.sql.get<{ stocks: number }>`select stocks from dishes where name = ${name} and store_id = 1`!.stocks
  const count = (name: string, stocks: number) =>
    shop.sql.run`update dishes set limited = 1, stocks = ${stocks} where name = ${name} and store_id = 1`
  return { ...room, standard: standard!, banquet, reserve, numberOf, left, count }
}

test('a banquet is the business of whoever serves all its tables, else of whoever opened it', async () => {
  const { shop, one, two, table, idOf, banquet, numberOf, wait } = await banquetHall()
  const { sql } = shop
  const serve = (person: number, ...names: string[]) => {
    for (const name of names)
      sql.run`insert or ignore into served_tables (table_id, account_id) values (${table(name)}, ${person})`
  }
  const other = personOf(shop, 'jingli', 1).staff.id
  sql.run`delete from served_tables`
  serve(other, 'Y01', 'Y02', 'Y06', 'Y07')
  serve(one.id, 'Y07')
  const earners = []
  for (const [place, num] of [['Y01', 3] as const, ['Y07', 2] as const]) {
    const order_sn = numberOf(await banquet(place, num))
    wait(1)
    await two.call('table/start/', { order_sn, num })
    settleOrder(shop, idOf(order_sn))
    earners.push(sql.get<{ id: number }>`select server_id as id from orders where order_sn = ${order_sn}`!.id)
  }
  expect(earners).toEqual([two.id, other])
})

test('a banquet finds the tables that it reserved: whoever would take one is told so once', async () => {
  const { phone, one, table, at, today, banquet, numberOf } = await banquetHall()
  const open = (name: string) => one.ask('table/open/', { id: table(name), number: 2 })
  const order_sn = numberOf(await banquet('Y01', 10, { prepare_number: 1 }))
  expect(await open('Y05')).toMatchObject({ code: 0 })
  const told = { code: 1, asks: true, data: '13:00本区预约了11桌，开台后只剩10桌，确定请再开台' }
  expect(await open('Y06')).toEqual(told)
  expect(await open('Y07')).toEqual(told)
  expect((await at('Y06')).status).toBe(0)

  // Guests of another area come in the same way; those who only change their table don't.
  await one.call('table/open/', { id: table('A05'), number: 2 })
  const move = (from: string, to: string) => one.ask('table/change/', { id: table(from), to: table(to) })
  expect(await move('Y05', 'Y04')).toMatchObject({ code: 0 })
  expect(await move('A05', 'Y06')).toMatchObject({ code: 1, data: '13:00本区预约了11桌，换桌后只剩10桌，确定请再换桌' })

  // Until then its tables stay where they are.
  const owner = phone('laoban')
  const places = Object.values(await owner.call('manager/table/index/', { store_id: 1 })).flatMap(({ data }) => data)
  const placeOf = (name: string) => places.find((place) => place.name === name)!
  const save = ({ dining_type }: { dining_type: number }) =>
    owner.ask('manager/table/handle/', { ...placeOf('Y06'), store_id: 1, dining_type })
  const needed = `${dayjs(today()).format('M月D日')}13:00本区预约了11桌`
  expect(await save(placeOf('Y06'))).toMatchObject({ code: 0 })
  expect(await save(placeOf('A05'))).toEqual({ code: 1, data: `${needed}，不能换区域` })
  const remove = () => owner.ask('manager/table/del/', { id: table('Y06'), store_id: 1 })
  expect(await remove()).toEqual({ code: 1, data: `${needed}，不能删除` })

  // With its own number of tables it just sits down.
  expect(await one.ask('table/start/', { order_sn, num: 11 })).toMatchObject({ code: 0 })
})

test('tables are counted as they will be at that hour, each of them once', async () => {
  const { one, table, banquet, reserve, numberOf, wait } = await banquetHall()
  const open = (name: string) => one.call('table/open/', { id: table(name), number: 2 })
  await open('Y12')
  expect(await banquet('Y01', 12)).toEqual({ code: 1, data: '该时段本区只剩11桌' })
  await reserve('Y11')
  await open('A05')
  await one.call('table/change/', { id: table('A05'), to: table('Y11') })
  expect(await banquet('Y01', 11)).toEqual({ code: 1, data: '该时段本区只剩10桌' })
  const first = numberOf(await banquet('Y01', 7))
  const second = numberOf(await banquet('Y08', 3))
  // Who finds others at their table gets another one, whoever else stays late.
  await one.call('table/change/', { id: table('Y12'), to: table('Y01') })
  const move = { id: table('Y01'), to: table('Y02'), order_sn: first }
  expect(await one.ask('table/change/', move)).toMatchObject({ code: 0 })
  wait(50)
  const start = (num: number) => one.ask('table/start/', { order_sn: first, num })
  expect(await start(8)).toMatchObject({ code: 1, data: '13:00本区预约了4桌，开台后只剩3桌，确定请再开台' })
  expect(await start(7)).toMatchObject({ code: 0 })
  expect(await one.ask('table/start/', { order_sn: second, num: 3 })).toMatchObject({ code: 0 })
})

test('walk-ins who will have left aren’t in the way, and of several parties one is named', async () => {
  const { phone, one, table, banquet, numberOf, wait } = await banquetHall()
  const open = (name: string) => one.ask('table/open/', { id: table(name), number: 2 })
  // From half past one seven tables are taken, from three on twelve; nobody stays for more than two hours.
  numberOf(await banquet('Y01', 7, { time: '13:30' }))
  numberOf(await banquet('Y02', 5, { time: '15:00' }))
  expect(await open('Y12')).toMatchObject({ code: 0 })
  wait(61)
  expect(await open('Y11')).toMatchObject({ code: 1, data: '15:00本区预约了12桌，开台后只剩11桌，确定请再开台' })
  expect(await open('Y11')).toMatchObject({ code: 0 })
  // Tables that no party needs can go.
  const remove = (name: string) => phone('laoban').ask('manager/table/del/', { id: table(name), store_id: 1 })
  expect(await remove('Y10')).toMatchObject({ code: 1 })
  expect(await remove('A05')).toMatchObject({ code: 0 })
})

test('a banquet finds its tables, though others are due at some of them before it has finished', async () => {
  const { one, table, banquet, reserve, numberOf, wait } = await banquetHall()
  const open = (name: string) => one.ask('table/open/', { id: table(name), number: 2 })
  const order_sn = numberOf(await banquet('Y01', 10))
  await reserve('Y12', { time: '14:30' })
  expect(await open('Y11')).toMatchObject({ code: 0 })
  // Y11 is free again by then, but until then the banquet needs all the others.
  await expect(reserve('Y10', { time: '14:40' })).rejects.toThrow('该时段已有预约，请换桌或改时间')
  expect(await open('Y10')).toMatchObject({ code: 1, data: '13:00本区预约了10桌，开台后只剩9桌，确定请再开台' })
  wait(60)
  expect(await one.ask('table/start/', { order_sn, num: 10 })).toMatchObject({ code: 0 })
})

test('what was agreed for a banquet is served, whatever is left of it and however few tables there are', async () => {
  const { shop, one, standard, banquet, numberOf, left, count, wait } = await banquetHall()
  count(standard.name, 3)
  shop.sql.run`update dishes set minimum = 5 where id = ${standard.id}`
  const order_sn = numberOf(await banquet('Y01', 4))
  wait(60)
  expect(await one.ask('table/start/', { order_sn, num: 4 })).toMatchObject({ code: 0 })
  expect(left(standard.name)).toBe(-1)
})

test('what is ordered ahead for another day leaves the stock when the guests sit down; only bottles are put aside', async () => {
  const { shop, one, today, order, reserve, left, count, wait } = await banquetHall()
  const tomorrow = dayjs(today()).add(1, 'day').format('YYYY-MM-DD')
  const { order_sn } = await reserve('A05', { date: tomorrow })
  const dishes = ['宫保鸡丁', '可乐'] as const
  const stocks = () => dishes.map(left)
  for (const name of dishes) count(name, 1)
  for (const name of [...dishes, ...dishes]) await order(order_sn, name)
  expect(stocks()).toEqual([1, 0])
  const { dishes: ordered, product } = await one.call('order/view/', { order_sn })
  expect([ordered.length, product.length]).toEqual([2, 1])
  await one.call('order/back/', { id: ordered[0]!.id })
  expect(stocks()).toEqual([1, 0])

  // Today's guests eat today's last one.
  const tonight = await reserve('A06', { time: '18:00' })
  expect(await order(tonight.order_sn)).toMatchObject({ code: 0 })
  expect(await order(tonight.order_sn)).toEqual({ code: 1, data: '余量不足：宫保鸡丁（剩0份）' })

  wait(25 * 60)
  await one.call('table/start/', { order_sn })
  expect(stocks()).toEqual([-1, 0])
  // All that they ordered belongs to the day of their meal, also what was taken back before.
  const times = shop.sql.all`
    select distinct create_time = ${shop.now()} as is_now from order_lines
    where order_id = (select id from orders where order_sn = ${order_sn})`
  expect(times).toEqual([{ is_now: 1 }])
  const { dishes: eaten } = await one.call('order/view/', { order_sn })
  await one.call('order/back/', { id: eaten[1]!.id })
  expect(stocks()).toEqual([0, 0])
})

test('for guests who paid a deposit their dishes wait until the day is over, and what is ordered for them anew after it', async () => {
  const { shop, one, idOf, order, reserve, wait } = await banquetHall()
  const { order_sn } = await reserve('A05', { guarantee_deposit: 100 })
  const without = await reserve('A06')
  addPayment(personOf(shop, 'fuwuyuan', 1), orderById(shop, idOf(order_sn)), { type: 2, amount: 10000 })
  await order(order_sn)
  await order(without.order_sn)
  const waiting = async (sn = order_sn) =>
    (await one.call('order/view/', { order_sn: sn })).dishes.filter(({ dishes_status }) => dishes_status === 1).length
  const after = async (minutes: number) => {
    wait(minutes)
    releaseMissed(shop)
    return waiting()
  }
  expect(await after(120)).toBe(1)
  expect(await waiting(without.order_sn)).toBe(0)
  expect(await after(9 * 60 + 59)).toBe(1)
  expect(await after(1)).toBe(0)
  await order(order_sn)
  expect([await after(2), await after(58)]).toEqual([1, 0])
})

test('what guests have paid for waits for them on any day', async () => {
  const { shop, one, reserve, wait } = await banquetHall()
  shop.sql.run`update stores set payment_scheme = 1`
  const { order_sn } = await reserve('A05')
  const { id } = shop.sql.get<{ id: number }>`select id from dishes where name = '宫保鸡丁' and store_id = 1`!
  await one.call('order/draft/', { order_sn, dishes: [{ id, num: 1 }] })
  await one.call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 42 })
  wait(3 * 24 * 60)
  releaseMissed(shop)
  expect((await one.call('order/view/', { order_sn })).dishes).toMatchObject([{ dishes_status: 1, draft: 0 }])
  await one.call('table/start/', { order_sn })
  expect(await one.call('order/view/', { order_sn })).toMatchObject({ pay_status: 1, dishes: [{ dishes_status: 0 }] })
})

test('a table is free to go a month after guests never came for their deposit', async () => {
  const { shop, phone, table, idOf, reserve, wait } = await banquetHall()
  const { order_sn } = await reserve('A05', { guarantee_deposit: 100 })
  addPayment(personOf(shop, 'fuwuyuan', 1), orderById(shop, idOf(order_sn)), { type: 2, amount: 10000 })
  const remove = () => phone('laoban').ask('manager/table/del/', { id: table('A05'), store_id: 1 })
  wait(29 * 24 * 60)
  expect(await remove()).toEqual({ code: 1, data: expect.stringMatching(/^该桌位还有预约（.+），不能删除$/) })
  wait(2 * 24 * 60)
  expect(await remove()).toMatchObject({ code: 0 })
})
