import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { refundRecharge } from '../shop/payments/recharge.ts'
import { checkoutTable } from '../testing/checkout.ts'
import { till } from '../testing/till.ts'
import { sentCode, testShop } from '../testing.ts'

const newcomer = { nickname: '陆小凤', phone: '13800138000', sex: '', birthday: '1990-01-05' } as const

test('a member is entered, recharges, eats, pays from the balance and gets money back: every page tells the same', async () => {
  const table = await checkoutTable()
  const { cashier, shop } = table
  await cashier.call('member/handle/', { ...newcomer, pwd: '135790' })
  const { id } = await cashier.call('member/find/', { phone: newcomer.phone })
  expect(await cashier.call('member/view/', { id })).toMatchObject({
    nickname: '陆小凤',
    sex: 1,
    birthday: '1990-1-5',
    level: 0,
    balance: 0,
    phone_view: '138****8000',
    consume: { num: 0, sum: 0, average: 0 },
    last: { days: 0, never: 1 },
    coupon_list: [],
  })
  const held = shop.sql.get<{ password: string; introducer_id: number }>`select * from members where id = ${id}`!
  expect(held.introducer_id).toBe(cashier.id)
  expect(held.password).toMatch(/^.{24}:/)

  const recharge = await till({ shop, cashier }, id).pay(1000, '充1000送150')
  expect(await cashier.call('order/view/', { order_sn: recharge })).toMatchObject({
    amount_paid: 1000,
    coupons: [{ coupon_type: 0, coupon_name: '晚市满200减30' }],
  })

  table.wait(60)
  await table.order({ 宫保鸡丁: 1, 麻婆豆腐: 1 })
  await table.verify(id)
  await table.payByBalance()
  table.wait(60)
  const { dishes } = await table.view()
  await cashier.call('order/back/', { id: dishes.find(({ dishes_name }) => dishes_name === '麻婆豆腐')!.id })
  const request = shop.sql.get<{ id: number }>`select max(id) as id from authorizations`!
  await table.phone('jingli').call('manager/authorization/approve/', request)
  await table.checkout()

  const { data, info } = await cashier.call('member/history/', { id })
  expect(
    data.map(({ text, matters, change_val, amount, coupons }) => [text, matters, change_val, amount, coupons]),
  ).toEqual([
    ['消费退款', 1, 26, 26, ''],
    ['消费', 2, 63.8, 63.8, ''],
    ['充值', 1, 1150, 1000, '晚市满200减30'],
  ])
  expect(info).toEqual({ balance: '1112.20', total: '1000.00', gift_money: '150.00' })
  expect(await cashier.call('member/view/', { id })).toMatchObject({
    balance: 1112.2,
    level: 2,
    last: { days: 0, never: 0 },
    consume: { num: 1, sum: 37.8, average: 37.8 },
  })
  expect(await table.view()).toMatchObject({ amount_paid: 37.8, coupons: [] })

  // The chain has one balance: another store tells what stands behind its entries, and nothing else of the order.
  const elsewhere = await table.phone('laoban', 2).call('order/view/', { order_sn: table.order_sn })
  const { store_name, employee_name, create_time } = await table.view()
  expect(elsewhere).toMatchObject({ store_name, employee_name, create_time, dishes: [], paylist: [], user: null })
})

test('the history of a balance is narrowed down by days and kind; what sums up all recharges is not', async () => {
  const { shop, phone } = testShop()
  const { call } = phone('shouyin')
  const id = 1
  const last = shop.sql.get<{ order_id: number }>`
    select max(order_id) as order_id from balance_entries where member_id = ${id}`!
  const kinds = async (filter = {}) => {
    const { data, info } = await call('member/history/', { id, ...filter })
    return [data.map(({ type, matters }) => [type, matters]), info.total, info.gift_money]
  }
  const [recharge, refund] = [
    [1, 1],
    [4, 2],
  ]
  expect(await kinds()).toEqual([[recharge, recharge], '1000.00', '100.00'])
  refundRecharge({ ...shop, staff: { id: 1, store_id: 1 } }, last.order_id)
  const today = dayjs.unix(shop.now()).format('YYYY-MM-DD')
  expect([
    await kinds(),
    await kinds({ type: 4 }),
    await kinds({ type: 2 }),
    await kinds({ end: '2000-01-01' }),
  ]).toEqual([
    [[refund, recharge, recharge], '500.00', '50.00'],
    [[refund], '500.00', '50.00'],
    [[], '500.00', '50.00'],
    [[], '500.00', '50.00'],
  ])
  expect((await kinds({ start: today }))[0]).toContainEqual(refund)
})

test('a member needs a name and a phone of their own; a waiter does not move a balance to another phone', async () => {
  const { shop, phone } = testShop()
  const [waiter, manager] = [phone('fuwuyuan'), phone('jingli')]
  const taken = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!.phone
  const refused = async (form: object, as = waiter) => (await as.ask('member/handle/', form)).data
  expect(await refused({ ...newcomer, nickname: ' ' })).toBe('请输入会员姓名')
  expect(await refused({ ...newcomer, phone: '1380013800' })).toBe('请输入11位手机号码')
  expect(await refused({ ...newcomer, phone: `+86 ${taken.replace(/(?<=^...|....$)/g, '-')}` })).toMatch(
    '该手机号已属于会员',
  )
  const tomorrow = dayjs.unix(shop.now()).add(1, 'day').format('YYYY-MM-DD')
  expect(await refused({ ...newcomer, birthday: tomorrow })).toBe('生日不能晚于今天')
  expect(await refused({ ...newcomer, birthday: '1990-2-30' })).toBe('会员生日不正确，请重新选择')
  expect(await refused({ id: 2, phone: taken })).toMatch('该手机号已属于会员')
  expect(await refused({ id: 9999, nickname: '无' })).toBe('该会员不在本店，请返回重选')
  expect(await refused({ id: 1, phone: newcomer.phone })).toBe('该会员有余额，请管理人员改手机号')
  shop.sql.run`
    insert into held_coupons (coupon_id, member_id, start_time, end_time, create_time) values (1, 3, 0, 0, 0)`
  expect(await refused({ id: 3, phone: newcomer.phone })).toBe('该会员有优惠券，请管理人员改手机号')
  // Entered anew, a regular would get the gifts for newcomers once more.
  shop.sql.run`delete from held_coupons where member_id = 3`
  expect(await refused({ id: 3, phone: '13900139003' })).toBe('修改成功')
  shop.sql.run`update orders set member_id = 3 where id = (select min(id) from orders where settle_time is not null)`
  expect(await refused({ id: 3, phone: newcomer.phone })).toBe('该会员消费过，请管理人员改手机号')

  const before = await waiter.call('member/view/', { id: 1 })
  await waiter.call('member/handle/', { id: 1, nickname: '陆小凤', phone: taken, level: 1, pwd: '' })
  expect(await waiter.call('member/view/', { id: 1 })).toEqual({ ...before, nickname: '陆小凤', level: 1 })
  await manager.call('member/handle/', { id: 1, phone: newcomer.phone })
  expect((await waiter.call('member/find/', { phone: newcomer.phone })).id).toBe(1)
})

test('members are found by part of a name or phone, and by how long they have stayed away', async () => {
  const { shop, phone } = testShop()
  const { call, ask } = phone('laoban')
  const { phone: number, nickname } = shop.sql.get<{ phone: string; nickname: string }>`
    select phone, nickname from members where id = 7`!
  const found = async (typed: string) =>
    (await call('member/', { phone: typed, nopage: true })).data.map(({ id }) => id)
  expect(await found(number.slice(-5))).toEqual([7])
  expect(await found(nickname)).toContain(7)
  expect(await found('无此人')).toEqual([])
  expect(await found(number.replace(/(?=....$)/, ' '))).toEqual([7])
  shop.sql.run`update members set nickname = 'Linda' where id in (8, 9)`
  shop.sql.run`update members set nickname = 'Tom' where id = 10`
  expect([await found('linda'), await found('TOM')]).toEqual([[9, 8], [10]])
  const whose = async (typed: string) => {
    const reply = await ask('member/find/', { phone: typed })
    return reply.code ? reply.data : reply.data.id
  }
  expect([await whose('tom'), await whose('Linda'), await whose('Lind'), await whose('13900000000')]).toEqual([
    10,
    '有多位同名会员，请输入手机号',
    '没有找到“Lind”，请输入完整姓名或手机号',
    '还不是会员，请核对号码或先添加',
  ])
  const { total, lastPage, data } = await call('member/', { page: 2 })
  expect([total, lastPage, data.length, data[0]!.id]).toEqual([120, false, 10, 110])

  // Nobody has eaten here yet: they count from the day they joined.
  const away = [9, 10, 29, 30, 59, 60]
  away.forEach((days, index) => {
    const day = dayjs.unix(shop.now()).subtract(days, 'day')
    const joined = index % 2 ? day.startOf('day') : day.endOf('day')
    shop.sql.run`update members set create_time = ${joined.unix()} where id = ${index + 1}`
  })
  const boxes = (await call('manager/statistics/users/', {})).last
  const lists = await Promise.all(
    boxes.map(({ start, end }) => call('member/last/', { min: start, max: end, nopage: true })),
  )
  expect(lists.map(({ total }) => total)).toEqual(boxes.map(({ num }) => num))
  const listed = lists.map(({ data }) => data.filter(({ id }) => id <= away.length).map(({ last }) => last.days))
  expect(listed).toEqual([[29, 10], [59, 30], [60]])
  expect((await call('member/view/', { id: 1 })).last).toEqual({ days: 9, never: 1 })
})

test('a member is in one group at a time; a group with members stays', async () => {
  const { phone } = testShop()
  const { call, ask } = phone('shouyin')
  const { data: tags } = await call('manager/tags/index/', {})
  expect(tags.map(({ name }) => name)).toEqual(['某某单位', '某某公司', '宴会客户'])
  await call('tags/handle/', { user_id: 1, tag_id: tags[0]!.id })
  await call('member/handle/', { id: 1, grouping: tags[2]!.id })
  expect(await call('member/view/', { id: 1 })).toMatchObject({ group_id: tags[2]!.id, group_name: '宴会客户' })
  expect(await ask('tags/handle/', { user_id: 0, tag_id: 1 })).toEqual({ code: 1, data: '请先选择会员' })
  expect(await ask('tags/handle/', { user_id: 1, tag_id: 99 })).toMatchObject({ code: 1 })

  const manager = phone('jingli')
  expect(await ask('manager/tags/handle/', { name: '老顾客' })).toMatchObject({ code: 1 })
  expect((await manager.ask('manager/tags/handle/', { name: '某某单位' })).data).toBe('已有同名的分组')
  expect((await manager.ask('manager/tags/del/', { id: tags[2]!.id })).data).toBe('该分组下有数据,无法删除')
  await manager.call('manager/tags/handle/', { id: tags[0]!.id, name: '老顾客' })
  await manager.call('manager/tags/del/', { id: tags[1]!.id })
  expect((await call('manager/tags/index/', {})).data.map(({ name }) => name)).toEqual(['老顾客', '宴会客户'])
})

test('a request for a code that comes again sends no other', async () => {
  const { shop, phone } = testShop()
  const mobile = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!.phone
  const { ask } = phone('shouyin')
  let [sent, broken] = [0, true]
  shop.sms = {
    async send() {
      if (broken) throw new Error('No network')
      sent++
    },
  }
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const wanted = (request: string) => ask('/authcode/consume/', { mobile }, request)
  expect(await wanted('one')).toMatchObject({ code: 1 })
  log.mockRestore()
  broken = false
  const replies = [...(await Promise.all([wanted('one'), wanted('one')])), await wanted('one')]
  expect([replies.map(({ code }) => code), sent]).toEqual([[0, 0, 0], 1])
  await wanted('two')
  expect(sent).toBe(2)
})

test('codes that were sent can be looked up, but not read', async () => {
  const { shop, phone } = testShop()
  const mobile = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!.phone
  const code = await sentCode(shop, () => phone('shouyin').call('/authcode/consume/', { mobile }))
  const { call } = phone('jingli')
  const [sent] = (await call('manager/sms/index/', { type: '0' })).data
  expect(sent).toMatchObject({ phone: mobile, type: 0, content: expect.stringContaining('******') })
  expect(JSON.stringify(shop.sql.all`select * from sms_records`)).not.toContain(code)
  const { data: notices } = await call('manager/sms/index/', { type: '1' })
  expect(new Set(notices.map(({ type }) => type))).toEqual(new Set([1]))
})
