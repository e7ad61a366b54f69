import { expect, test } from 'vitest'
import { percent, quietMonth, yuan } from '../../testing/month.ts'

test('a commission or a mentor’s share far out of the ordinary is asked about once; the usual ones are not', async () => {
  const { shop, phone, owner, idOf, agree, serve } = quietMonth()
  const { sql } = shop
  const waiters = { department_id: idOf('departments', '服务员') }
  const inForce = () => sql.all`select rule_id from performance_terms where end_time is null`.length
  const write = async (rule: object) => {
    await owner.call('admin/performance/handle/', { is_global: 0, type: 0, rules: {}, ...rule })
    return sql.get<{ id: number }>`select max(id) as id from performance_rules`!.id
  }
  const start = (id: number) => owner.ask('admin/performance/enable/', { id, start_time: 0 })

  await agree({ ...waiters, rules: { 0: percent(1.2) } })
  const slip = await write({ ...waiters, rules: { 0: percent(80) } })
  expect(await start(slip)).toMatchObject({ code: 1, asks: true, data: '提成从1.2%升为80%，确定请再次启用' })
  expect(inForce()).toBe(1)
  expect((await start(slip)).data).toContain('启用成功，已停用“服务员”')
  // One's own rule takes the place of the position's as well.
  const hers = { employee_id: [phone('fuwuyuan').id] }
  await agree({ ...waiters, rules: { 0: percent(1.2) } })
  expect((await start(await write({ ...hers, rules: { 0: percent(12) } }))).data).toBe(
    '提成从1.2%升为12%，确定请再次启用',
  )
  for (const rules of [{ 0: percent(6) }, { 0: percent(1.5), 50000: yuan(2000) }])
    expect(await start(await write({ ...hers, rules }))).toMatchObject({ code: 0 })

  const cook = phone('chushi')
  const station = idOf('stalls', '热菜')
  sql.run`update dishes set stall_id = ${station} where name = '宫保鸡丁' and store_id = 1`
  await agree({ stall_id: station, stall_rules: { [cook.id]: 100 }, rules: { 0: percent(10) } })
  await serve({ 宫保鸡丁: 5 })
  const mentor = phone('chushizhang')
  const [dish] = (await owner.call('kitchen/dishes/list/', { id: mentor.id })).data
  const pair = { type: '1', mentor_id: mentor.id, mentee_id: cook.id, dishes: [dish!.id] }
  const share = (ratio: number) =>
    owner.ask('manager/mentor/relation/', { ...pair, ratio, start_time: '2027-04-01', end_time: '2027-06-30' })
  const earned = async () => (await mentor.call('my/salary/', { type: 2 })).bar.award
  expect((await share(50)).data).toBe('徒弟业绩的50%归师傅，目前即¥105.00，确定请再次保存')
  expect(await earned()).toBe(0)
  expect((await share(5)).data).toBe('添加成功')
  expect(await earned()).toBe(10.5)
  const [relation] = await mentor.call('employee/mentor/menteelist/', {})
  await owner.call('manager/mentor/terminate/', { id: relation!.id })
  // Meant all the same
  expect((await share(50)).data).toBe('添加成功')
})

test('whoever stops the last rule reads who earns nothing from then on', async () => {
  const { phone, owner, idOf, agree, comes } = quietMonth()
  const waiters = { department_id: idOf('departments', '服务员') }
  const hers = { employee_id: [phone('fuwuyuan').id] }
  const stop = (id: number, end_time: 0 | string = 0) => owner.call('admin/performance/disable/', { id, end_time })
  await agree({ ...waiters, rules: { 0: percent(1) } })
  const { id: second } = await agree({ ...waiters, rules: { 0: percent(2) } })
  const { id: own } = await agree({ ...hers, rules: { 0: percent(3) } })
  const { id: guests } = await agree({ ...waiters, type: 3, rules: { 0: yuan(1) } })
  // She earns by her position's again.
  expect(await stop(own)).toBe('停用成功')
  expect(await stop(second, '2027-04-30 23:59')).toBe('已设置定时停用，届时“服务员”没有订单分红规则')
  expect(await stop(second)).toBe('停用成功，“服务员”现在没有订单分红规则')
  // The picker opens on this minute, and that is over by the last of four taps.
  comes('2027-04-15 13:01:05')
  const minute = '2027-04-15 13:00:00'
  expect(await owner.call('admin/performance/enable/', { id: second, start_time: minute })).toBe('启用成功')
  await expect(stop(second, '2027-04-15 12:50:00')).rejects.toThrow('停用时间不能早于现在')
  expect(await stop(second, minute)).toBe('停用成功，“服务员”现在没有订单分红规则')
  expect(await stop(guests)).toBe('停用成功，“服务员”现在没有客流量分红规则')
})
