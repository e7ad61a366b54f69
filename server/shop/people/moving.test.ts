import { expect, test } from 'vitest'
import { testShop } from '../../testing.ts'

const [restaurant, noodleBar] = [1, 2]
const papers = { id_card: '330100199001011234', card_front: '/pictures/front.png', bank_card: '6222021234567890' }
const noPapers = { id_card: undefined, card_front: undefined, bank_card: undefined }
type Phone = ReturnType<ReturnType<typeof testShop>['phone']>

function chain() {
  const { shop, phone, post } = testShop()
  const { sql } = shop
  const position = (name: string, store: number) =>
    sql.get<{ id: number }>`select id from departments where name = ${name} and store_id = ${store}`!.id
  /** Somebody has a job in a store, however they came to it. */
  const works = (username: string, name: string, store: number) => {
    const { id } = sql.get<{ id: number }>`select id from accounts where username = ${username}`!
    sql.run`
      insert or replace into staff (account_id, store_id, department_id) values (${id}, ${store}, ${position(name, store)})`
    return phone(username, store)
  }
  /** What a file tells of identity and bank. */
  const papersOf = async (id: number, by: Phone) => {
    const { id_card, card_front, bank_card } = (await by.call('manager/account/view/', { id })).info
    return { id_card, card_front, bank_card }
  }
  const save = async (by: Phone, file: Parameters<typeof by.call<'manager/account/handle/'>>[1]) =>
    (await by.ask('manager/account/handle/', file)).data
  const login = async (name: string, password: string) => {
    const { reply } = await post('login/login/', { phone: name, password })
    return reply.code === 0
      ? (reply.data as { store: { store_name: string }[] }).store.map((one) => one.store_name)
      : []
  }
  return { shop, phone, works, papersOf, save, login }
}

test('two stores with two owners: people move, forget their password, and hand on their number', async () => {
  const { shop, phone, works, papersOf, save, login } = chain()
  const zhou = phone('laoban')
  const lin = works('dianzhang', '老板', restaurant)

  // Each owner helps the other with a forgotten password, once both own all stores; a new one belongs to both.
  const strangers = '该员工也在江南春·面馆，您还不是那里的老板'
  expect(await save(lin, { id: zhou.id, pwd: '654321' })).toBe(strangers)
  expect((await lin.call('manager/account/view/', { id: zhou.id })).editable).toEqual({
    file: false,
    job: true,
    refusal: strangers,
  })
  works('dianzhang', '老板', noodleBar)
  const store = { payment_scheme: 0, subscribe_set: true, vip_mode: true, discount_mode: true } as const
  const { id: west } = await lin.call('admin/store/handle/', { ...store, store_name: '江南春·城西店' })
  expect(await save(phone('dianzhang', west), { id: zhou.id, pwd: '654321' })).toBe('保存成功')
  expect(await login('laoban', '654321')).toEqual(['江南春·湖滨店', '江南春·面馆', '江南春·城西店'])
  expect(await save(phone('laoban', west), { id: lin.id, pwd: '654321' })).toBe('保存成功')

  // A waitress begins in the noodle bar too, then leaves the restaurant: what that wrote about her stays there.
  const [owner, head, waitress] = [phone('laoban'), works('caiwu', '店长', noodleBar), phone('fuwuyuan')]
  await save(owner, { id: waitress.id, ...papers })
  const person = { name: '王小芳', phone: '10000000004', pwd: '' }
  expect(await save(head, { ...person, name: '小林', pwd: '654321' })).toBe('该手机号已属于王小芳')
  expect(await save(head, person)).toBe('王小芳已加入本店，档案和密码不变')
  const there = phone('fuwuyuan', noodleBar)
  expect([await papersOf(waitress.id, head), await papersOf(waitress.id, there)]).toEqual([noPapers, papers])
  await owner.call('manager/account/del/', { id: waitress.id })
  expect([await papersOf(waitress.id, head), await papersOf(waitress.id, there)]).toEqual([noPapers, noPapers])
  expect(await papersOf(waitress.id, phone('laoban', noodleBar))).toEqual(papers)
  // The next one leaves them as they are, until it writes its own.
  await save(head, { id: waitress.id, married: '已婚', id_card: '', was: { married: '', id_card: '' } })
  expect(await papersOf(waitress.id, phone('laoban', noodleBar))).toEqual(papers)
  await save(head, { id: waitress.id, bank_card: '1' })
  const begun = { ...noPapers, bank_card: '1' }
  expect([await papersOf(waitress.id, head), await papersOf(waitress.id, there)]).toEqual([begun, begun])

  // A cook has forgotten her password, and the next store gives her a new one. That opens no door to
  // what the first one knew.
  const cook = phone('songyun')
  await save(owner, { id: cook.id, ...papers })
  await owner.call('manager/account/del/', { id: cook.id })
  expect(await save(head, { name: '宋云', phone: '10000000015', pwd: 'noodles' })).toBe('添加成功')
  expect(await login('10000000015', 'noodles')).toEqual(['江南春·面馆'])
  expect([await papersOf(cook.id, head), await papersOf(cook.id, phone('songyun', noodleBar))]).toEqual([
    noPapers,
    noPapers,
  ])

  // A work phone goes to a newcomer, another one to a colleague. Whose they were stays who they were, and may be meant.
  const [old, older] = [phone('majun'), phone('gaofeng')]
  await save(owner, { id: old.id, ...papers })
  for (const { id } of [old, older]) await owner.call('manager/account/del/', { id })
  const newcomer = { name: '小林', phone: '100 0000 0013', pwd: '123456' }
  expect(await save(owner, newcomer)).toBe('该手机号原属离职员工马军，确定给小林请再次保存')
  expect(await save(owner, newcomer)).toBe('添加成功')
  const { id } = shop.sql.get<{ id: number }>`select max(id) as id from accounts`!
  expect([await papersOf(id, owner), await login('10000000013', '123456')]).toEqual([noPapers, ['江南春·湖滨店']])
  const given = { id, phone: '10000000014' }
  expect(await save(owner, given)).toBe('该手机号原属离职员工高峰，确定给小林请再次保存')
  expect(await save(owner, given)).toBe('保存成功')
  expect(shop.sql.all`select name from accounts where id in (${old.id}, ${older.id})`).toEqual([
    { name: '马军' },
    { name: '高峰' },
  ])
  shop.sql.run`
    insert into apprenticeships (store_id, type, mentor_id, mentee_id, start_time, end_time, create_time, counted_from)
    values (${restaurant}, 1, ${head.id}, ${old.id}, 0, 1, 0, 0)`
  const [pair] = (await owner.call('manager/mentor/list/', {})).data.filter(({ mentee_name }) => mentee_name === '马军')
  expect(pair!.phone).toBe('')
})

test('whoever leads one store takes over nobody in another', async () => {
  const { shop, phone, works, papersOf, save } = chain()
  const [zhou, head] = [phone('laoban'), phone('dianzhang')]
  await save(zhou, { id: head.id, ...papers })
  // He owns the noodle bar, and edits files in the restaurant for those below him.
  const chef = phone('chushizhang')
  shop.sql.run`
    insert or ignore into grants select department_id, 'buttons:/edituser' from staff
    where account_id = ${chef.id} and store_id = ${restaurant}`
  const owns = works('chushizhang', '老板', noodleBar)
  await save(owns, { name: '林秀英', phone: '10000000002' })
  const stranger = '该员工也在江南春·湖滨店，您还不是那里的老板'
  for (const { id } of [zhou, head]) expect(await save(owns, { id, pwd: '654321' })).toBe(stranger)
  expect(await papersOf(head.id, owns)).toEqual(noPapers)
  // His own file is his, also where he stands lower.
  expect(await save(chef, { id: chef.id, married: '已婚' })).toBe('保存成功')

  // What was changed meanwhile is told to nobody who may not read it.
  const guess = { id: head.id, id_card: '1', was: { id_card: '2' } }
  expect(await save(chef, guess)).toBe('不能修改上级的资料')
  const pay = { id: head.id, salary: { 0: 1 }, was: { salary: { 0: 2 } } }
  expect((await chef.ask('manager/account/charge/', pay)).data).toBe('不能修改上级的资料')

  // A waitress here, whatever she is elsewhere, serves the tables that the manager gives her.
  const waitress = works('fuwuyuan', '老板', noodleBar)
  const tables = async () => (await head.call('manager/account/table/', { id: waitress.id })).map(({ id }) => id)
  await head.call('manager/account/allot', { id: waitress.id, table: [1, 2] })
  expect(await tables()).toEqual([1, 2])
  expect((await head.ask('manager/account/allot', { id: zhou.id, table: [1] })).data).toBe('不能修改上级的资料')
})
