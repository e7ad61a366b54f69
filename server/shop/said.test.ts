import { expect, test } from 'vitest'
import { checkoutTable } from '../testing/checkout.ts'
import { till } from '../testing/till.ts'
import { testShop } from '../testing.ts'

test('where less follows than a form promises, its answer says so, and only there', async () => {
  const { shop, phone } = testShop()
  const { call } = phone('laoban')
  const change = (station: object) => call('manager/stalls/handle/', { id: 1, ...station } as never)
  const paid = '孙磊、刘大勇仍有底薪，请在员工档案的“岗位权限”中修改'
  expect(await change({ salary_model: 0 })).toBe(`修改成功，${paid}`)
  expect(await change({ name: '热菜间' })).toBe('修改成功')
  expect(await change({ salary_model: 1 })).toBe('修改成功')
  shop.sql.run`delete from base_pay`
  expect(await change({ salary_model: 0 })).toBe('修改成功')

  const rules = shop.sql.all<{ id: number }>`
    select id from points_rules where content in ('上错菜或漏单', '迟到30分钟以内') order by content`
  const [shared, alone] = rules.map(({ id }) => ({ employee_id: phone('chushi').id, rules: id, points: -5 }))
  expect(await call('manager/points/handle/', alone!)).toBe('扣分成功')
  expect(await call('manager/points/handle/', shared!)).toBe('扣分成功，未选上级责任人，上级未扣分')
  const superior = shop.sql.get<{ id: number }>`select id from accounts where username = 'chushizhang'`!.id
  expect(await call('manager/points/handle/', { ...shared!, jointly_id: superior })).toBe('扣分成功')

  const customer = { name: '周总', mobile: '13900001111', limits: 5000, status: 0 }
  expect(await call('manager/charge/handle/', customer)).toBe('添加成功，收银时暂不能挂账')
})

const gift = { type: 0, range: [3], pay_sum: 500, gift_sum: 50 }

test('whoever makes an offer hears that selling it earns them nothing; correcting its name changes nothing', async () => {
  const { phone, shop } = await checkoutTable()
  const [owner, manager] = [phone('laoban'), phone('dianzhang')]
  const save = (offer: object, by = owner) =>
    by.call('admin/activity/handle/', { ...(!('id' in offer) && gift), ...offer } as never)
  const unrewarded = '您自己办理的充值没有奖励'
  expect(await save({ name: '周年庆' })).toBe('创建成功')
  const { id } = (await owner.call('admin/activity/index/', { name: '周年庆' })).data[0]!
  expect(await save({ id, name: '周年庆', bonus_employee: 5 })).toBe(`保存成功，${unrewarded}`)
  expect(await save({ id, name: '周年庆充值', bonus_employee: 6 })).toBe('保存成功')

  const change = (more: object) => save({ id, ...more }, manager)
  expect(await change({ name: '店庆充值' })).toBe('保存成功')
  async function earned() {
    const order_sn = await till({ shop, cashier: manager }, 1).pay(500, '店庆充值')
    return shop.sql.get<{ amount: number }>`
      select amount from rewards join orders on orders.id = order_id where order_sn = ${order_sn} and rewards.employee_id is not null`
      ?.amount
  }
  shop.sql.run`update activities set range = '[0,1,2,3]' where id = ${id}`
  expect(await earned()).toBe(600)
  const [coupon] = (await owner.call('admin/coupons/index/', { name: '晚市满200减30' })).data
  expect(await change({ range: [3], coupons: [{ id: coupon!.id, num: 2 }] })).toBe(`保存成功，${unrewarded}`)
  shop.sql.run`update activities set range = '[0,1,2,3]' where id = ${id}`
  expect(await earned()).toBeUndefined()

  // In a restaurant of one's own nobody is a shareholder.
  shop.sql.run`update members set sharer_id = null`
  const alone = '目前没有共享股东，暂无会员可参加'
  expect(await save({ name: '股东专享' })).toBe(`创建成功，${alone}`)
  expect(await save({ name: '股东礼', bonus_employee: 5 })).toBe(`创建成功，${unrewarded}，${alone}`)
  expect(await save({ name: '人人有份', range: [0, 3] })).toBe('创建成功')
})
