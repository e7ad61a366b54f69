/*
 * Runs the bookkeeping calls as phones of different staff send them, with each test on its own
 * test shop: bills and their categories, doubtful bills, the figures of a month, and prize money.
 * A refusal is read through ask, which returns the whole reply with its code, while call hands
 * over the contents of a success. Steps within a test build on each other: a category has to exist
 * before a bill can be booked on it, and the totals at the end are made up of the bills accepted
 * before.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { billColors, rewardKind } from '#contract/codes.ts'
import { addReward } from '../shop/pay/rewards.ts'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

test('bills stand on the side of their category, and outlive it', async () => {
  const { phone } = testShop()
  const accountant = phone('caiwu')
  const today = dayjs().format('YYYY-MM-DD')
  const category = { name: '房租', color: billColors[0]!, type: 0, bill_type: -1 } as const
  await accountant.call('finance/billscategory/handle/', { ...category, id: '' })
  await accountant.call('finance/billscategory/handle/', { ...category, name: '返利', bill_type: 1 })
  // Each side has its own names.
  expect(await accountant.ask('finance/billscategory/handle/', { ...category, id: '' })).toMatchObject({
    data: '已有同名的分类',
  })
  // The reply is keyed by the side that was asked for, -1 for expenses and 1 for income, hence the
  // index after the call.
  const [rent] = (await accountant.call('finance/billscategory/index/', { type: -1 }))[-1]!
  const [rebate] = (await accountant.call('finance/billscategory/index/', { type: 1 }))[1]!

  const bill = { category_id: rent!.id, type: -1, sum: '0.1', bill_date: today, remark: '' } as const
  const refused = [
    { ...bill, type: 1 as const },
    { ...bill, category_id: '' },
    { ...bill, bill_date: '' },
    { ...bill, bill_date: dayjs().add(1, 'day').format('YYYY-MM-DD') },
    { ...bill, sum: '0.125' },
    { ...bill, sum: '-5' },
    { ...bill, sum: '0' },
  ]
  // Each entry breaks one rule: wrong side, no category, no date, a day still to come, a third
  // decimal, a negative sum, zero. Were one of them stored, the totals below would be off.
  for (const wrong of refused) expect(await accountant.ask('finance/bills/handle/', wrong)).toMatchObject({ code: 1 })
  // Added as floating point numbers these two make 0.30000000000000004, so the '0.30' and 0.7
  // expected below also check the rounding.
  for (const sum of ['0.1', '0.2']) await accountant.call('finance/bills/handle/', { ...bill, sum })
  await accountant.call('finance/bills/handle/', { ...bill, category_id: rebate!.id, type: 1, sum: 1 })
  // Lies outside the current month, so the cash book asked without dates leaves it out. It is also
  // the last day of the range asked at the end, which shows that the end day is included.
  await accountant.call('finance/bills/handle/', { ...bill, sum: 9, bill_date: '2020-05-31' })
  // It can't change sides, and other stores don't see it.
  const moved = { ...rent!, bill_type: 1 as const }
  expect(await accountant.ask('finance/billscategory/handle/', moved)).toMatchObject({ code: 1 })
  expect((await phone('laoban', 2).call('finance/billscategory/index/', { type: -1 }))[-1]).toEqual([])

  await accountant.call('finance/billscategory/del/', { id: rent!.id })
  // A removed category takes no new bills, yet those already booked keep its name and colour in
  // the cash book.
  expect(await accountant.ask('finance/bills/handle/', bill)).toMatchObject({ code: 1 })
  const { sum, data } = await accountant.call('finance/bills/index/', {})
  expect(sum).toEqual({ 0: 0.7, 1: '1.00', '-1': '0.30' })
  expect(data.map(({ category_name, color, type, sum }) => [category_name, color, type, sum])).toEqual([
    ['返利', billColors[0], 1, 1],
    ['房租', billColors[0], -1, 0.2],
    ['房租', billColors[0], -1, 0.1],
  ])
  // Made anew, it is the old one, with its bills.
  await accountant.call('finance/billscategory/handle/', { ...category, color: billColors[1]!, id: '' })
  // The spread of rent includes its id, so this fails if saving the same name again makes a second
  // category instead of bringing back the removed one with the new colour.
  const [again, ...others] = (await accountant.call('finance/billscategory/index/', { type: -1 }))[-1]!
  expect([again, others]).toEqual([{ ...rent, color: billColors[1] }, []])

  const may = { start: '2020-05-01', end: '2020-05-31' }
  expect((await accountant.call('finance/bills/index/', may)).sum['-1']).toBe('9.00')
  expect(await phone('shouyin').ask('finance/bills/index/', {})).toMatchObject({ code: 1 })
})

test('a bill that nobody could correct is asked about where it looks like a slip', async () => {
  const { phone } = testShop()
  const [accountant, owner] = [phone('caiwu'), phone('laoban')]
  const category = { name: '房租', color: billColors[0]!, type: 0, bill_type: -1, id: '' } as const
  for (const name of ['房租', '工资']) await accountant.call('finance/billscategory/handle/', { ...category, name })
  const [rent, wages] = (await accountant.call('finance/billscategory/index/', { type: -1 }))[-1]!.slice(-2)
  const bill_date = dayjs().format('YYYY-MM-DD')
  const book = async (who: typeof owner, { id }: { id: number }, sum: string) =>
    (await who.ask('finance/bills/handle/', { category_id: id, type: -1, sum, bill_date, remark: '' })).data

  expect(await book(accountant, rent!, '41577.00')).toBe('记账成功')
  // 4157700 is a hundred times the highest rent so far, as if the decimal point had been missed.
  // The bill is not booked at this point; only sending it again would do that.
  const point = '“房租”最多记过¥41577.00，这笔是¥4157700.00，确定请再次记账'
  expect(await book(accountant, rent!, '4157700')).toBe(point)
  const twice = '吴静已记过当天的“房租”¥41577.00，确定请再次记账'
  // The same category, day and sum from a second person is asked about once, and the identical
  // call sent again goes through. The two calls must run one after the other.
  expect([await book(owner, rent!, '41577'), await book(owner, rent!, '41577')]).toEqual([twice, '记账成功'])
  // Ten times the highest rent so far passes without a question, so the limit lies somewhere above
  // ten and no higher than a hundred times.
  expect(await book(accountant, rent!, '415770')).toBe('记账成功')

  // Five equal wages, a first bill, and ten times a small sum are nothing out of the ordinary.
  for (const sum of ['5000', '5000', '5000', '9999.99']) expect(await book(accountant, wages!, sum)).toBe('记账成功')
  // Just under ten times the 9999.99 before it. The repeated 5000 passed as well, because there
  // one person booked them all, unlike the rent that two people entered.
  expect(await book(owner, wages!, '99999')).toBe('记账成功')
})

test('a month added up by hand is the same in statistics, profit chart and dashboard', async () => {
  const base = testShop()
  const { shop, phone } = base
  // The middle of a month, in which nobody has eaten yet; the one before it has but a bill.
  const now = dayjs().add(2, 'month').date(10).startOf('day').hour(12)
  // Has to be moved before the table is opened and the bills are booked. Both take their day from
  // this clock, and a bill dated after it would be refused.
  shop.now = () => now.unix()
  const [today, owner, accountant] = [now.format('YYYY-MM-DD'), phone('laoban'), phone('caiwu')]
  const table = await checkoutTable({ base })
  await table.order({ 宫保鸡丁: 1, 可乐: 1 })
  await table.pay(customer.pays)
  await table.checkout()

  // Each row holds name, side and type. The bills below refer to the categories by ids 1 to 3, so
  // they rely on this order of creation.
  const categories = [
    ['房租', -1, 0],
    ['奖金', -1, 1],
    ['返利', 1, 1],
  ] as const
  for (const [name, bill_type, type] of categories)
    await accountant.call('finance/billscategory/handle/', { id: '', name, color: billColors[0], bill_type, type })
  const bills: [category: number, day: string, sum: number][] = [
    [1, today, 20],
    [2, now.date(1).format('YYYY-MM-DD'), 5.5],
    [3, today, 2],
    [1, now.subtract(1, 'month').date(2).format('YYYY-MM-DD'), 10],
    // Not as much of that month had gone by.
    [1, now.subtract(1, 'month').date(20).format('YYYY-MM-DD'), 700],
    [1, now.subtract(1, 'year').format('YYYY-MM-DD'), 40],
  ]
  for (const [category_id, bill_date, sum] of bills)
    await accountant.call('finance/bills/handle/', {
      category_id,
      type: categories[category_id - 1]![1],
      sum,
      bill_date,
    })

  const [income, expense] = [48 + 2, 25.5]
  const profit = income - expense
  const asked = { date: 0, start: today, end: '', aim: 0, income: 1 } as const
  const month = await accountant.call('finance/bills/list/', asked)
  // Ten days have gone by, so the averages are 50 / 10 and 25.5 / 10. The ratios compare up to
  // noon: expenses are 20 / 2 + 5.5 = 15.5 against 10, which is 55% more. Income so far is 48 + 2
  // / 2 = 49, so profit is 33.5 against -10, a rise of 43.5 or 435%. Income had nothing to compare
  // with and shows 100.
  expect(month).toMatchObject({
    average_in: '5.00',
    average_out: '2.55',
    count_in: 1,
    count_out: 2,
    out: [20, 5.5],
    diff: {
      // At noon half of today's bills count, against the ten of a month ago.
      in: { total: '50.00', ratio: 100 },
      out: { total: '25.50', ratio: 55 },
      profit: { total: '24.50', ratio: 435 },
    },
    income: { wechat: 48, cash: 0, other: 0, balance: 0, bill: 2, sum: income },
    list: {
      '-1': [[{ category_name: '房租', ratio: 0, sum: '20.00' }], [{ category_name: '奖金', ratio: 100, sum: '5.50' }]],
      1: [[], [{ category_name: '返利', sum: '2.00' }]],
    },
  })
  // A year ago the shop had bills, but no guests yet.
  const againstYear = async () => (await accountant.call('finance/bills/list/', { ...asked, aim: 1 })).diff.out.ratio
  expect(await againstYear()).toBe(0)
  // Moves one order back to before the day of comparison, so that the shop counts as open a year
  // ago.
  shop.sql.run`
    update orders set start_time = ${now.subtract(13, 'month').unix()} where id = (select min(id) from meals)`
  // Half of the 40 booked on the same day a year ago is 20, and 15.5 against 20 is 22.5% less.
  expect(await againstYear()).toBe(-22.5)

  const dashboard = await owner.call('finance/statistics/index/', { type: 2, day: today })
  expect(dashboard).toMatchObject({ profit, cost: expense, cost_grown: 55 })
  const range = { start: now.startOf('month').format('YYYY-MM-DD'), end: today }
  expect((await owner.call('manager/statistics/filters/', range)).data).toMatchObject({ profit, cost: expense })
  // Eleven months back plus the current one makes twelve bars. The bill of 40 from a year ago
  // falls just before the range.
  const { bar, data } = await owner.call('manager/statistics/profit/', {
    start: now.subtract(11, 'month').startOf('month').format('YYYY-MM-DD'),
    end: now.endOf('month').format('YYYY-MM-DD'),
  })
  expect(Object.keys(bar)).toHaveLength(12)
  expect(bar[now.format('YYYYMM')]).toEqual({ total: income, profit })
  expect(data.profit).toBeCloseTo(Object.values(bar).reduce((sum, month) => sum + month.profit, 0))
  for (const path of ['finance/bills/list/', 'manager/statistics/profit/'] as const)
    expect(await phone('xinren').ask(path, { ...asked, end: today })).toMatchObject({ code: 1 })
})

test('prizes count where they were won, whoever has them now', async () => {
  const { shop, phone } = testShop()
  const [cook, other] = [phone('chushi'), phone('majun')]
  // addReward is called directly and not through a phone, so the acting staff member has to be put
  // on the shop by hand.
  const acting = { ...shop, staff: { id: 1, store_id: 1 } }
  const won = addReward(acting, { kind: rewardKind.ranking, employee_id: cook.id, sum: 100_00, ranking: 1 })
  addReward(acting, { kind: rewardKind.duel, employee_id: other.id, sum: 30_00, ranking: 1 })
  await cook.call('my/dividends/allocate/', { id: Number(won), to: [{ employee_id: other.id, sum: 40 }] })
  const today = dayjs().format('YYYY-MM-DD')
  // The first list holds rankings, the second duels. Rewards are added in cents, 100_00 being 100,
  // and the 40 passed on moves nothing here: the sums stay 100 and 30, not 60 and 70.
  expect(await phone('caiwu').call('finance/bills/incentive/', { start: today, end: today })).toEqual({
    result: [[{ title: '第1名', count: 1, sum: 100 }], [{ title: '第1名', count: 1, sum: 30 }]],
    total: { ranking: 100, pk: 30 },
  })
})
