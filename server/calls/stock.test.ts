import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { BodyOf, Calls } from '../../contract/index.ts'
import { testShop } from '../testing.ts'

test('a category belongs to the store of the session, and stays while it holds dishes', async () => {
  const { phone } = testShop()
  const [chef, owner, waiter] = [phone('chushizhang'), phone('laoban', 2), phone('fuwuyuan')]
  const add = (who: typeof chef, name: string) => who.ask('kitchen/category/handle/', { name, store_id: 1, type: '0' })
  expect(await add(waiter, '时令')).toEqual({ code: 1, data: '您没有权限执行此操作' })
  expect(await add(chef, ' ')).toEqual({ code: 1, data: '请输入类别名称' })
  expect(await add(owner, '时令')).toMatchObject({ code: 0 })
  const list = async (who: typeof chef) => (await who.call('kitchen/category/index/', { page: 1, pagesize: 100 })).data
  expect(await list(chef)).not.toContainEqual(expect.objectContaining({ name: '时令' }))
  const [first, ...rest] = await list(owner)
  expect(rest.at(-1)).toMatchObject({ name: '时令', store_id: 2 })

  const remove = (who: typeof chef, id: number) => who.ask('kitchen/category/del/', { id })
  expect((await remove(owner, first!.id)).data).toMatch(/^该类别下还有\d+个菜品，不能删除$/)
  expect(await remove(chef, rest.at(-1)!.id)).toEqual({ code: 1, data: '没有找到该类别' })
  expect(await remove(owner, rest.at(-1)!.id)).toMatchObject({ code: 0 })
})

test('who changes what is left of a dish stands in the log, the latest first', async () => {
  const { phone } = testShop()
  const chef = phone('chushizhang')
  const [dish] = await chef.call('dishes/index/', { all: 1 })
  const set = (stocks: string) => chef.ask('dishes/out/', { id: dish!.id, stocks })
  for (const wrong of ['', '-1', '多', '1.234']) expect(await set(wrong)).toMatchObject({ code: 1 })
  for (const stocks of ['0', '2.5']) expect(await set(stocks)).toMatchObject({ code: 0 })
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
