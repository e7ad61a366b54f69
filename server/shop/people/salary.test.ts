import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { testShop } from '../../testing.ts'

type Salary = Record<string, number | ''>

/** Somebody new, hired at a moment, and what they are paid for a month */
async function colleague(moment: string) {
  vi.setSystemTime(moment)
  const { shop, phone } = testShop()
  const { call } = phone('laoban')
  const comes = (moment: string) => void (shop.now = () => dayjs(moment).unix())
  comes(moment)
  const person = { name: '小林', phone: '13900000055', pwd: '654321' }
  const hire = () => call('manager/account/handle/', person)
  expect(await hire()).toBe('添加成功')
  const { id } = shop.sql.get<{ id: number }>`select max(id) as id from accounts`!
  shop.sql.run`update accounts set username = 'xiaolin' where id = ${id}`
  const agreed = async () => (await call('manager/account/view/', { id })).salary_data!.list
  const agree = (salary: Salary) => call('manager/account/charge/', { id, salary })
  const paidFor = async (month: string) =>
    (await phone('xiaolin').call('my/salary/', { type: 2, day: `${month}-01` })).stats.base
  const began = (entry_time: string) => call('manager/account/handle/', { id, entry_time })
  return { shop, call, phone, id, comes, hire, agreed, agree, paidFor, began }
}

test('pay begins with the first day of work, also where that is put right later', async () => {
  const { agreed, agree, began, comes, paidFor } = await colleague('2026-12-26 12:00')
  // What the page offers to fill in
  expect(await agreed()).toEqual({ 0: 0 })
  await agree({ 0: 4000 })
  await began('2026-12-01')
  comes('2027-01-02 12:00')
  expect(await paidFor('2026-12')).toBe(4000)
  await began('2026-12-17')
  expect(await paidFor('2026-12')).toBeCloseTo((4000 * 15) / 31)
})

test('wages are paid after the month: what counts from a day of it can still be said, a new sum leaves it alone', async () => {
  const { agree, began, comes, paidFor } = await colleague('2026-10-01 12:00')
  await began('2026-10-01')
  await agree({ 0: 3100 })
  comes('2027-01-02 12:00')
  const months = () => Promise.all(['2026-11', '2026-12', '2027-01'].map(paidFor))
  const [kept, saved] = ['保存成功，以前月份的底薪不变', '保存成功']
  const january = (sum: number) => expect.closeTo((sum * 2) / 31)
  const cases: [Salary, string, number, number][] = [
    [{ 0: 3100, '2026-12-01': 6200 }, saved, 6200, 6200],
    [{ 0: 3100, '2026-12-17': 6200 }, saved, 4600, 6200],
    // The day was wrong, and so was all of it.
    [{ 0: 3100, '2026-12-30': 6200 }, saved, 3300, 6200],
    [{ 0: 3100, '2026-12-30': '' }, saved, 3100, 3100],
    [{ 0: 3100, '2026-12-01': 6200 }, saved, 6200, 6200],
    // Neither a sum on an older row nor a day of a month before tells anything about those that are over.
    [{ 0: 9300 }, kept, 6200, 9300],
    [{ 0: 3100, '2026-11-01': 9300 }, kept, 6200, 9300],
  ]
  for (const [salary, said, december, now] of cases) {
    expect([salary, await agree(salary)]).toEqual([salary, said])
    expect([salary, ...(await months())]).toEqual([salary, 3100, december, january(now)])
  }
})

test('whoever is hired again after a slip has to be given anew what went with the job', async () => {
  const { call, id, hire } = await colleague('2026-12-26 12:00')
  await call('manager/account/del/', { id })
  expect(await hire()).toBe('添加成功，请重新设置岗位、桌台、个人绩效和师徒')
  await call('manager/account/del/', { id })
  const again = call('manager/account/handle/', { name: '小林', phone: '13900000055' })
  expect(await again).toBe('小林已加入本店，登录用原密码，请重新设置岗位、桌台、个人绩效和师徒')
})
