import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { ZodObject, type ZodType } from 'zod'
import { calls, type Path } from '#contract/index.ts'
import { joinAreas } from '#contract/join-areas.ts'
import { catalogue, offers, opening } from '../rights/index.ts'
import { handOut } from '../shop/people/access.ts'
import { checkoutTable, customer } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

const notAllowed = { code: 1, data: '您没有此权限，请找店长开通' }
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

  // The tile for reservations and the bottom tab open the same page.
  const reduced = [...access.filter((router) => !router.includes(tables)), editor]
  await owner.call('admin/access/handle/', { department_id, access: reduced })
  expect(await menu()).not.toContain(tables)
  expect(await waiter.ask('table/open/', noTable)).toEqual(notAllowed)
  const own = { code: 1, data: '您自己没有的权限，不能授予他人' }
  expect(await waiter.ask('admin/access/handle/', { department_id, access })).toEqual(own)
  // What they take away from themselves, or what they never had, is gone for them.
  const less = { department_id, access: reduced.slice(1) }
  await expect(waiter.call('admin/access/handle/', less)).rejects.toThrow('收回后只有老板能再开通，确定请再次保存')
  await waiter.call('admin/access/handle/', less)
  await owner.call('admin/access/handle/', { department_id, access })
  expect(await waiter.ask('table/open/', noTable)).not.toEqual(notAllowed)
})

test('rights that cannot be given are refused, and the owner can always give rights', async () => {
  const { shop, phone } = testShop()
  const { ask, call } = phone('laoban')
  const positions = await call('manager/department/index/', {})
  const grant = (name: string, access: string[], giver = ask) =>
    giver('admin/access/handle/', { department_id: positions.find((position) => position.name === name)!.id, access })

  expect(await grant('厨师', ['/pages/unknown'])).toMatchObject({ code: 1 })
  const other = shop.sql.get<{ id: number }>`select id from departments where store_id = 2`!
  expect(await ask('admin/access/handle/', { department_id: other.id, access: [] })).toMatchObject({ code: 1 })
  expect(await grant('老板', [], phone('dianzhang').ask)).toEqual({ code: 1, data: '不能修改比自己更高的职位' })
  expect(await grant('老板', [])).toMatchObject({ code: 1 })
  expect(await grant('店长', [])).toMatchObject({ code: 0 })
})

test('a manager is asked before they take away what only the owner could give back, and about nothing else', async () => {
  const { phone } = testShop()
  const manager = phone('dianzhang')
  const [waiter] = await manager.call('manager/department/index/', { type: 0 })
  const { access } = await manager.call('admin/access/view/', { department_id: waiter!.id })
  const without = (...routers: string[]) =>
    manager.call('admin/access/handle/', {
      department_id: waiter!.id,
      access: access.filter((router) => !routers.includes(router)),
    })
  await without('/pages/schedule/reservation/table')
  const tab = 'pages:/pages/schedule/reservation/table'
  await expect(without(tab)).rejects.toThrow('桌台（底部导航）收回后只有老板能再开通，确定请再次保存')
  expect(await without(tab)).toBe('保存成功')
})

/** Who is let through to the calls named after them, and nobody else. */
const rights: [people: string, calls: string][] = [
  ['dianzhang laoban', 'admin/access/index/ admin/access/view/ admin/access/handle/ admin/activity/index/'],
  ['jingli caiwu dianzhang laoban', 'manager/authorization/index/ manager/authorization/approve/'],
  ['chushizhang dianzhang laoban', 'kitchen/category/handle/ kitchen/category/del/'],
  ['fuwuyuan shouyin jingli caiwu dianzhang laoban', 'member/find/ member/view/'],
  [
    'fuwuyuan shouyin jingli dianzhang laoban',
    'table/ table/open/ table/close order/order/ order/back/ /v2/pay/pay/ order/pay/ pay/newrecharge/ appointment/view/',
  ],
  ['fuwuyuan shouyin jingli chushi chushizhang dianzhang laoban', 'dishes/out/ dishes/log/'],
  ['fuwuyuan shouyin jingli chushi chushizhang caiwu dianzhang laoban', 'order/ order/view/ account/index/'],
]

test('who may make which call', async () => {
  const { phone } = testShop()
  // A session for each call: some end it.
  const mayCall = async (name: string, path: string) => {
    const { data } = await phone(name).ask(path as Path, {} as never)
    return data !== notAllowed.data
  }
  const everybody = 'xinren fuwuyuan shouyin jingli chushi chushizhang caiwu dianzhang laoban'.split(' ')
  for (const [people, paths] of rights)
    for (const path of paths.split(' '))
      for (const name of everybody)
        expect([path, name, await mayCall(name, path)]).toEqual([path, name, people.split(' ').includes(name)])

  const { access_list } = await phone('xinren').call('user/access/', {})
  expect(access_list.filter(({ is_button }) => is_button === 2).map(({ uri }) => uri)).toEqual(['工作台', '我的'])
})

test('who may recharge, and see to no tables, can have the rest of a meal paid along', async () => {
  const { phone } = testShop()
  const [owner, clerk] = [phone('laoban'), phone('caiwu')]
  const { id: department_id } = (await owner.call('manager/department/index/', {})).find(({ name }) => name === '财务')!
  const { access } = await owner.call('admin/access/view/', { department_id })
  const given = [...access, '/pages/indexTop/indexTop']
  await owner.call('admin/access/handle/', { department_id, access: given })
  // From the choice of the table to the code that is paid
  const road = ['table/', 'order/payable/', '/v2/order/payable/', 'pay/newrecharge/', 'pay/qrrecharge/', 'order/view/']
  for (const path of road) expect([path, await clerk.ask(path as Path, {} as never)]).not.toEqual([path, notAllowed])
})

/** A body that the call takes, with what is known wherever a field allows it. */
function bodyOf(path: Path, known: Record<string, unknown>) {
  const { body } = calls[path]
  if (!(body instanceof ZodObject)) return {}
  const { id, day } = known
  const fields = Object.entries(body.shape as Record<string, ZodType>).map(([name, field]) => {
    const sent = [known[name], undefined, id, [id], [{ id, num: 1 }], { [String(id)]: 1 }, day, known.month, '测试', {}]
    return [name, sent.find((value) => field.safeParse(value).success)]
  })
  return Object.fromEntries(fields) as never
}
const day = dayjs().format('YYYY-MM-DD')
const anyDay = { day, month: dayjs().format('YYYYMM'), start: day, end: day, nopage: 1 }

const phonesIn = (reply: unknown, phones: Set<string>) =>
  (JSON.stringify(reply).match(/\d{11}/g) ?? []).filter((number) => phones.has(number))

test('no call tells a cook or a new colleague the phones of guests, members and colleagues', async () => {
  const { shop, phone, order, order_sn, verify, codeFor, pay, checkout } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  await verify()
  const { phone: mobile } = (await phone('fuwuyuan').call('order/view/', { order_sn })).user!
  await pay(customer.pays)
  await checkout()
  expect((await phone('chushi').call('my/dividends/', {})).total).toBeGreaterThan(0)
  const phones = new Set(
    shop.sql.all<{ phone: string }>`
      select phone from accounts union select phone from members union select phone from reservations`.map(
      (person) => person.phone,
    ),
  )
  const known = { ...anyDay, id: 1, order_sn, search_val: mobile }
  for (const name of ['chushi', 'xinren'])
    for (const path of Object.keys(calls) as Path[]) {
      const asker = phone(name)
      const { phone: own } = shop.sql.get<{ phone: string }>`select phone from accounts where id = ${asker.id}`!
      const told = phonesIn(await asker.ask(path, bodyOf(path, known)), phones)
      expect([name, path, ...told.filter((number) => number !== own)]).toEqual([name, path])
    }
  expect((await phone('chushi').call('order/', { search_val: mobile })).total).toBe(0)
  const byPhone = { search_key: 'phone', search_val: mobile } as const
  await expect(phone('chushi').call('order/', byPhone)).rejects.toThrow('您没有查找会员的权限')

  for (let sent = 1; sent < 5; sent++) await codeFor(mobile)
  await expect(codeFor(mobile)).rejects.toThrow('验证码发送太频繁，请稍后重试')
})

test('the owner of another store reads and changes nothing of this one', async () => {
  const { shop, phone, order, order_sn, id } = await checkoutTable()
  const { sql } = shop
  await order({ 宫保鸡丁: 1 })
  const stranger = phone('laoban', 2)
  sql.run`delete from staff where account_id = ${stranger.id} and store_id = 1`
  const phones = new Set(
    sql.all<{ phone: string }>`
      select phone from accounts where id not in (select account_id from staff where store_id = 2)
      union select phone from reservations`.map((person) => person.phone),
  )
  const ours = () =>
    JSON.stringify([
      sql.all`select * from orders where store_id = 1`,
      sql.all`select order_lines.* from order_lines join orders on orders.id = order_id where store_id = 1`,
      sql.all`select * from dishes where store_id = 1`,
      sql.all`select * from tables where store_id = 1`,
      sql.all`select * from staff where store_id = 1`,
      sql.all`select grants.* from grants join departments on departments.id = department_id where store_id = 1`,
      sql.all`select * from coupons where store_id = 1`,
      sql.all`select * from performance_rules where store_id = 1`,
      // Who never worked in the other store is none of its people either.
      sql.all`select * from base_pay where account_id not in (select account_id from staff where store_id = 2)`,
    ])
  const before = ours()
  // Each call meets the shop as it was: what it did is looked at, and taken back.
  const { transaction } = shop
  const undone = new Error()
  let after = before
  shop.transaction = (work) => {
    const kept: ReturnType<typeof work>[] = []
    try {
      transaction(() => {
        kept.push(work())
        after = ours()
        throw undone
      })
    } catch (error) {
      if (error !== undone) throw error
    }
    return kept[0]!
  }
  for (const path of Object.keys(calls) as Path[])
    for (const record of [id, 1, 9999]) {
      const reply = await phone('laoban', 2).ask(path, bodyOf(path, { ...anyDay, id: record, order_sn, store_id: 1 }))
      expect([path, ...phonesIn(reply, phones)]).toEqual([path])
      expect([path, JSON.stringify(reply).includes(order_sn)]).toEqual([path, false])
      expect([path, reply.data]).not.toEqual([path, '服务器出错，请稍后重试'])
      expect(after === before, path).toBe(true)
    }
})

test('nobody decides about those who stand above them', async () => {
  const { shop, phone } = testShop()
  const [head, manager] = [phone('dianzhang'), phone('jingli')]
  const month = dayjs().format('YYYYMM')
  const target = [{ month, target_sum: 1 }]
  const [rule] = shop.sql.all<{ id: number }>`select id from points_rules where store_id = 1`
  const deeds: [string, Promise<{ data: unknown }>][] = [
    ['不能修改上级的目标', manager.ask('manager/employee/target/', { employee_id: head.id, target })],
    ['不能给上级评分', manager.ask('manager/points/handle/', { employee_id: head.id, rules: rule!.id, points: -10 })],
    ['不能给上级评分', manager.ask('manager/points/manager/', { employee_id: head.id, content: [1, 1, 1, 1, 1] })],
  ]
  for (const [refusal, deed] of deeds) expect((await deed).data).toBe(refusal)

  // What a month was to bring stays, once it is over.
  await head.call('manager/employee/target/', { employee_id: manager.id, target })
  const { id } = await head.call('manager/employee/viewtarget/', { employee_id: manager.id, month })
  shop.now = () => dayjs().add(1, 'month').unix()
  const late = await head.ask('manager/employee/modifytarget/', { id, target_sum: 2 })
  expect(late.data).toBe('不能修改以前的目标')
})

test('a page that an update brings reaches the shops that exist, and what was taken away stays away', async () => {
  const { shop, phone } = testShop()
  const owner = phone('laoban')
  const [waiter] = await owner.call('manager/department/index/', { type: 0 })
  await owner.call('manager/department/handle/', { ...waiter!, name: '楼面' })
  shop.sql.run`update departments set name = '总经理', began_as = '总经理' where name = '老板'`
  await owner.call('manager/department/handle/', { type: 2, name: '老板' })
  const positions = await owner.call('manager/department/index/', {})
  const accessOf = async (name: string) => {
    const { id } = positions.find((position) => position.name === name)!
    return { department_id: id, ...(await owner.call('admin/access/view/', { department_id: id })) }
  }

  const [known, added] = ['/pages/schedule/reservation/table', '/pages/new/index']
  const { department_id, access } = await accessOf('楼面')
  await owner.call('admin/access/handle/', { department_id, access: access.filter((router) => router !== known) })
  handOut(shop, [...offers, { ...offers[0]!, router: added, who: ['服务员', '老板'] }])
  expect((await accessOf('楼面')).access).toContain(added)
  expect((await accessOf('楼面')).access).not.toContain(known)
  expect((await accessOf('总经理')).access).toContain(added)
  for (const name of ['厨师', '老板']) expect((await accessOf(name)).access).not.toContain(added)
})

test('every right opens with an entry that can be granted, and no two areas claim the same', () => {
  const routers = catalogue.map(({ router }) => router)
  expect(new Set(routers).size).toBe(routers.length)
  expect(routers).toEqual(expect.arrayContaining(Object.values(opening).flat()))
  expect(() => joinAreas({ tables: { 'table/open/': 1 }, orders: { '/table/open': 1 } })).toThrow(
    '“/table/open” is claimed by tables and orders',
  )
})
