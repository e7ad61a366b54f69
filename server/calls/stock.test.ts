import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { BodyOf, Calls } from '#contract/index.ts'
import { checkoutTable } from '../testing-checkout.ts'
import { testShop } from '../testing.ts'

test('a dish that nobody has counted never runs out; once somebody has, every portion counts', async () => {
  const base = testShop()
  const { order, cart, cashier, order_sn } = await checkoutTable({ base })
  const chef = base.phone('chushizhang')
  const { id } = cart({ 五常米饭: 1 })[0]!
  const left = async () => (await chef.call('dishes/index/', {})).find((dish) => dish.id === id)!.stocks
  const giveBack = async () => {
    const { dishes } = await cashier.call('order/view/', { order_sn })
    await cashier.call('order/back/', { id: dishes.at(-1)!.id })
  }
  await order({ 五常米饭: 120 })
  expect(await left()).toBe(100)
  await giveBack()
  expect(await left()).toBe(100)

  await chef.call('dishes/out/', { id, stocks: '100' })
  await order({ 五常米饭: 60 })
  await expect(order({ 五常米饭: 60 })).rejects.toThrow('余量不足：五常米饭（剩40碗）')
  await giveBack()
  expect(await left()).toBe(100)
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
