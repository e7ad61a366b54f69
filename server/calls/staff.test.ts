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

  const found = (await phone('jingli').call('account/index/', { nopage: 1, name: '100 0000-0004' })) as Account[]
  expect([found.map(({ name }) => name), await all({ name: '0004' })]).toEqual([['王小芳'], []])

  const other = (await phone('laoban', 2).call('account/index/', { nopage: 1 })) as Account[]
  expect(other.map(({ name }) => name)).toEqual(['梁红', '周建国'])
})

/** A person's id, and what their file tells to different people. */
const idOf = (shop: ReturnType<typeof testShop>['shop'], username: string) =>
  shop.sql.get<{ id: number }>`select id from accounts where username = ${username}`!.id

test('a file keeps what is not sent, and tells identity, bank and pay to few', async () => {
  const { shop, phone } = testShop()
  const [owner, hallHead, waitress] = [phone('laoban'), phone('jingli'), phone('fuwuyuan')]
  const id = waitress.id
  const family = [{ name: '王建军', relation: '父亲', company: '', title: '', phone: '' }]
  await owner.call('manager/account/handle/', {
    id,
    id_card: '1234',
    bank_card: '5678',
    portrait: '/pictures/a.png',
    family,
  })
  await owner.call('manager/account/handle/', { id, portrait: '', married: '已婚' })

  const { info, salary_data } = await owner.call('manager/account/view/', { id })
  expect(info).toMatchObject({
    id_card: '1234',
    portrait: '',
    married: '已婚',
    nation: '汉族',
    gender: 2,
    salary: 4200,
  })
  expect(JSON.parse(info.family!)).toEqual(family)
  expect(salary_data).toEqual({ list: { 0: 4200 }, current: 4200 })
  expect((await waitress.call('account/view/', { id })).info.id_card).toBe('1234')

  const seen = await hallHead.call('manager/account/view/', { id })
  expect(seen.info).toMatchObject({ married: '已婚', nation: '汉族' })
  expect(JSON.stringify(seen)).not.toMatch(/1234|5678|4200/)
  const colleague = await phone('heting').call('account/view/', { id })
  expect(colleague).toMatchObject({ name: '王小芳', department: { department_name: '服务员', department_type: 0 } })
  expect(colleague.info).toEqual({ portrait: '', gender: 2 })
  expect(await waitress.ask('manager/account/handle/', { id, married: '未婚' })).toMatchObject({ code: 1 })
  expect(JSON.stringify(shop.sql.all`select reply from answers`)).not.toContain('1234')
})

test('nobody changes who stands above them, and a store keeps its owner', async () => {
  const { shop, phone } = testShop()
  const [owner, head] = [phone('laoban'), phone('dianzhang')]
  const above = { code: 1, data: '不能修改上级的资料' }
  const ownerPosition = shop.sql.get<{ id: number }>`select id from departments where store_id = 1 and level = 3`!.id
  const heads = shop.sql.get<{ id: number }>`select id from departments where store_id = 1 and name = '店长'`!.id

  expect(await head.ask('manager/account/handle/', { id: owner.id, pwd: '654321' })).toEqual(above)
  expect(await head.ask('manager/account/charge/', { id: owner.id, salary: { 0: 1 } })).toEqual(above)
  expect(await head.ask('manager/account/allot', { id: owner.id, table: [] })).toEqual(above)
  const waitress = idOf(shop, 'fuwuyuan')
  expect(await head.ask('manager/account/charge/', { id: waitress, department_id: ownerPosition })).toEqual({
    code: 1,
    data: '不能安排比自己更高的职位',
  })
  expect(await owner.ask('manager/account/del/', { id: owner.id })).toEqual({ code: 1, data: '不能删除自己' })
  const pasted = { id: waitress, phone: '100 0000 0001' }
  expect((await owner.ask('manager/account/handle/', pasted)).data).toBe('该手机号已属于周建国')
  // Who may delete people, but not edit them, does so below themselves.
  const hallHead = phone('jingli')
  shop.sql.run`
    insert or ignore into grants select department_id, 'buttons:/adduser' from staff where account_id = ${hallHead.id}`
  expect(await hallHead.ask('manager/account/del/', { id: idOf(shop, 'chushizhang') })).toEqual({
    code: 1,
    data: '不能删除同级的员工，请联系上级',
  })
  expect(await hallHead.ask('manager/account/del/', { id: waitress })).toMatchObject({ code: 0 })
  expect(await owner.ask('manager/account/charge/', { id: owner.id, department_id: heads })).toEqual({
    code: 1,
    data: '至少要保留一位老板',
  })

  // A waitress here who owns another store.
  shop.sql.run`
    update staff set department_id = (select id from departments where store_id = 2 and level = 3)
    where store_id = 2 and account_id = ${idOf(shop, 'lianghong')}`
  expect(await head.ask('manager/account/handle/', { id: idOf(shop, 'lianghong'), pwd: '654321' })).toEqual(above)
})

test('a job: what no longer fits the department goes, and pay counts from its day', async () => {
  const { shop, phone } = testShop()
  const { ask, call } = phone('laoban')
  const id = idOf(shop, 'fuwuyuan')
  const positions = await call('manager/department/index/', {})
  const [waitress, cook, accountant] = ['服务员', '厨师', '财务'].map(
    (name) => positions.find((position) => position.name === name)!.id,
  )
  const stall_id = (await call('manager/stalls/index/', {}))[0]!.id
  const served = async () => (await call('manager/account/table/', { id })).length
  const view = () => call('manager/account/view/', { id })

  expect(await served()).toBe(6)
  await call('manager/account/charge/', { id, department_id: cook, stall_id, discount: '95', salary: {} })
  const late = await ask('manager/account/allot', { id, table: [1, 2] })
  expect([await served(), late.data]).toEqual([0, '后厨员工不能负责桌台'])
  expect(await view()).toMatchObject({
    stall: { id: stall_id },
    info: { discount: 95 },
    salary_data: { list: { 0: 4200 } },
  })
  await call('manager/account/charge/', { id, department_id: accountant })
  expect((await view()).stall).toBeNull()
  // Managers look after some tables too, and keep them when the rest of their job is saved.
  await call('manager/account/allot', { id, table: [1, 2, 3] })
  await call('manager/account/charge/', { id, department_id: accountant, discount: 90 })
  expect(await served()).toBe(3)
  await call('manager/account/charge/', { id, department_id: waitress, table: [1, 2] })
  expect(await served()).toBe(2)

  // Written down only today: no month has been paid by it.
  shop.sql.run`update base_pay set agreed_time = ${shop.now()}`
  const entry_time = '2024-03-01'
  await call('manager/account/handle/', { id, entry_time })
  expect((await view()).salary_data!.list).toEqual({ 0: 4200 })
  await call('manager/account/charge/', { id, salary: { 0: 4000, '2024-06-01': '4300.50', '2099-01-01': 9000 } })
  const june = new Date('2024-06-01T00:00:00+08:00').getTime() / 1000
  expect((await view()).salary_data).toMatchObject({ list: { 0: 4000, [june]: 4300.5 }, current: 4300.5 })
  // Who began later than was written down never had the first pay.
  await call('manager/account/handle/', { id, entry_time: '2024-07-01' })
  expect((await view()).salary_data!.list).toMatchObject({ 0: 4300.5 })
  expect(await ask('manager/account/charge/', { id, salary: { '2024-06-01': 1 } })).toMatchObject({ code: 1 })
})

test('who leaves a store has left it at once, and comes back with the same account', async () => {
  const { shop, phone } = testShop()
  const [owner, noodles] = [phone('laoban'), phone('laoban', 2)]
  const [here, there] = [phone('lianghong'), phone('lianghong', 2)]
  const person = { name: '梁红', phone: '10000000016', pwd: '' }
  expect(await noodles.ask('manager/account/handle/', person)).toEqual({ code: 1, data: '该手机号的员工已在本店' })

  await noodles.call('manager/account/del/', { id: here.id })
  expect(await there.ask('user/getuser/', {})).toMatchObject({ code: -1 })
  expect(await here.call('user/getuser/', {})).toMatchObject({ name: '梁红' })
  const payOn = (day: number) =>
    shop.sql.get<{ amount: number }>`
    select amount from base_pay where account_id = ${here.id} and store_id = 2 and start_time <= ${shop.now() + day * 86400}
    order by start_time desc limit 1`!.amount
  expect([payOn(0), payOn(1)]).toEqual([420000, 0])

  expect(await noodles.call('manager/account/handle/', person)).toContain('梁红已加入本店')
  expect((await owner.call('manager/account/view/', { id: here.id })).name).toBe('梁红')
  expect(await owner.ask('manager/account/handle/', { name: '新人', phone: '123', pwd: '123456' })).toEqual({
    code: 1,
    data: '请输入11位手机号码',
  })
})

test('a new password ends the sessions of the old one', async () => {
  const { phone, post } = testShop()
  const [owner, waitress] = [phone('laoban'), phone('fuwuyuan')]
  expect(await owner.ask('manager/account/handle/', { id: waitress.id, pwd: '123' })).toMatchObject({ code: 1 })
  await owner.call('manager/account/handle/', { id: waitress.id, pwd: '123456' })
  expect(await waitress.ask('user/getuser/', {})).toMatchObject({ code: -1 })
  expect((await post('login/login/', { phone: 'fuwuyuan', password: '123456' })).reply.code).toBe(0)
  await owner.call('manager/account/handle/', { id: owner.id, pwd: '123456' })
  expect(await owner.ask('user/getuser/', {})).toMatchObject({ code: 0 })
})
