import { expect, test } from 'vitest'
import { together } from '#contract/together.ts'
import { catalogue, offers, opening } from '../rights/index.ts'
import { handOut } from '../shop/people/access.ts'
import { testShop } from '../testing.ts'

const notAllowed = { code: 1, data: '您没有权限执行此操作' }
const noTable = { id: 0, number: 2 }

test('what the owner grants counts at once, in the menu and on the server', async () => {
  const { phone } = testShop()
  const [owner, waiter] = [phone('laoban'), phone('fuwuyuan')]
  const menu = async () => (await waiter.call('user/access/', {})).access_list.map(({ router }) => router)
  const positions = await owner.call('manager/department/index/', {})
  const department_id = positions.find(({ name }) => name === '服务员')!.id
  const { access } = await owner.call('admin/access/view/', { department_id })
  const [tables, editor] = ['/pages/schedule/reservation/table', '/pages/permission/permission']

  expect(await menu()).toContain(tables)
  expect(await waiter.ask('admin/access/handle/', { department_id, access })).toEqual(notAllowed)

  await owner.call('admin/access/handle/', {
    department_id,
    access: [...access.filter((router) => router !== tables), editor],
  })
  expect(await menu()).not.toContain(tables)
  expect(await waiter.ask('table/open/', noTable)).toEqual(notAllowed)
  await waiter.call('admin/access/handle/', { department_id, access })
  expect(await waiter.ask('table/open/', noTable)).not.toEqual(notAllowed)
})

test('rights that cannot be given are refused, and somebody can always give rights', async () => {
  const { shop, phone } = testShop()
  const { ask, call } = phone('laoban')
  const positions = await call('manager/department/index/', {})
  const grant = (name: string, access: string[]) =>
    ask('admin/access/handle/', { department_id: positions.find((position) => position.name === name)!.id, access })

  expect(await grant('厨师', ['/pages/unknown'])).toMatchObject({ code: 1 })
  const other = shop.sql.get<{ id: number }>`select id from departments where store_id = 2`!
  expect(await ask('admin/access/handle/', { department_id: other.id, access: [] })).toMatchObject({ code: 1 })
  expect(await grant('店长', [])).toMatchObject({ code: 0 })
  // The cooks could, but there are none.
  expect(await grant('厨师', ['/pages/permission/permission'])).toMatchObject({ code: 0 })
  shop.sql.run`delete from staff where department_id in (select id from departments where name = '厨师')`
  expect(await grant('老板', [])).toEqual({ code: 1, data: '至少要保留一个可以设置权限的职位' })
})

test('a new colleague without a position finds a small menu, and nothing else answers', async () => {
  const { phone } = testShop()
  const { ask, call } = phone('xinren')
  const { access_list } = await call('user/access/', {})
  expect(access_list.filter(({ is_button }) => is_button === 2).map(({ uri }) => uri)).toEqual(['工作台', '我的'])
  expect(await ask('table/open/', noTable)).toEqual(notAllowed)
  expect(await ask('order/view/', { order_sn: '1' })).toEqual(notAllowed)
})

test('a page that an update brings reaches the shops that exist, and what was taken away stays away', async () => {
  const { shop, phone } = testShop()
  const owner = phone('laoban')
  shop.sql.run`update departments set name = '总经理' where name = '老板'`
  const positions = await owner.call('manager/department/index/', {})
  const accessOf = async (name: string) => {
    const { id } = positions.find((position) => position.name === name)!
    return { department_id: id, ...(await owner.call('admin/access/view/', { department_id: id })) }
  }

  const [known, added] = ['/pages/schedule/reservation/table', '/pages/new/index']
  const { department_id, access } = await accessOf('服务员')
  await owner.call('admin/access/handle/', { department_id, access: access.filter((router) => router !== known) })
  handOut(shop, [...offers, { ...offers[0]!, router: added, who: ['服务员', '老板'] }])
  expect((await accessOf('服务员')).access).toContain(added)
  expect((await accessOf('服务员')).access).not.toContain(known)
  expect((await accessOf('总经理')).access).toContain(added)
  expect((await accessOf('厨师')).access).not.toContain(added)
})

test('every right opens with an entry that can be granted, and no two areas claim the same', () => {
  const routers = catalogue.map(({ router }) => router)
  expect(new Set(routers).size).toBe(routers.length)
  expect(routers).toEqual(expect.arrayContaining(Object.values(opening).flat()))
  expect(() => together({ tables: { 'table/open/': 1 }, orders: { '/table/open': 1 } })).toThrow(
    '“/table/open” is claimed by tables and orders',
  )
})
