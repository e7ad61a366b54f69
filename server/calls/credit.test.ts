/*
 * Follows one order from an open table onto a customer's account, and checks the limit, the closed
 * account, the figures of the shop and who may see or delete accounts. The account is changed
 * between attempts, so the order of the steps matters.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { orderById } from '../shop/orders/orders.ts'
import { putOnAccount } from '../shop/books/credit.ts'
import { findStaff } from '../shop/people/staff.ts'
import { checkoutTable } from '../testing/checkout.ts'

test('an order on account closes, is owed and no income, within the customer’s limit', async () => {
  const table = await checkoutTable()
  const { shop, phone, order_id } = table
  await table.order({ 宫保鸡丁: 1, 可乐: 3 })
  const accountant = phone('caiwu')
  const customer = {
    id: '',
    name: '锦江物业',
    mobile: '+86 130-0000 0000',
    limits: '53.99',
    discount: '90',
    status: '0',
  } as const
  for (const wrong of [{ name: '' }, { mobile: '12' }, { limits: '' }, { discount: 101 }, { discount: 8.8 }])
    expect(await accountant.ask('manager/charge/handle/', { ...customer, ...wrong })).toMatchObject({ code: 1 })
  await accountant.call('manager/charge/handle/', customer)

  const today = dayjs().format('YYYY-MM-DD')
  const days = { start: today, end: today }
  const list = () => accountant.call('manager/charge/index/', days)
  // The number was entered with country code, dash and space, and is kept as its eleven digits.
  const { id, mobile } = (await list()).data[0]!
  expect(mobile).toBe('13000000000')
  const acting = { ...shop, staff: findStaff(shop, accountant.id, 1)!, session: '' }
  // Called directly, inside a transaction, and kept as a function so that the same order can be
  // tried again after each change to the account.
  const put = () => shop.transaction(() => putOnAccount(acting, orderById(shop, order_id), id))
  // 60 less a tenth
  expect(put).toThrow('额度')
  // The limit now equals the 54 owed, which is enough, but the account is closed, so the refusal
  // changes. The discount isn't sent and still applies afterwards.
  await accountant.call('manager/charge/handle/', { id, limits: 54, status: 1 })
  expect(put).toThrow('关闭')
  await accountant.call('manager/charge/handle/', { id, status: 0 })
  const figures = () => phone('laoban').call('finance/statistics/table/', { type: 0 })
  // Taken before the order goes on account, as the comparison below needs the earlier amounts.
  const { flow, wait, receipt } = await figures()
  put()
  // The tenth was left off, and nothing has come in.
  expect(await figures()).toMatchObject({ flow, wait: wait - 6, receipt })

  expect((await list()).num).toEqual({ count: 1, sum: 54, people: 1 })
  expect(await accountant.call('manager/charge/orders/', { ...days, account_id: id })).toMatchObject({
    num: { count: 1, sum: 54 },
    data: [{ table: 'A05', room_id: table.id, employee_name: '赵敏', sum: '54.00' }],
  })
  expect(await phone('fuwuyuan').ask('manager/charge/index/', days)).toMatchObject({ code: 1 })
  expect(await phone('shouyin').ask('manager/charge/del/', { id })).toMatchObject({ code: 1 })
})
