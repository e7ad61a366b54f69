/*
 * Plays a random evening in an in-memory database, then asks many pages for the same sums and
 * expects them to agree. `told` files the answers under a name for each figure, and the test holds
 * every list against its own first entry. The pages are read only after the last step, so that all
 * of them see the same state.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { evening } from '../../testing/evening.ts'

/**
 * Rounds because yuan are floats: 19.99 * 100 falls just short of 1999. A missing amount counts as
 * 0.
 */
const fen = (yuan: number | string | undefined) => Math.round(Number(yuan ?? 0) * 100)
/**
 * Each amount is rounded before it is added, so float errors can't pile up over a long list.
 */
const sum = (amounts: number[]) => amounts.reduce((all, amount) => all + fen(amount), 0)
/**
 * `random(6)` below picks from these, so the two have to change together.
 */
const staff = ['fuwuyuan', 'huangli', 'chushi', 'chushizhang', 'jingli', 'shouyin']

/** Each figure as every page tells it, in fen. */
async function told(phone: ReturnType<typeof evening>['phone'], now: number) {
  const { call } = phone('laoban')
  const today = dayjs.unix(now)
  const figures: Record<string, number[]> = {}
  for (const [type, unit] of [
    [0, 'day'],
    [2, 'month'],
    [3, 'year'],
  ] as const) {
    // Some pages take a type and a day, others the first and last day of the span; for `day` all
    // three dates are the same.
    const [day, start, end] = [today, today.startOf(unit), today.endOf(unit)].map((day) =>
      day.format('YYYY-MM-DD'),
    ) as [string, string, string]
    const home = await call('finance/statistics/index/', { type, day })
    const { data: range } = await call('manager/statistics/filters/', { start, end })
    const income = await call('finance/statistics/income/', { type, day })
    const report = await call('finance/statistics/table/', { type, day })
    const dishes = await call('finance/statistics/sales/', { type, day })
    const stations = await call('finance/statistics/stalls/', { type, day })
    const { statistics: orders } = await call('order/', { time: 3, start, end })
    const books = await call('finance/bills/list/', { date: 2, start, end })
    const { balance, wechat, alipay, saobei } = books.income
    // The fourth amount puts the turnover together again from what was received, left off and is
    // still owed.
    figures[`${unit}: turnover`] = [
      ...[fen(income.flow), fen(report.flow), fen(orders.sum), fen(report.receipt + report.discounts + report.wait)],
      ...[sum(dishes.map((dish) => dish.sum)), sum(stations.map((station) => station.sum))],
      sum(Object.values(income.bar)),
    ]
    // `total` includes what went on account, which is no receipt yet: of 100.5 with 26 on account,
    // 74.5 remain.
    figures[`${unit}: receipts`] = [
      ...[fen(income.receipts), fen(report.receipt), fen(orders.paid), fen(home.total - home.account)],
      ...[fen(range.total - range.account), sum([balance, wechat, alipay, saobei])],
    ]
    figures[`${unit}: profit`] = [fen(home.profit), fen(range.profit), fen(books.diff.profit.total)]
  }

  const month = today.format('YYYYMM')
  const wages = await Promise.all(
    ([0, 1, 2] as const).map((department) => call('admin/salary/index/', { month, type: '', department })),
  )
  const rows = wages.flatMap(({ data }) => data.data)
  figures['wages'] = [fen(wages[0]!.month), sum(rows.map((row) => row.sum))]
  for (const name of staff) {
    const { id, call } = phone(name)
    const { stats, bar } = await call('my/salary/', { type: 2 })
    const pay = await call('salary/', { month })
    const held = await call('my/dividends/', { period: 1, nopage: 1 })
    // Who has no row among the wages counts as 0 there, and so must have earned nothing on their
    // own pages.
    figures[`pay of ${name}`] = [
      ...[fen(stats.base + stats.bonus), fen(pay.month), sum(pay.list.flat().map((item) => item.sum))],
      fen(rows.find((row) => row.id === id)?.sum),
    ]
    figures[`dividends of ${name}`] = [
      ...[fen(bar.bonus), fen(held.sum.dividends_order + held.sum.dividends_recharge)],
      sum(held.data.map((entry) => entry.dividends)),
    ]
  }
  for (const id of [1, 4, 5, 10]) {
    const { info, data } = await call('member/history/', { id, nopage: 1 })
    // Entries with `matters` 2 are taken off: 100 and then 30 of these add up to a balance of 70.
    const changes = data.map(({ matters, change_val }) => (matters === 2 ? -change_val : change_val))
    figures[`card of ${id}`] = [fen((await call('member/view/', { id })).balance), fen(info.balance), sum(changes)]
  }
  return figures
}

test('after an evening of accidents each page tells the same sums, to the fen', async () => {
  // The seed is part of the failure message; given as SEED, it plays the same evening again.
  // Another call of `random` anywhere changes what follows it.
  const seed = Number(process.env.SEED ?? Math.floor(Math.random() * 1e6) + 1)
  const { act, phone, random, shop } = evening(seed, ':memory:')
  for (let step = 0; step < 400; step++) {
    await act()
    if (step % 20) continue
    // Somebody hands on what they earned, or a part of it.
    const [from, to] = [phone(staff[random(6)]!), phone(staff[random(6)]!)]
    const { data } = await from.call('my/dividends/', { period: 1, nopage: 1 })
    // More than 1 yuan, so that 0.37 is only a part of it. The pick may lie beyond the end of a
    // short list; then this round is skipped.
    const entry = data.filter(({ dividends }) => dividends > 1)[random(5)]
    if (!entry) continue
    const part = { employee_id: to.id, sum: 0.37 }
    if (random(2)) await from.ask('my/reallocate/', { id: [entry.id], to: to.id })
    else await from.ask('my/dividends/allocate/', { id: entry.id, to: [part] })
  }
  const figures = await told(phone, shop().now())
  // The expected lists repeat their first amount: [5, 5, 6] is held against [5, 5, 5], so the
  // difference shows which figure and which place in its list disagree.
  expect(figures, `SEED=${seed} repeats it`).toEqual(
    Object.fromEntries(
      Object.entries(figures).map(([name, [first, ...others]]) => [name, [first, ...others.map(() => first)]]),
    ),
  )
})
