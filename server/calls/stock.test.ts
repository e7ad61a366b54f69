import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { BodyOf, Calls } from '#contract/index.ts'
import { checkoutTable } from '../testing-checkout.ts'
import { testShop } from '../testing.ts'

/** What is done, and what is left then as the menu shows it, or why it was refused. */
type Step = ['set' | 'order', number, left: number | string] | ['back', left: number]

test.for<[rule: string, ...steps: Step[]]>([
  [
    'a dish that nobody has counted never runs out; once somebody has, every portion counts',
    ['order', 120, 100],
    ['back', 100],
    ['set', 100, 100],
    ['order', 60, 40],
    ['order', 60, '余量不足：五常米饭（剩40碗）'],
    ['back', 100],
  ],
  [
    'a dish that nobody counts is out of stock for a while, and then sold as before',
    ['set', 0, 0],
    ['order', 1, '余量不足：五常米饭（剩0碗）'],
    ['set', 0, 0],
    ['set', 100, 100],
    ['order', 120, 100],
  ],
  [
    'any other number is one that somebody has counted',
    ['set', 0, 0],
    ['set', 30, 30],
    ['order', 30, 0],
    ['set', 100, 100],
    ['order', 1, 99],
  ],
])('%s', async ([, ...steps]) => {
  const base = testShop()
  const { order, cart, cashier, order_sn } = await checkoutTable({ base })
  const chef = base.phone('chushizhang')
  const { id } = cart({ 五常米饭: 1 })[0]!
  const act = {
    set: (stocks = 0) => chef.call('dishes/out/', { id, stocks: String(stocks) }),
    order: (num = 0) => order({ 五常米饭: num }),
    back: async () => {
      const { dishes } = await cashier.call('order/view/', { order_sn })
      await cashier.call('order/back/', { id: dishes.at(-1)!.id })
    },
  }
  const outcomes = []
  for (const [what, amount] of steps) {
    const refused = await act[what](Number(amount)).then(
      () => '',
      ({ message }: Error) => message,
    )
    outcomes.push(refused || (await chef.call('dishes/index/', {})).find((dish) => dish.id === id)!.stocks)
  }
  expect(outcomes).toEqual(steps.map((step) => step.at(-1)))
})

test('who says what is left after a colleague did is told of it once; what was sold meanwhile is no news', async () => {
  const base = testShop()
  const [cook, chef] = [base.phone('chushi'), base.phone('chushizhang')]
  const { order, cart } = await checkoutTable({ base })
  const { id } = cart({ 宫保鸡丁: 1 })[0]!
  const read = async () => (await chef.call('dishes/index/', {})).find((dish) => dish.id === id)!
  const { stock_change } = await read()
  await cook.call('dishes/out/', { id, stocks: '0', stock_change })
  await expect(chef.call('dishes/out/', { id, stocks: '90', stock_change })).rejects.toThrow('孙磊刚改过，现剩0')
  expect((await read()).stocks).toBe(0)
  await chef.call('dishes/out/', { id, stocks: '90', stock_change })
  const later = await read()
  await order({ 宫保鸡丁: 1 })
  await cook.call('dishes/out/', { id, stocks: '10', stock_change: later.stock_change })
})

test('who changes what is left of a dish stands in the log, the latest first', async () => {
  const { phone } = testShop()
  const chef = phone('chushizhang')
  const [dish] = await chef.call('dishes/index/', { all: 1 })
  const set = (stocks: string) => chef.ask('dishes/out/', { id: dish!.id, stocks })
  for (const wrong of ['', '-1', '多', '1.234']) expect(await set(wrong)).toMatchObject({ code: 1 })
  for (const stocks of ['0', '2.5', '2.50']) expect(await set(stocks)).toMatchObject({ code: 0 })
  expect(await chef.call('dishes/log/', { page: 1, pagesize: 15 })).toMatchObject({
    data: [{ dishes_name: dish!.name, stock_diff: 2.5, name: '刘大勇' }, { stock_diff: -dish!.stocks }],
    lastPage: true,
    total: 2,
  })

  const { id } = ((await chef.call('account/index/', { nopage: 1, name: '刘大勇' })) as { id: number }[])[0]!
  const today = dayjs().format('YYYY-MM-DD')
  const yesterday = dayjs().subtract(1, 'day').format('YYYY-MM-DD')
  const filters: [BodyOf<Calls['dishes/log/']>, number][] = [
    [{ start: today, end: today, employee_id: id }, 2],
    [{ employee_id: id + 1 }, 0],
    [{ end: yesterday }, 0],
  ]
  for (const [filter, total] of filters) expect(await chef.call('dishes/log/', filter)).toMatchObject({ total })
})
