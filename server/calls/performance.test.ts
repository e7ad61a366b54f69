import { expect, test } from 'vitest'
import dayjs from 'dayjs'
import type { BodyOf, Calls } from '#contract/index.ts'
import { ruleMeasure, ruleScope, ruleState } from '#contract/codes.ts'
import { contentOf } from '#contract/rules/pay-tiers.ts'
import { testShop } from '../testing.ts'

type Saved = BodyOf<Calls['admin/performance/handle/']>

const percentage = { bonus: '5', ratio: '1' } as const
const own = { is_global: ruleScope.own, type: ruleMeasure.amount, rules: { 3000: percentage } }

/** The owner's phone in a shop without rules, and who and what they can be for. */
function fresh() {
  const { shop, phone } = testShop()
  shop.sql.run`delete from earnings`
  shop.sql.run`delete from performance_terms`
  shop.sql.run`delete from performance_rules`
  const owner = phone('laoban')
  const idOf = (name: string) =>
    shop.sql.get<{ id: number }>`
      select id from departments where name = ${name} and store_id = 1
      union all select id from stalls where name = ${name} and store_id = 1
      union all select id from accounts where name = ${name}`!.id
  const save = async (rule: Partial<Saved>) => {
    await owner.call('admin/performance/handle/', { ...own, ...rule } as Saved)
    return shop.sql.get<{ id: number }>`select max(id) as id from performance_rules`!.id
  }
  const start = (id: number, start_time: 0 | string = 0) => owner.call('admin/performance/enable/', { id, start_time })
  const stop = (id: number) => owner.call('admin/performance/disable/', { id, end_time: 0 })
  const are = async (period: 0 | 1 | -1) =>
    (await owner.call('admin/performance/index/', { period })).map(({ id }) => id).sort((a, b) => a - b)
  return { shop, phone, owner, idOf, save, start, stop, are }
}

test('a rule that a colleague has changed since it was read is not started', async () => {
  const { owner, phone, idOf, save } = fresh()
  const id = await save({ department_id: idOf('服务员') })
  const read = () => owner.call('admin/performance/view/', { id })
  const start = (content: string) => owner.ask('admin/performance/enable/', { id, start_time: 0, content })
  const before = contentOf(await read())
  await phone('dianzhang').call('admin/performance/handle/', { ...own, id, department_id: idOf('收银员') } as Saved)
  expect(await start(before)).toEqual({ code: 1, data: '该规则刚被修改，请核对后启用' })
  expect(await start(contentOf(await read()))).toMatchObject({ code: 0 })
})

test('what a form leaves open or gets wrong is refused in a sentence', async () => {
  const { owner, phone, idOf, save } = fresh()
  const waiter = { department_id: idOf('服务员') }
  const station = { stall_id: idOf('热菜') }
  const shared = (stall_rules: Saved['stall_rules']) => ({ ...station, stall_rules })
  const cases: [Partial<Saved>, string][] = [
    [{ department_id: '', employee_id: '' }, '请先选择绩效对象'],
    [{ employee_id: [999] }, '该员工已离职，请重新选择'],
    [{ department_id: 999 }, '该职位已删除，请返回重选'],
    [{ ...waiter, type: ruleMeasure.recharge }, '该对象不能按这种业绩提成'],
    [{ ...waiter, rules: {} }, '请设置业绩目标'],
    [{ ...waiter, rules: { '': percentage } }, '各梯度请填数字'],
    [{ ...waiter, rules: { 3000: { bonus: '', ratio: 1 } } }, '各梯度请填数字'],
    [{ ...waiter, rules: { 3000: { bonus: 5 } } }, '请选择“奖金”或“提成比例”'],
    [{ ...waiter, rules: { 3000: { bonus: 101, ratio: 1 } } }, '提成比例不能超过100%'],
    [{ ...waiter, type: ruleMeasure.guests }, '客流量和出菜数量只能设置奖金'],
    [{ stall_id: idOf('酒水') }, '该档口还没有员工，请在员工档案的“岗位权限”中选择档口'],
    [station, '比例总和必须为100'],
    [shared({ [idOf('孙磊')]: 50, [idOf('刘大勇')]: 40 }), '比例总和必须为100'],
    [shared({ [idOf('孙磊')]: 50, [idOf('马军')]: 50 }), '有人已不在该档口，请重设分红比例'],
  ]
  for (const [rule, message] of cases) {
    const reply = await owner.ask('admin/performance/handle/', { ...own, ...rule } as Saved)
    expect(reply).toEqual({ code: 1, data: message })
  }
  await save(shared({ [idOf('孙磊')]: 64.1, [idOf('刘大勇')]: '35.9' }))
  expect(await phone('jingli').ask('admin/performance/handle/', { ...own, ...waiter })).toMatchObject({ code: 1 })
})

test('a rule waits to be started, ends the one in its place, and is never changed once it counted', async () => {
  const { shop, owner, idOf, save, start, stop, are } = fresh()
  const waiter = { department_id: idOf('服务员') }
  const first = await save(waiter)
  await owner.call('admin/performance/handle/', { ...own, ...waiter, id: first, rules: { 4000: percentage } })
  expect(await are(ruleState.waiting)).toEqual([first])
  const again = { ...own, ...waiter, rules: { 4000: percentage } }
  expect(await owner.ask('admin/performance/handle/', again)).toEqual({ code: 1, data: '已有相同的待启用规则' })
  await start(first)
  const edited = { ...own, ...waiter, id: first }
  const refused = { code: 1, data: '规则已生效过，请复制后另存' }
  expect(await owner.ask('admin/performance/handle/', edited)).toEqual(refused)

  // One that is to follow takes its turn only if it stays.
  const second = await save(waiter)
  const tomorrow = dayjs().add(1, 'day')
  const endOf = async (id: number) => (await owner.call('admin/performance/view/', { id })).end_time
  await start(second, tomorrow.format('YYYY-MM-DD HH:mm:00'))
  expect(await endOf(first)).toBe(tomorrow.startOf('minute').unix())
  await stop(second)
  expect([await endOf(first), await are(ruleState.running)]).toEqual([0, [first]])
  await start(second)
  expect([await are(ruleState.running), await are(ruleState.stopped)]).toEqual([[second], [first]])

  // Guests are paid besides; a station by amount or by number.
  const guests = await save({ ...waiter, type: ruleMeasure.guests, rules: { 0: { bonus: 1, ratio: 0 } } })
  const station = { stall_id: idOf('热菜'), stall_rules: { [idOf('孙磊')]: 100 } }
  const byAmount = await save(station)
  const byNumber = await save({ ...station, type: ruleMeasure.dishes, rules: { 0: { bonus: 1, ratio: 0 } } })
  for (const id of [guests, byAmount, byNumber]) await start(id)
  expect(await are(ruleState.running)).toEqual([second, guests, byNumber])

  // A station that is gone ends its rules, and stays for what was sold and earned there.
  const waiting = await save({ ...station, rules: { 5000: percentage } })
  shop.sql.run`update performance_terms set start_time = start_time - 60`
  shop.sql.run`update dishes set stall_id = null`
  shop.sql.run`update staff set stall_id = null`
  await owner.call('manager/stalls/del/', { id: station.stall_id })
  expect((await owner.call('manager/stalls/index/', {})).map(({ name }) => name)).not.toContain('热菜')
  expect([await are(ruleState.running), await are(ruleState.waiting)]).toEqual([[second, guests], []])
  expect(await owner.call('admin/performance/view/', { id: byNumber })).toMatchObject({ stall_name: '热菜' })
  expect(await owner.ask('admin/performance/view/', { id: waiting })).toMatchObject({ code: 1 })
  const restart = await owner.ask('admin/performance/enable/', { id: byNumber, start_time: 0 })
  expect(restart.data).toBe('该档口已删除，请重新选择')
})

test('people read what they earn by: their own rule in place of their position’s', async () => {
  const { phone, owner, idOf, save, start } = fresh()
  const [waitress, other] = [phone('fuwuyuan'), phone('huangli')]
  const position = await save({ department_id: idOf('服务员') })
  await start(position)
  const last = await save({ employee_id: [String(waitress.id), String(phone('heting').id)] })
  const theirs = last - 1
  await start(theirs)

  const read = async ({ call }: typeof waitress) => (await call('my/performance/', {})).map(({ id }) => id)
  expect([await read(waitress), await read(other), await read(phone('chushi'))]).toEqual([[theirs], [position], []])
  expect(await owner.call('admin/performance/query/', { employee_id: waitress.id, department_id: 0 })).toMatchObject({
    current: [{ id: theirs, employee_name: '王小芳', rules: '{"3000":{"bonus":5,"ratio":1,"aim":3000}}' }],
    future: [],
  })
  const heting = { employee_id: phone('heting').id, is_global: ruleScope.own }
  expect(await owner.call('admin/performance/query/', heting)).toMatchObject({
    current: [{ id: position }],
    future: [{ id: last }],
  })
  expect(await other.ask('admin/performance/query/', heting)).toMatchObject({ code: 1 })
})
