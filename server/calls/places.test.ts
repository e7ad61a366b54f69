import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

const settings = {
  store_name: '江南春·城西店',
  payment_scheme: 0,
  subscribe_set: true,
  vip_mode: true,
  discount_mode: true,
} as const

test('an owner opens a third store, and somebody who is hired there serves its first table', async () => {
  const { shop, phone, post } = testShop()
  const owner = phone('laoban')
  expect(await phone('dianzhang').ask('admin/store/handle/', settings)).toMatchObject({ code: 1 })
  expect(await owner.ask('admin/store/handle/', { ...settings, payment_scheme: '' })).toEqual({
    code: 1,
    data: '请选择支付顺序',
  })
  const { id: store_id } = await owner.call('admin/store/handle/', settings)
  const twin = { code: 1, data: '已有同名的店铺' }
  expect(await owner.ask('admin/store/handle/', settings)).toEqual(twin)
  expect(await owner.ask('manager/store/handle/', { ...settings, id: 1 })).toEqual(twin)

  await owner.call('manager/area/handle/', { store_id, name: '大厅' })
  const areas = (await owner.call('manager/area/index/', { store_id })).data
  const dining_type = areas[0]!.id
  await owner.call('manager/table/handle/', { store_id, name: 'A01', people: '4', dining_type })
  const tables = await owner.call('manager/table/index/', { store_id })
  expect(tables[dining_type]!.data).toMatchObject([{ id: expect.any(Number), name: 'A01', people: 4, dining_type }])
  await owner.call('manager/stalls/handle/', { store_id, name: '热菜' })

  // The founder finds it at the next login, with the positions and rights of the store they came from.
  const there = phone('laoban', store_id)
  expect(await there.call('user/getuser/', {})).toMatchObject({ store_name: settings.store_name, level: 3 })
  expect((await there.call('manager/store/index/', {})).map(({ store_name }) => store_name)).toHaveLength(3)
  await there.call('manager/department/handle/', { type: 0, name: '领班' })
  const hall = await there.call('manager/department/index/', { type: 0 })
  expect(hall.map(({ name }) => name)).toEqual(['服务员', '收银员', '前厅经理', '领班'])

  const person = { name: '沈月', phone: '10000000200', pwd: '123456' }
  expect(await there.call('manager/account/handle/', person)).toBe('添加成功')
  const id = shop.sql.get<{ id: number }>`select id from accounts where phone = ${person.phone}`!.id
  await there.call('manager/account/charge/', {
    id,
    department_id: hall.at(-1)!.id,
    table: [tables[dining_type]!.data[0]!.id],
  })

  const login = await post('login/login/', { phone: person.phone, password: person.pwd })
  expect(login.reply).toMatchObject({ code: 0, data: { store: [{ store_id, store_name: settings.store_name }] } })
  shop.sql.run`update accounts set username = 'shenyue' where id = ${id}`
  const waitress = phone('shenyue', store_id)
  const [table] = await waitress.call('table/', {})
  expect(await waitress.call('table/open/', { id: table!.id, number: 2 })).toHaveProperty('order_sn')
})

test('nothing that is in use disappears, and what is gone stays for the orders it had', async () => {
  const { shop, phone } = testShop()
  const { ask, call } = phone('laoban')
  const idOf = (name: string) => shop.sql.get<{ id: number }>`select id from tables where name = ${name}`!.id
  const areaOf = (name: string) =>
    shop.sql.get<{ id: number }>`select area_id as id from tables where name = ${name}`!.id
  const refusal = async (path: Parameters<typeof ask>[0], body: object) => (await ask(path, body as never)).data

  expect(await refusal('manager/area/del/', { id: areaOf('B01') })).toBe(
    '该区域还有8张桌台（B01、B02、B03等），不能删除',
  )
  expect(await refusal('manager/table/del/', { id: idOf('A01') })).toBe('该桌位正在使用，不能删除')
  expect(await refusal('manager/table/del/', { id: idOf('B01') })).toMatch(
    /^该桌位还有预约（\d+月\d+日\d\d:\d\d.+），不能删除$/,
  )
  const [stall] = await call('manager/stalls/index/', {})
  expect(await refusal('manager/stalls/del/', { id: stall!.id })).toMatch(/^该档口还有\d+个菜品（.+等），不能删除$/)
  await call('manager/stalls/handle/', { name: '早餐', salary_model: 0 })
  const breakfast = (await call('manager/stalls/index/', {})).at(-1)!
  shop.sql.run`update staff set stall_id = ${breakfast.id} where account_id = 7`
  expect(await refusal('manager/stalls/del/', { id: breakfast.id })).toMatch(/^该档口还有1名员工（.+），不能删除$/)
  const [waiters] = await call('manager/department/index/', { type: 0 })
  expect(await refusal('manager/department/del/', { id: waiters!.id })).toMatch(
    /^该职位还有5名员工（.+、.+、.+等），不能删除$/,
  )

  const [id, area] = [idOf('A09'), areaOf('A09')]
  const { order_sn } = await call('table/open/', { id, number: 2 })
  await call('table/close', { id })
  await call('manager/table/del/', { id })
  expect((await call('order/view/', { order_sn })).table).toMatchObject({ name: 'A09', area_name: '大厅' })
  expect((await call('table/', {})).map(({ name }) => name)).not.toContain('A09')
  expect(await refusal('table/open/', { id, number: 2 })).toBe('该桌台已删除，请返回重选')
  await call('manager/table/handle/', { name: 'A09', people: 4, dining_type: area })
})

test('rights are those of the store that a call is about', async () => {
  const { shop, phone } = testShop()
  const head = phone('dianzhang')
  const denied = { code: 1, data: '您没有此权限，请找店长开通' }
  const area = { store_id: 2, name: '露台' }
  expect(await head.ask('manager/area/handle/', area)).toEqual(denied)
  expect(await head.ask('admin/store/view/', { id: 2 })).toEqual(denied)
  expect(await head.ask('manager/store/handle/', { ...settings, id: 2 })).toEqual(denied)

  // A waitress there, whatever she is here.
  const waiters = shop.sql.get<{ id: number }>`select id from departments where store_id = 2 and name = '服务员'`!
  shop.sql.run`insert into staff (account_id, store_id, department_id) values (${head.id}, 2, ${waiters.id})`
  expect(await head.ask('manager/area/handle/', area)).toEqual(denied)
  expect((await head.call('manager/area/index/', { store_id: 2 })).data).toHaveLength(1)
  expect((await head.call('manager/store/index/', {})).map(({ id }) => id)).toEqual([1])

  // An id of another store than the call names.
  const other = (await head.call('manager/area/index/', { store_id: 2 })).data[0]!
  expect(await head.ask('manager/area/handle/', { id: other.id, name: '露台' })).toEqual({
    code: 1,
    data: '该区域已删除，请返回重选',
  })
  expect(await phone('fuwuyuan').ask('manager/area/handle/', { name: '露台' })).toEqual(denied)
})

test('a store that begins to take payment first goes on with the orders it has; one that takes no reservations says so', async () => {
  const { phone, shop } = testShop()
  const [owner, waiter] = [phone('laoban'), phone('fuwuyuan')]
  const table = (name: string) => shop.sql.get<{ id: number }>`select id from tables where name = ${name}`!.id
  const open = (name: string) => waiter.call('table/open/', { id: table(name), number: 2 })
  const schemeOf = async ({ order_sn }: { order_sn: string }) =>
    (await waiter.call('order/view/', { order_sn })).payment_scheme

  const before = await open('A10')
  await owner.call('manager/store/handle/', { ...settings, id: 1, payment_scheme: 1, subscribe_set: 0 })
  expect([await schemeOf(before), await schemeOf(await open('A11'))]).toEqual([0, 1])
  const booking = {
    room_id: table('A12'),
    name: '钱女士',
    phone: '10000000101',
    date: '2099-01-01',
    time: '18:00',
    people: 2,
  }
  expect(await waiter.ask('appointment/scattered/', booking)).toEqual({ code: 1, data: '本店暂不接受预约' })
})

test('chain groups are named once, and one with stores stays', async () => {
  const { phone } = testShop()
  const { ask, call } = phone('laoban')
  await call('admin/group/handle/', { name: ' 江南&小馆 ' })
  const { data } = await call('admin/group/index/', {})
  expect(data.map(({ group_name }) => group_name)).toEqual(['江南春餐饮', '江南&小馆'])
  expect(await ask('admin/group/handle/', { id: data[1]!.id, name: '江南春餐饮' })).toMatchObject({ code: 1 })
  expect(await ask('admin/group/del/', { id: data[0]!.id })).toEqual({
    code: 1,
    data: '该连锁下还有门店（江南春·湖滨店、江南春·面馆），不能删除',
  })
  await call('admin/group/del/', { id: data[1]!.id })
})
