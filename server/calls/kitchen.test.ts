/*
 * Runs the kitchen calls from phones of a test shop, so rights, checks of the form and stored data
 * are tried together. call gives the data of a reply, while ask gives the whole reply with its
 * code, which the refusals are compared with. Steps within a test build on each other, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import type { Dish } from '#contract/kitchen.ts'
import type { PagedList } from '#contract/reply.ts'
import { searchKeys } from '../shop/menu/pinyin.ts'
import { testShop } from '../testing.ts'

test('dishes come in pages or all at once, found by category, kind and words', async () => {
  const { call } = testShop().phone('chushizhang')
  const all = (await call('kitchen/dishes/index/', { nopage: 1 })) as Dish[]
  const page = async (page: number) => (await call('kitchen/dishes/index/', { page })) as PagedList<Dish>
  const [first, second] = [await page(1), await page(2)]
  // Pages hold ten dishes, so a second page that is not the last needs more than twenty dishes in
  // the test shop.
  expect(second).toMatchObject({ lastPage: false, total: all.length })
  // What is new leads, then they stand as on the menu.
  const paged = [...first.data, ...second.data].map(({ id }) => id)
  // A dish counts as new if it is paged before the first dish of the menu. With the menu A B C D
  // and the pages D A B, D is new and A B is left to compare.
  const isNew = (id: number) => paged.indexOf(id) < paged.indexOf(all[0]!.id)
  const menu = all.map(({ id }) => id).filter((id) => !isNew(id))
  expect(paged.filter((id) => !isNew(id))).toEqual(menu.slice(0, paged.length - paged.filter(isNew).length))

  const find = async (filter: object) => (await call('kitchen/dishes/index/', { nopage: 1, ...filter })) as Dish[]
  const [dish] = all
  // Zero has to work as a filter here and not pass for a missing value.
  expect(await find({ class_id: dish!.classification_id, is_product: 0 })).toEqual(
    all.filter((other) => other.classification_id === dish!.classification_id && !other.is_product),
  )
  expect(await find({ key: dish!.name })).toContainEqual(dish)
  expect(await find({ key: dish!.abbr.toUpperCase(), class_id: '' })).toContainEqual(dish)
  expect(await find({ key: '没有这道菜' })).toEqual([])
  await call('kitchen/dishes/update/', { id: dish!.id, type: 1 })
  const ids = (dishes: Dish[]) => dishes.map(({ id }) => id)
  expect(ids(await find({ is_show: 0 }))).toEqual(ids(all).filter((id) => id !== dish!.id))
  expect(ids(await find({ is_show: 1 }))).toEqual([dish!.id])
  // It stands last on the screen, too: no further page pushes it on.
  expect((await page(Math.ceil(all.length / 10))).data.at(-1)!.id).toBe(dish!.id)
  // The ü of 绿 is typed as v, and Latin letters stay in the key in lower case.
  expect(searchKeys('绿豆沙A')).toEqual({ pinyin: 'lvdoushaa', abbr: 'ldsa' })
})

test('a category belongs to the store of the session, and stays while it holds dishes', async () => {
  const { phone } = testShop()
  const [chef, owner, waiter] = [phone('chushizhang'), phone('laoban', 2), phone('fuwuyuan')]
  // Each request names store 1, yet the owner's category has to end up in store 2, where that
  // session was opened.
  const add = (who: typeof chef, name: string) => who.ask('kitchen/category/handle/', { name, store_id: 1, type: '0' })
  expect(await add(waiter, '时令')).toEqual({ code: 1, data: '您没有此权限，请找店长开通' })
  expect(await add(chef, ' ')).toEqual({ code: 1, data: '请输入品类名称' })
  expect(await add(owner, '时令')).toMatchObject({ code: 0 })
  const list = async (who: typeof chef) => (await who.call('kitchen/category/index/', { page: 1, pagesize: 100 })).data
  expect(await list(chef)).not.toContainEqual(expect.objectContaining({ name: '时令' }))
  const [first, ...rest] = await list(owner)
  expect(rest.at(-1)).toMatchObject({ name: '时令', store_id: 2 })

  const remove = (who: typeof chef, id: number) => who.ask('kitchen/category/del/', { id })
  expect((await remove(owner, first!.id)).data).toMatch(
    /^该品类下还有\d+个菜品（红烧牛肉面、清汤牛肉面、麻辣小面等），不能删除$/,
  )
  const move = (id: number) => owner.ask('kitchen/category/handle/', { id, name: '特色', type: 1 })
  // A category with dishes keeps its type; the empty one added above may change to type 1.
  expect(await move(first!.id)).toEqual({
    code: 1,
    data: '该品类下还有菜品（红烧牛肉面、清汤牛肉面、麻辣小面等），不能改为成品类',
  })
  expect(await move(rest.at(-1)!.id)).toMatchObject({ code: 0 })
  // To the chef's store a category of store 2 counts as deleted. That the owner can delete it next
  // shows it was still there.
  expect(await remove(chef, rest.at(-1)!.id)).toEqual({ code: 1, data: '该品类已删除，请返回重选' })
  expect(await remove(owner, rest.at(-1)!.id)).toMatchObject({ code: 0 })
})
