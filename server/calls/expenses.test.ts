/*
 * Follows one expense through filing, refusal, taking back and the later departure of the people
 * it names. The steps build on each other: the first expense must be decided before the same one
 * can be filed again, and its id is used to the end. Four phones play the applicant, the approver,
 * another manager and the colleague who gets a copy.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

test('an expense is decided once, by the manager it names, and read by nobody else', async () => {
  const { phone } = testShop()
  const [cook, chef, owner, waiter] = ['chushi', 'chushizhang', 'laoban', 'fuwuyuan'].map((name) => phone(name))
  // Also the latest day an expense may carry; tomorrow is among the refusals below.
  const today = dayjs().format('YYYY-MM-DD')
  const expense = {
    title: '香菜',
    datetime: today,
    sum: '8.5',
    content: '葱'.repeat(8000),
    pics: ['a', 'b'],
    approver_id: chef!.id,
    cc_id: waiter!.id,
  }
  // Each entry spoils one field of a valid expense, so a refusal can only come from that field.
  const refused = [
    { ...expense, title: ' ' },
    { ...expense, datetime: '' },
    { ...expense, datetime: dayjs().add(1, 'day').format('YYYY-MM-DD') },
    { ...expense, sum: '' },
    { ...expense, pics: Array.from({ length: 11 }, String) },
    { ...expense, approver_id: '' },
    // A colleague, and one who works in no store of this phone
    { ...expense, approver_id: waiter!.id },
    { ...expense, cc_id: 999 },
  ]
  for (const wrong of refused) expect(await cook!.ask('expense/apply/', wrong)).toMatchObject({ code: 1 })
  // The chef is the approver named in it, and nobody may approve their own expense.
  expect(await chef!.ask('expense/apply/', expense)).toMatchObject({ code: 1, data: '请选择本人以外的管理人员审批' })
  const approvers = await chef!.call('account/index/', { approvers: true, nopage: 1 })
  expect((approvers as { name: string }[]).map(({ name }) => name)).toEqual(['陈志强', '吴静', '林秀英', '周建国'])

  await cook!.call('expense/apply/', expense)
  // Another approver and no copy still make it the same expense, so a second manager can't be
  // asked while the first one decides.
  const twice = { ...expense, approver_id: owner!.id, cc_id: '' } as const
  expect((await cook!.ask('expense/apply/', twice)).data).toBe('这笔报销正在审批，另一笔请写明区别')
  const [filed] = (await cook!.call('expense/', {})).data
  const { id } = filed!
  // The sum was filed as 8.5 and comes back as text with two decimals.
  expect(await chef!.call('expense/view/', { id })).toMatchObject({
    sum: '8.50',
    pics: ['a', 'b'],
    status: 1,
    approver: { id: chef!.id },
    cc: { id: waiter!.id },
  })
  // An empty status leaves the choice to the path: decided ones for the approver, all for whoever
  // gets a copy.
  const idsOf = async (who = chef!, path: 'expense/manage/' | 'expense/cc/' = 'expense/manage/', status: 1 | '' = '') =>
    (await who.call(path, { status })).data.map((row) => row.id)
  // While it waits, the approver finds it only by asking for status 1; the copy shows it at once.
  expect([await idsOf(chef, undefined, 1), await idsOf(), await idsOf(waiter, 'expense/cc/')]).toEqual([[id], [], [id]])

  expect(await owner!.ask('expense/view/', { id })).toMatchObject({ code: 1 })
  // The applicant, the reader of the copy and a manager not named in it: none of them may decide.
  for (const other of [cook!, waiter!, owner!])
    expect(await other.ask('expense/handle/', { id, status: 2 })).toMatchObject({ code: 1 })
  expect(await chef!.call('expense/handle/', { id, status: 3, remark: '拒绝通过' })).toBe('已拒绝')
  expect(await chef!.ask('expense/handle/', { id, status: 2 })).toMatchObject({ code: 1, data: '该申请已处理' })
  expect([await idsOf(chef, undefined, 1), await idsOf()]).toEqual([[], [id]])

  // Until then it can be taken back, by whoever filed it.
  expect(await cook!.ask('expense/rollback/', { id })).toEqual({ code: 1, data: '该申请已处理' })
  // The same expense is accepted now, since the first one no longer waits.
  await cook!.call('expense/apply/', expense)
  const again = (await cook!.call('expense/', {})).data[0]!
  expect(await chef!.ask('expense/rollback/', { id: again.id })).toMatchObject({ code: 1 })
  await cook!.call('expense/rollback/', { id: again.id })
  // What was taken back is gone from the list, while the rejected one stays. None of the refused
  // attempts left a row either.
  expect((await cook!.call('expense/', {})).data.map((row) => row.id)).toEqual([id])

  // Who has left, or manages nobody any more, can't be chosen for the next one.
  const named = async () => {
    const { approver, cc } = await cook!.call('expense/view/', { id })
    return [approver.gone, cc!.gone]
  }
  expect(await named()).toEqual([undefined, undefined])
  // The chef loses the managing position by moving to the cooks, the waiter the account; both
  // count as gone.
  const cooks = (await owner!.call('manager/department/index/', {})).find(({ name }) => name === '厨师')!
  await owner!.call('manager/account/charge/', { id: chef!.id, department_id: cooks.id })
  await owner!.call('manager/account/del/', { id: waiter!.id })
  expect(await named()).toEqual([1, 1])
})
