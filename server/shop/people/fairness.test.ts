import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { PointsRule } from '#contract/points.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { testShop } from '../../testing.ts'

const day = (time: number) => dayjs.unix(time).format('YYYY-MM-DD')

test('nobody decides about their own pay, rights or requests, or reads what isn’t theirs', async () => {
  const base = testShop()
  const { shop, phone } = base
  const { sql } = shop
  const [owner, head, hallHead, chef, waitress] = ['laoban', 'dianzhang', 'jingli', 'chushizhang', 'fuwuyuan'].map(
    (name) => phone(name),
  ) as [Phone, Phone, Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  const position = (name: string, store = 1) =>
    sql.get<{ id: number }>`select id from departments where name = ${name} and store_id = ${store}`!.id

  // Whoever leads the noodle bar hires a colleague of the restaurant: her papers and her password stay hers.
  const papers = { id_card: '330100199001011234', bank_card: '6222021234567890' }
  await owner.call('manager/account/handle/', { id: waitress.id, ...papers })
  const stranger = phone('caiwu').id
  sql.run`insert into staff (account_id, store_id, department_id) values (${stranger}, 2, ${position('店长', 2)})`
  const noodles = phone('caiwu', 2)
  const hired = { name: '王小芳', phone: '10000000004', pwd: '654321', id_card: '1' }
  expect(await noodles.call('manager/account/handle/', hired)).toBe('王小芳已加入本店，档案和密码不变')
  const read = async (by: Phone) => {
    const { info, editable } = await by.call('manager/account/view/', { id: waitress.id })
    return [info.id_card ?? info.bank_card, editable?.file]
  }
  expect(await read(noodles)).toEqual([undefined, false])
  expect(await read(head)).toEqual([undefined, false])
  expect(await read(owner)).toEqual([papers.id_card, true])
  expect((await read(waitress))[0]).toBe(papers.id_card)
  const elsewhere = '该员工也在江南春·湖滨店，您还不是那里的老板'
  for (const change of [{ pwd: '654321' }, { id_card: '' }, { phone: '10000000099' }])
    await expect(noodles.call('manager/account/handle/', { id: waitress.id, ...change })).rejects.toThrow(elsewhere)
  await noodles.call('manager/account/charge/', { id: waitress.id, department_id: position('服务员', 2) })

  // Nobody has a say in their own job, unless they stand highest.
  const notOwn = '不能设置自己的岗位和底薪，请联系上级'
  for (const change of [{ salary: { 0: 90000 } }, { department_id: position('财务') }, { discount: 10 }])
    await expect(head.call('manager/account/charge/', { id: head.id, ...change })).rejects.toThrow(notOwn)
  await expect(head.call('manager/account/allot', { id: head.id, table: [1] })).rejects.toThrow(notOwn)
  await expect(head.call('manager/account/handle/', { id: head.id, entry_time: '2020-01-01' })).rejects.toThrow(notOwn)
  await owner.call('manager/account/charge/', { id: owner.id, salary: { 0: 30000 } })
  expect((await head.call('manager/account/view/', { id: owner.id })).salary_data).toBeUndefined()

  // … or in the rules and apprenticeships from which they earn.
  const half = { rules: { 0: { bonus: 50, ratio: 1 } } } as const
  const turnover = { ...half, is_global: 2, type: 0 } as const
  const notMine = '只能设置下级的规则，请联系上级'
  for (const target of [{ department_id: position('店长') }, { employee_id: [head.id] }])
    await expect(head.call('admin/performance/handle/', { ...turnover, ...target })).rejects.toThrow(notMine)
  await owner.call('admin/performance/handle/', { ...turnover, department_id: position('店长') })
  const { id: rule } = sql.get<{ id: number }>`select max(id) as id from performance_rules`!
  await expect(head.call('admin/performance/enable/', { id: rule, start_time: 0 })).rejects.toThrow(notMine)
  const running = (await owner.call('admin/performance/index/', { period: 0 })).find(
    ({ department_name }) => department_name === '店长',
  )!
  await expect(head.call('admin/performance/disable/', { id: running.id, end_time: 0 })).rejects.toThrow(notMine)
  await head.call('admin/performance/handle/', { ...turnover, department_id: position('前厅经理') })

  sql.run`insert or ignore into grants values (${position('厨师长')}, 'buttons:/teach/edit')`
  const [dish] = (await chef.call('kitchen/dishes/list/', { id: chef.id })).data
  const pair = {
    type: 1,
    mentor_id: chef.id,
    mentee_id: phone('chushi').id,
    dishes: [dish!.id],
    bonus: 50000,
    ratio: 10,
    start_time: day(shop.now()),
    end_time: day(shop.now() + 90 * 86400),
  }
  await expect(chef.call('manager/mentor/relation/', pair)).rejects.toThrow('不能安排自己当师傅，请联系上级')
  await head.call('manager/mentor/relation/', pair)

  // Whoever asks for something is not the one who agrees.
  const meal = await checkoutTable({ base, seller: 'jingli' })
  await meal.order({ 宫保鸡丁: 1 })
  await meal.pay(customer.pays)
  const line = (await meal.view()).dishes[0]!
  await hallHead.call('order/back/', { id: line.id, remark: '太咸' })
  const [request] = (await hallHead.call('manager/authorization/index/', {})).data
  const own = '不能审批自己的申请，请联系上级'
  await expect(hallHead.call('manager/authorization/approve/', { id: request!.id })).rejects.toThrow(own)
  expect(await hallHead.call('manager/authorization/view/', { id: request!.id })).toMatchObject({ decides: false })
  await head.call('manager/authorization/approve/', { id: request!.id })
})

test('a second phone brings its owner nothing, nor do guests who never ate', async () => {
  const { shop, phone } = testShop()
  const { sql } = shop
  const [owner, head, chef, waitress] = ['laoban', 'dianzhang', 'chushizhang', 'fuwuyuan'].map((name) =>
    phone(name),
  ) as [Phone, Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  const position = (name: string) =>
    sql.get<{ id: number }>`select id from departments where name = ${name} and store_id = 1`!.id

  // Of two store managers, each could be the other.
  await head.call('manager/account/handle/', { name: '小林', phone: '13900000055', pwd: '654321' })
  const { id } = sql.get<{ id: number }>`select max(id) as id from accounts`!
  sql.run`update accounts set username = 'second' where id = ${id}`
  const promotion = { id, department_id: position('店长') }
  await expect(head.call('manager/account/charge/', promotion)).rejects.toThrow('不能安排与自己同级的职位')
  await owner.call('manager/account/charge/', promotion)
  const second = phone('second')
  await expect(second.call('manager/account/charge/', { id: head.id, salary: { 0: 90000 } })).rejects.toThrow('同级')
  const login = { id: head.id, pwd: '123456', bank_card: '6222021234567890' }
  await expect(second.call('manager/account/handle/', login)).rejects.toThrow('不能修改同级员工的资料，请联系上级')
  expect((await second.call('manager/account/view/', { id: head.id })).editable?.file).toBe(false)
  await second.call('manager/account/handle/', { ...login, id })
  const partner = { name: '刘二勇', phone: '13900000066', pwd: '654321' }
  await owner.call('manager/account/handle/', partner)
  const { id: partnerId } = sql.get<{ id: number }>`select max(id) as id from accounts`!
  await owner.call('manager/account/charge/', { id: partnerId, department_id: position('老板') })
  await owner.call('manager/account/handle/', { ...login, id: partnerId })
  const rule = { is_global: 2, type: 0, rules: { 0: { bonus: 50, ratio: 1 } } } as const
  await expect(second.call('admin/performance/handle/', { ...rule, employee_id: [head.id] })).rejects.toThrow('下级')

  // Whoever stands above loses no points by a waitress's mistake, unless somebody above them says so.
  const rules = await chef.call('manager/pointsrules/index/', { all: true })
  const shared = (rules as PointsRule[]).find(({ jointly }) => jointly)!
  const fault = { employee_id: waitress.id, rules: shared.id, points: shared.points, jointly_id: owner.id }
  await expect(chef.call('manager/points/handle/', fault)).rejects.toThrow('不能给上级评分')

  // Five yuan for each guest: nine hundred at one table, or a party that had nothing, bring none.
  sql.run`delete from served_tables`
  const perGuest = { is_global: 0, type: 3, rules: { 0: { bonus: 5, ratio: 0 } } } as const
  await owner.call('admin/performance/handle/', { ...perGuest, department_id: position('服务员') })
  const { id: started } = sql.get<{ id: number }>`select max(id) as id from performance_rules`!
  await owner.call('admin/performance/enable/', { id: started, start_time: 0 })
  const table = sql.get<{ id: number; people: number }>`select id, people from tables where name = 'A05'`!
  await expect(waitress.call('table/open/', { id: table.id, number: 900 })).rejects.toThrow('A05最多坐')
  const { order_sn } = await waitress.call('table/open/', { id: table.id, number: table.people })
  const empty = '没有要结账的菜，请在桌台页关闭桌台'
  await expect(waitress.call('/v2/order/checkout/', { order_sn, pay_type: 2 })).rejects.toThrow(empty)
  expect((await waitress.call('my/salary/', {})).flow.dividends).toBe(0)
})

test('whoever comes back finds what they earned, and their new file', async () => {
  const { shop, phone, post } = testShop()
  const [owner, cook] = [phone('laoban'), phone('majun')]
  const { call } = owner
  const paid = (id: number) =>
    shop.sql.all<{ amount: number }>`select amount from base_pay where account_id = ${id} order by start_time`.map(
      ({ amount }) => amount,
    )
  const before = paid(cook.id)
  await call('manager/account/del/', { id: cook.id })
  shop.now = () => dayjs().add(40, 'days').unix()
  const back = { name: '马军', phone: '10000000013', pwd: '654321', nation: '回族', birthday: '' }
  await call('manager/account/handle/', { ...back, entry_time: day(shop.now() - 900 * 86400) })
  expect(paid(cook.id)).toEqual([...before, 0])
  // What is empty in the new file stays as it was.
  const { info } = await call('manager/account/view/', { id: cook.id })
  expect(info).toMatchObject({ nation: '回族', birthday: '1990-03-03' })
  expect((await post('login/login/', { phone: back.phone, password: back.pwd })).reply.code).toBe(0)
})

test('whoever comes back isn’t paid for the weeks away, whichever first day is written down', async () => {
  vi.setSystemTime('2027-04-10 12:00')
  const { shop, phone } = testShop()
  const owner = phone('laoban')
  const { id } = phone('majun')
  const comes = (moment: string) => void (shop.now = () => dayjs(moment).unix())
  const entry = (entry_time: string) => owner.call('manager/account/handle/', { id, entry_time })
  const paysFrom = (amount: number) => owner.call('manager/account/charge/', { id, salary: { 0: amount } })
  /** Of April, May and June */
  const months = () =>
    Promise.all(
      [4, 5, 6].map(async (month) => {
        const { stats } = await phone('majun').call('my/salary/', { type: 2, day: `2027-0${month}-15` })
        return stats.base
      }),
    )
  await paysFrom(6000)
  const first = (await owner.call('manager/account/view/', { id })).info.entry_time!
  await owner.call('manager/account/del/', { id })
  comes('2027-05-20 12:00')
  await owner.call('manager/account/handle/', { name: '马军', phone: '10000000013', pwd: '654321' })
  await paysFrom(6200)
  comes('2027-06-30 12:00')
  const paid = [2000, 2400, 6200]
  expect(await months()).toEqual(paid)
  await entry(first)
  expect((await owner.call('manager/account/view/', { id })).info.entry_time).toBe(first)
  expect(await months()).toEqual(paid)
  await paysFrom(9000)
  expect(await months()).toEqual([2000, 2400, 9000])

  // A month later again, and back at once with the old first day; in fact since the day before.
  await owner.call('manager/account/del/', { id })
  comes('2027-07-21 12:00')
  await owner.call('manager/account/handle/', { name: '马军', phone: '10000000013', pwd: '654321', entry_time: first })
  await paysFrom(3100)
  const july = async () => (await phone('majun').call('my/salary/', { type: 2, day: '2027-07-21' })).stats.base
  expect(await july()).toBe(100)
  await entry('2027-07-20')
  expect(await july()).toBe(200)
})

test('a raise leaves the months that are over as they were paid, but for what was only just written down', async () => {
  const { shop, phone } = testShop()
  const [owner, waitress] = [phone('laoban'), phone('fuwuyuan')]
  const baseOf = async (months: number) => {
    const day = dayjs.unix(shop.now()).subtract(months, 'month').format('YYYY-MM-DD')
    return (await waitress.call('my/salary/', { type: 2, day })).stats.base
  }
  shop.now = () => dayjs().add(1, 'month').endOf('month').unix()
  expect(await baseOf(1)).toBe(4200)
  const raise = (salary: Record<string, number>) => owner.call('manager/account/charge/', { id: waitress.id, salary })
  expect(await raise({ 0: 5000 })).toBe('保存成功，以前月份的底薪不变')
  expect([await baseOf(1), await baseOf(0)]).toEqual([4200, 5000])
  const { list } = (await owner.call('manager/account/view/', { id: waitress.id })).salary_data!
  expect(Object.values(list)).toEqual([4200, 5000])
  await owner.call('manager/account/handle/', { id: waitress.id, entry_time: day(shop.now()) })
  expect(await baseOf(1)).toBe(4200)

  const person = { name: '新人', phone: '13900000009', pwd: '654321', entry_time: day(shop.now() - 70 * 86400) }
  await owner.call('manager/account/handle/', person)
  const { id } = shop.sql.get<{ id: number }>`select max(id) as id from accounts`!
  for (const typed of [80000, 8000]) await owner.call('manager/account/charge/', { id, salary: { 0: typed } })
  expect((await owner.call('manager/account/view/', { id })).salary_data!.list).toEqual({ 0: 8000 })
})
