import { expect, test } from 'vitest'
import type { PagedList } from '#contract/reply.ts'
import type { Account } from '#contract/staff.ts'
import { testShop } from '../testing.ts'

test('the people of a store: in service, by department, by name, a page or all', async () => {
  const { shop, phone } = testShop()
  const { call } = phone('fuwuyuan')
  const all = async (filter: object = {}) =>
    ((await call('account/index/', { nopage: '1', ...filter })) as Account[]).map(({ name }) => name)

  expect(await all()).toHaveLength(16)
  expect(await all({ name: '郑新' })).toEqual(['郑新'])
  expect(await all({ department_type: 1 })).toEqual(['孙磊', '马军', '高峰', '宋云', '刘大勇'])

  shop.sql.run`update accounts set locked = 1 where name = '马军'`
  expect(await all({ locked: '0', department_type: '1' })).not.toContain('马军')
  expect(await all({ locked: 1 })).toEqual(['马军'])

  const page = (await call('account/index/', { page: 2 })) as PagedList<Account>
  expect(page).toMatchObject({ thisPage: 2, pageCount: 2, lastPage: true, total: 16 })
  expect(page.data.at(-1)).toMatchObject({ name: '郑新', department_name: '', department_type: '' })

  const other = (await phone('laoban', 2).call('account/index/', { nopage: 1 })) as Account[]
  expect(other.map(({ name }) => name)).toEqual(['梁红', '周建国'])
})
