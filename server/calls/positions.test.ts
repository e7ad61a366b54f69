/*
 * Checks which rights a position starts with, both when an old name returns and when a name is
 * new. Each test reads positions and their access through the owner's phone and compares them
 * before and after. The first depends on its order, as the same positions are deleted and made
 * again by different people.
 */
import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

test('a position that is made again under its old name is the old one, except for those who stood below it', async () => {
  const { shop, phone } = testShop()
  const [owner, manager] = [phone('laoban'), phone('dianzhang')]
  const find = async (name: string) =>
    (await owner.call('manager/department/index/', {})).find((position) => position.name === name)!
  const accessOf = async (name: string) =>
    (await owner.call('admin/access/view/', { department_id: (await find(name)).id })).access
  const again = async (name: string, by: typeof owner) => {
    const { id, type } = await find(name)
    // A position that still has staff cannot be deleted, so they are detached first.
    shop.sql.run`update staff set department_id = null where department_id = ${id}`
    await owner.call('manager/department/del/', { id })
    await by.call('manager/department/handle/', { name, type })
  }
  const [before, rights] = [await find('前厅经理'), await accessOf('前厅经理')]
  await again('前厅经理', manager)
  // Equality covers the whole entry, id included: the old position comes back with its rights, not
  // a copy of it.
  expect([await find('前厅经理'), await accessOf('前厅经理')]).toEqual([before, rights])
  // Finance is given this grant just before its member makes the manager's position again. Made
  // from there, the position has level 0; made by the owner, it regains level 2.
  shop.sql.run`insert or ignore into grants values (${(await find('财务')).id}, 'buttons:/edituser')`
  await again('店长', phone('caiwu'))
  expect((await find('店长')).level).toBe(0)
  await again('店长', owner)
  expect((await find('店长')).level).toBe(2)
})

test('a new position begins with what those like it share; in the back office, with what all of them do', async () => {
  const { call } = testShop().phone('laoban')
  const granted = async (ids: number[]) => {
    const views = await Promise.all(ids.map((department_id) => call('admin/access/view/', { department_id })))
    return views.map(({ access }) => new Set(access))
  }
  const idsOf = async (type?: 0 | 1 | 2) => (await call('manager/department/index/', { type })).map(({ id }) => id)
  const [first, ...others] = await granted(await idsOf())
  // Intersecting the access of all existing positions leaves what every one of them may do.
  const shared = others.reduce((all, access) => all.intersection(access), first!)
  for (const type of [0, 2] as const) await call('manager/department/handle/', { type, name: '助理' })
  // Taking the last entry relies on new positions being listed at the end.
  const [hall, office] = await granted([(await idsOf(0)).at(-1)!, (await idsOf(2)).at(-1)!])
  expect(shared.difference(office!)).toEqual(new Set())
  expect([office!.has('/pages/score/scoreList'), office!.isSubsetOf(hall!), hall!.size > office!.size]).toEqual([
    true,
    true,
    true,
  ])
})
