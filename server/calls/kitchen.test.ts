import { expect, test } from 'vitest'
import type { Dish } from '../../contract/kitchen.ts'
import type { PagedList } from '../../contract/reply.ts'
import { testShop } from '../testing.ts'

test('dishes come in pages or all at once, found by category, kind and words', async () => {
  const { call } = testShop().phone('chushizhang')
  const all = (await call('kitchen/dishes/index/', { nopage: 1 })) as Dish[]
  const { data, lastPage, total } = (await call('kitchen/dishes/index/', { page: 2 })) as PagedList<Dish>
  expect([data, lastPage, total]).toEqual([all.slice(10, 20), false, all.length])

  const find = async (filter: object) => (await call('kitchen/dishes/index/', { nopage: 1, ...filter })) as Dish[]
  const [dish] = all
  expect(await find({ class_id: dish!.classification_id, is_product: 0 })).toEqual(
    all.filter((other) => other.classification_id === dish!.classification_id && !other.is_product),
  )
  expect(await find({ key: dish!.name })).toContainEqual(dish)
  expect(await find({ key: dish!.abbr.toUpperCase(), class_id: '' })).toContainEqual(dish)
  expect(await find({ key: '没有这道菜' })).toEqual([])
})
