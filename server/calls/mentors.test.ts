import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { reverseCheckout } from '../shop/payments/settlement.ts'
import { refundRecharge } from '../shop/payments/recharge.ts'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { till } from '../testing/till.ts'
import { testShop } from '../testing.ts'

const today = dayjs().format('YYYY-MM-DD')
const terms = { start_time: today, end_time: dayjs().add(3, 'month').format('YYYY-MM-DD'), bonus: 300, ratio: 10 }
const month = dayjs().format('YYYYMM')

test('a cook learns the dishes of their mentor, who earns a share, and the subsidy once', async () => {
  const base = testShop()
  const [head, mentor, cook] = ['dianzhang', 'chushizhang', 'chushi'].map((name) => base.phone(name))
  const dishes = (await head!.call('kitchen/dishes/list/', { id: mentor!.id })).data.slice(0, 2).map(({ id }) => id)
  const pair = { ...terms, type: 1, mentor_id: mentor!.id, mentee_id: cook!.id }
  const relate = (change: object) => head!.call('manager/mentor/relation/', { ...pair, dishes, ...change })
  await expect(relate({ dishes: [] })).rejects.toThrow('菜品学习清单')
  await expect(relate({ mentee_id: base.phone('fuwuyuan').id })).rejects.toThrow('都应是后厨员工')
  await expect(relate({ mentee_id: mentor!.id })).rejects.toThrow('不能是同一人')
  await relate({})
  await expect(relate({})).rejects.toThrow('已有师傅刘大勇')

  const [relation] = await mentor!.call('employee/mentor/menteelist/', {})
  const ids = { mentee_id: cook!.id, mentor_id: mentor!.id }
  const total = async () => (await mentor!.call('employee/mentor/share/', ids)).stat.total
  // What was cooked earlier today counts as well.
  const before = await total()
  const share = async () => Number(((await total()) - before).toFixed(2))
  // Every dish earns the kitchen something, which cooks may hand on: the share is in their work.
  base.shop.sql
    .run`update performance_rules set tiers = '[{"aim":0,"bonus":1000,"ratio":1}]' where stall_id is not null`
  const table = await checkoutTable({ base })
  await table.order({ 宫保鸡丁: 1 })
  await table.pay(customer.pays)
  await table.checkout()
  expect(await share()).toBe(4.2)
  const [dividend] = (await cook!.call('my/dividends/', { allocated: 0 })).data
  await cook!.call('my/reallocate/', { id: [dividend!.id], to: mentor!.id })
  const acting = { ...base.shop, staff: { id: 1, store_id: 1 } }
  reverseCheckout(acting, table.order_id)
  expect(await share()).toBe(0)
  await table.checkout()
  expect(await share()).toBe(4.2)

  const list = (await mentor!.call('employee/mentor/dishes/', ids)).dishes
  await expect(mentor!.call('employee/mentor/graduate/', { id: relation!.id })).rejects.toThrow('还有菜品未通过考核')
  await expect(cook!.call('employee/mentor/pass/', { id: list[0]!.id })).rejects.toThrow('只有师傅本人')
  for (const { id } of list) await mentor!.call('employee/mentor/pass/', { id })
  expect(await cook!.call('employee/mentor/mydishes/', {})).toMatchObject({ pass: 2, aim: 2, days: 1 })
  const rewards = async () => (await mentor!.call('salary/', { month })).list.at(-1)
  await mentor!.call('employee/mentor/graduate/', { id: relation!.id })
  await expect(mentor!.call('employee/mentor/graduate/', { id: relation!.id })).rejects.toThrow('孙磊已出师')
  expect(await rewards()).toEqual([{ subject: '师徒奖励', sum: 304.2 + before }])
  expect(await head!.call('manager/mentor/data/', { date: 0 })).toEqual([1, 300, 4.2 + before])
})

test('what counts is the apprenticeship that runs, until one of the two leaves', async () => {
  const base = testShop()
  const [owner, mentor, cook] = ['laoban', 'chushizhang', 'chushi'].map((name) => base.phone(name))
  const dishes = (await owner!.call('kitchen/dishes/list/', { id: mentor!.id })).data.slice(0, 1).map(({ id }) => id)
  const relate = (start_time: string) =>
    owner!.call('manager/mentor/relation/', {
      ...terms,
      start_time,
      dishes,
      type: 1,
      mentor_id: mentor!.id,
      mentee_id: cook!.id,
    })
  const running = async () => (await cook!.call('employee/mentor/mentor/', {}))!.id
  // The first one was written down for the wrong month.
  await relate(dayjs().add(1, 'month').format('YYYY-MM-DD'))
  const first = await running()
  await owner!.call('manager/mentor/terminate/', { id: first })
  await relate(today)
  expect((await cook!.call('employee/mentor/mydishes/', {})).data.id).toBe(await running())
  const taught = async (relation?: number) =>
    (await mentor!.call('employee/mentor/dishes/', { mentee_id: cook!.id, relation })).data.id
  expect([await taught(), await taught(first)]).toEqual([await running(), first])

  const shares = async () => (await owner!.call('manager/mentor/data/', { date: 2 }))[2]
  const before = await shares()
  const sharesAfter = async (table: string) => {
    const { order, pay, checkout } = await checkoutTable({ base, table })
    await order({ 宫保鸡丁: 1 })
    await pay(customer.pays)
    await checkout()
    return Number(((await shares()) - before).toFixed(2))
  }
  expect(await sharesAfter('A05')).toBe(4.2)
  await owner!.call('manager/account/del/', { id: mentor!.id })
  expect(await sharesAfter('A06')).toBe(4.2)
  expect(await cook!.call('employee/mentor/mentor/', {})).toBeNull()
})

test('a waiter graduates once the recharges they sold since the month in which it was arranged reach the agreed sum', async () => {
  const base = testShop()
  const { now } = base.shop
  const [head, mentor, waiter] = ['dianzhang', 'jingli', 'heting'].map((name) => base.phone(name))
  const pair = { ...terms, type: 0, mentor_id: mentor!.id, mentee_id: waiter!.id }
  await expect(head!.call('manager/mentor/relation/', pair)).rejects.toThrow('请输入业绩金额')
  const generous = head!.call('manager/mentor/relation/', { ...pair, achievement: 300 })
  await expect(generous).rejects.toThrow('出师补贴应低于业绩金额')
  const { pay: sell } = till({ shop: base.shop, cashier: waiter! })
  const state = async () => {
    const { sum, data } = await waiter!.call('employee/mentor/myperformance/', {})
    const { shares, subsidies } = await head!
      .call('manager/mentor/data/', { date: 2 })
      .then(([, subsidies, shares]) => ({ subsidies, shares }))
    return [sum, data.graduated > 0, subsidies, shares]
  }
  // It began weeks before anybody wrote it down. A month that is over has been paid.
  const monthAgo = dayjs().subtract(1, 'month')
  base.shop.now = () => monthAgo.unix()
  await sell(100)
  base.shop.now = now
  await sell(200)
  const start_time = monthAgo.format('YYYY-MM-DD')
  await head!.call('manager/mentor/relation/', { ...pair, start_time, achievement: 400 })
  expect(await state()).toEqual([200, false, 0, 20])
  const last = await sell(200)
  expect(await state()).toEqual([400, true, 300, 40])
  const { id } = base.shop.sql.get<{ id: number }>`select id from orders where order_sn = ${last}`!
  refundRecharge({ ...base.shop, staff: { id: 1, store_id: 1 } }, id)
  expect(await state()).toEqual([200, true, 300, 20])
})

test('what has brought a mentor money once brings none when the apprenticeship is arranged anew', async () => {
  const base = testShop()
  const [head, waiter, cook] = ['dianzhang', 'heting', 'chushi'].map((name) => base.phone(name))
  const mentors = ['jingli', 'fuwuyuan'].map((name) => base.phone(name))
  const relate = (pair: object) => head!.call('manager/mentor/relation/', { ...terms, bonus: 200, ...pair })
  const end = async (mentee_id: number) => {
    const { data } = await head!.call('manager/mentor/list/', {})
    await head!.call('manager/mentor/terminate/', { id: data.find((relation) => relation.mentee_id === mentee_id)!.id })
  }
  const { pay: sell } = till({ shop: base.shop, cashier: waiter! })
  const paid = async () => (await head!.call('manager/mentor/data/', { date: 2 })).slice(1)
  const sales = (mentor: number, ratio: number, achievement = 500) =>
    relate({ type: 0, mentor_id: mentors[mentor]!.id, mentee_id: waiter!.id, achievement, ratio })
  await sell(500)
  // The share was forgotten, and the sum misread: neither has paid anything, so both can be put right.
  await sales(0, 0, 5000)
  await end(waiter!.id)
  await sales(0, 10)
  expect(await paid()).toEqual([200, 50])
  await end(waiter!.id)
  await sales(1, 10)
  expect(await paid()).toEqual([200, 50])
  expect((await waiter!.call('employee/mentor/myperformance/', {})).sum).toBe(0)
  const { now } = base.shop
  base.shop.now = () => now() + 60
  await sell(500)
  expect(await paid()).toEqual([400, 100])

  const chef = base.phone('chushizhang')
  const dishes = (await head!.call('kitchen/dishes/list/', { id: chef.id })).data.slice(0, 2).map(({ id }) => id)
  const skills = (dishes: number[]) => relate({ type: 1, mentor_id: chef.id, mentee_id: cook!.id, dishes })
  await skills(dishes.slice(0, 1))
  const learnt = await cook!.call('employee/mentor/mydishes/', {})
  await chef.call('employee/mentor/pass/', { id: learnt.dishes[0]!.id })
  await chef.call('employee/mentor/graduate/', { id: learnt.data.id })
  await end(cook!.id)
  await expect(skills(dishes)).rejects.toThrow(`${learnt.dishes[0]!.dishes_name}已发过出师补贴`)
  await skills(dishes.slice(1))
})

test('an apprenticeship arranged ahead waits for its turn, brings no subsidy twice, and says whose the shares still are', async () => {
  const base = testShop()
  const [head, chef, cook, waiter] = ['dianzhang', 'chushizhang', 'chushi', 'heting'].map((name) => base.phone(name))
  const relate = (pair: object) => head!.call('manager/mentor/relation/', { ...terms, ...pair })
  const dishes = (await head!.call('kitchen/dishes/list/', { id: chef!.id })).data.slice(0, 3).map(({ id }) => id)
  const skills = { type: 1, mentor_id: chef!.id, mentee_id: cook!.id }
  const next = dayjs().add(4, 'month')
  const later = { start_time: next.format('YYYY-MM-DD'), end_time: next.add(1, 'month').format('YYYY-MM-DD') }
  await relate({ ...skills, dishes: dishes.slice(0, 1) })
  await relate({ ...skills, ...later, dishes: dishes.slice(0, 2) })
  const [ahead, first] = await chef!.call('employee/mentor/menteelist/', {})
  expect((await cook!.call('employee/mentor/mentor/', {}))!.id).toBe(first!.id)
  expect((await cook!.call('employee/mentor/mydishes/', {})).data.id).toBe(first!.id)

  const graduate = async (relation: number) => {
    const learnt = await chef!.call('employee/mentor/dishes/', { mentee_id: cook!.id, relation })
    for (const { id } of learnt.dishes) await chef!.call('employee/mentor/pass/', { id })
    return chef!.call('employee/mentor/graduate/', { id: relation })
  }
  expect(await graduate(first!.id)).toBe('孙磊已出师')
  const [paid] = (await chef!.call('employee/mentor/dishes/', { mentee_id: cook!.id, relation: first!.id })).dishes
  // Of its two dishes one is new.
  expect(await graduate(ahead!.id)).toBe(`孙磊已出师，${paid!.dishes_name}已发过出师补贴，本次补贴150元`)
  expect((await chef!.call('employee/mentor/mentee/', { id: ahead!.id })).bonus).toBe(150)
  expect((await head!.call('manager/mentor/data/', { date: 2 }))[1]).toBe(450)

  const sales = { type: 0, mentee_id: waiter!.id, achievement: 500 }
  await till({ shop: base.shop, cashier: waiter! }).pay(500)
  expect(await relate({ ...sales, mentor_id: base.phone('jingli').id })).toBe('添加成功')
  const over = dayjs(terms.end_time).add(1, 'day').format('YYYY年M月D日')
  const second = { ...sales, mentor_id: base.phone('fuwuyuan').id }
  expect(await relate(second)).toBe(`添加成功，${over}前的业绩分红仍归陈志强`)
})

test('the partners stand in one tree, each once, with their targets', async () => {
  const { phone, shop } = testShop()
  const [head, waiter, other] = ['dianzhang', 'fuwuyuan', 'huangli'].map((name) => phone(name))
  for (const { id } of (await head!.call('manager/employee/list/', {})).flatMap(function all(node): { id: number }[] {
    return [...node.children.flatMap(all), node]
  }))
    await head!.call('manager/employee/deltitle/', { id })
  const place = (place: object) => head!.call('manager/employee/title/', place)
  await place({ id: '', employee_id: head!.id })
  const [root] = await head!.call('manager/employee/list/', {})
  await expect(place({ employee_id: waiter!.id })).rejects.toThrow('请选择上级节点')
  await place({ parent_id: root!.id, employee_id: waiter!.id })
  await expect(place({ parent_id: root!.id, employee_id: waiter!.id })).rejects.toThrow('已是合伙人')
  await expect(head!.call('manager/employee/deltitle/', { id: root!.id })).rejects.toThrow('请先删除下级节点')
  // Two choose somebody for the same place.
  const [child] = (await head!.call('manager/employee/list/', {}))[0]!.children
  const choose = (employee_id: number) =>
    head!.call('manager/employee/title/', { id: child!.id, employee_id, seen: waiter!.id })
  await choose(other!.id)
  await expect(choose(waiter!.id)).rejects.toThrow('该节点刚改为黄丽')
  await choose(waiter!.id)

  const target = { employee_id: waiter!.id, month }
  await expect(waiter!.call('manager/employee/viewtarget/', target)).rejects.toThrow('该月还没有目标')
  const set = (month: string, goal: object = { target_sum: 30000 }) =>
    head!.call('manager/employee/target/', { employee_id: waiter!.id, target: [{ month, ...goal }] })
  await expect(set('202001')).rejects.toThrow('不能修改以前的目标')
  await set(month)
  await set(month, { target_sum: '', target_num: 400 })
  expect((await waiter!.call('manager/employee/list/', {}))[0]!.children).toMatchObject([{ aim: '目标3万' }])
  expect(await waiter!.call('manager/employee/overview/', target)).toHaveProperty('salary')
  expect(await other!.call('manager/employee/overview/', target)).toEqual({})
  shop.sql.run`delete from grants where router in ('/pages/partner/partner', 'pages:/pages/bossIndex/bossIndex')`
  await expect(set(month)).rejects.toThrow('没有此权限')
})
