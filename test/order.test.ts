import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { draftLines } from '../server/shop/orders/drafts.ts'
import { orderView } from '../server/shop/dining/order-view.ts'
import { findOrder } from '../server/shop/orders/orders.ts'
import { reserve } from '../server/shop/dining/reservations.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { sentCode } from '../server/testing.ts'
import { front, password, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

async function atTable(table: string, { user = 'fuwuyuan', store = 1 } = {}) {
  const phone = await shop.phone({ user, store })
  await phone.open('pages/schedule/reservation/table')
  await phone.getByText(table, { exact: true }).click()
  await phone.waitForURL('**/createOrder/**')
  return phone
}

const line = (phone: Phone, dish: string) => phone.getByRole('listitem').filter({ hasText: dish })

async function complain(phone: Phone, dish: string, action: string) {
  await tap(phone, '更多')
  await tap(phone, '客诉')
  await phone.getByRole('radio', { name: dish }).click()
  await tap(phone, action)
  await tap(phone, '延时')
  await tap(phone, '提交')
}

test('a waiter follows the dishes of a table, and takes some off the bill', async () => {
  const phone = await atTable('A01')
  await phone.getByText('大厅_A01 用餐人数：3人').waitFor()
  await phone.getByText('￥131.00').last().waitFor()

  await tap(phone, '催菜')
  await tap(phone, '热菜')
  await tap(phone, '确定')
  await phone.getByText('是否催菜所有热菜?').waitFor()
  await tap(phone, '确定')
  await tap(phone, '清蒸鲈鱼：催菜')
  await tap(phone, '已上菜')
  await tap(phone, '确定')
  await phone.getByLabel('清蒸鲈鱼：已上菜').waitFor()

  await complain(phone, '可乐', '退菜')
  await phone.getByText('可乐一起退菜吗？').waitFor()
  await tap(phone, '确定')
  await told(phone, '退菜成功')
  await line(phone, '可乐').getByText('已退菜').waitFor()
  await phone.getByText('￥119.00').last().waitFor()
  await complain(phone, '五常米饭', '赠菜')
  await tap(phone, '确定')
  await phone.getByLabel('五常米饭：赠菜').waitFor()
  await phone.getByText('￥110.00').last().waitFor()
  // What stood on the table doesn't vanish from the bill by itself.
  await complain(phone, '清蒸鲈鱼', '退菜')
  await told(phone, '该菜品已上菜，已提交退菜申请，请等待授权')

  // The complaints lie behind: back leads to the table map.
  await tap(phone, '返回')
  await phone.waitForURL('**/reservation/table')
  expect(phone.errors).toEqual([])
})

test('a dish that was paid waits for a manager, and the waiter is told so', async () => {
  const phone = await atTable('A03')
  await phone.getByText('点餐单').waitFor()
  expect(await phone.getByRole('button', { name: '收款' }).count()).toBe(0)
  await complain(phone, '麻婆豆腐', '退菜')
  await told(phone, '已提交退菜申请，请等待授权')
  await phone.getByLabel('麻婆豆腐：已下单').waitFor()
})

test('a locked table is collected once the password is right', async () => {
  const phone = await atTable('B07')
  await tap(phone, '收款')
  await phone.getByPlaceholder('输入锁台密码').fill('123456')
  await tap(phone, '确定')
  await told(phone, '密码错误')
  await phone.getByPlaceholder('输入锁台密码').fill(password)
  await phone.keyboard.press('Enter')
  await phone.waitForURL('**/checkout/index?order_sn=**')
})

test('a coupon for a dish goes to a member', async () => {
  const { sql } = shop.shop
  const held = () => sql.get<{ count: number }>`select count(*) as count from held_coupons`!.count
  const before = held()
  const phone = await atTable('A01')
  await tap(phone, '更多')
  await tap(phone, '赠菜')
  await phone.getByRole('radio', { name: '拍黄瓜一份' }).waitFor()
  expect(await phone.getByRole('radio').count()).toBe(2)
  await tap(phone, '选择会员')
  await told(phone, '请选择优惠券')
  await phone.getByRole('radio', { name: '拍黄瓜一份' }).click()
  await tap(phone, '选择会员')
  await phone.getByPlaceholder('输入会员名字/电话').fill('10000001001')
  await phone.keyboard.press('Enter')
  await expect.poll(() => front(phone).getByRole('radio').count()).toBe(1)
  await front(phone).getByRole('radio').click()
  await tap(phone, '确定')
  await told(phone, '发放成功')
  await phone.waitForURL('**/createOrder/indexView**')
  expect(held()).toBe(before + 1)
})

test('where guests pay first, dishes that wait for their payment are collected from a member', async () => {
  const waiter = personOf(shop.shop, 'lianghong', 2)
  const { id, dish } = shop.shop.sql.get<{ id: number; dish: number }>`
    select tables.id, dishes.id as dish from tables join dishes on dishes.store_id = tables.store_id
    where tables.name = 'M01' and dishes.name = '红烧牛肉面'`!
  const order = findOrder(waiter, openTable(waiter, { id, number: 2 }).order_sn)
  draftLines(waiter, order, [{ id: dish, num: 1 }])
  // Members' prices come only with the balance, and all that is on the card was a gift.
  shop.shop.sql.run`update stores set vip_mode = 0 where id = 2`
  shop.shop.sql.run`update balance_entries set gift = gift + principal, principal = 0 where member_id = 1`

  const phone = await atTable('M01', { user: 'lianghong', store: 2 })
  await line(phone, '红烧牛肉面').getByText('待付款').waitFor()
  await tap(phone, '收款')
  await phone.getByText('¥32.00').first().waitFor()
  await phone.getByText('会员付款').click()
  await phone.getByPlaceholder('请输入会员手机号或卡号').fill('10000001001')
  await tap(phone, '搜索')
  const code = await sentCode(shop.shop, async () => {
    await tap(phone, '发送验证码')
    await told(phone, '验证码已发送')
  })
  await phone.getByPlaceholder('请输入验证码').fill(code)
  await tap(phone, '验证')
  await phone.getByRole('button', { name: '确认付款 ¥' }).click()
  await tap(phone, '确认付款')
  await told(phone, '收款成功')
  await phone.getByText('赠送余额').waitFor()
  expect(orderView(waiter, order).dishes).toMatchObject([{ dishes_name: '红烧牛肉面', dishes_status: 0, draft: 0 }])
  await tap(phone, '返回')
  await tap(phone, '返回')

  // A colleague has taken another order; what they add is on the same card, as its owner has proved already.
  draftLines(waiter, order, [{ id: dish, num: 1 }])
  await phone.getByRole('button', { name: 'M01' }).first().click()
  await phone.waitForURL('**/createOrder/**')
  await phone.settle()
  await expect.poll(() => front(phone).locator('.group .sum').innerText()).toMatch(/已收￥29.00，待收\s*￥29.00/)
  await tap(phone, '+ 继续加菜')
  await phone.locator('.dish-line:visible').filter({ hasText: '担担面' }).getByLabel('增加').click()
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.getByText('¥ 50.00').waitFor()
  await phone.getByRole('radio', { name: '会员' }).click()
  await tap(phone, '确定')
  await phone.getByText('会员优惠￥5.00').waitFor()
  await tap(phone, '余额支付')
  await phone.getByText('支付成功').first().waitFor()
  expect(orderView(waiter, order).dishes).toMatchObject([{ draft: 0 }, { draft: 0 }, { draft: 0 }])
  expect(phone.errors).toEqual([])
})

test('where a deposit is agreed, that is what is collected before the guests come, and not an egg ordered ahead', async () => {
  const waiter = personOf(shop.shop, 'lianghong', 2)
  const { room_id, egg } = shop.shop.sql.get<{ room_id: number; egg: number }>`
    select tables.id as room_id, dishes.id as egg from tables join dishes on dishes.store_id = tables.store_id
    where tables.name = 'M02' and dishes.name = '卤蛋'`!
  const date = dayjs().add(1, 'day').format('YYYY-MM-DD')
  const guests = { name: '钱女士', phone: '10000000102', people: 2, book_type: 0 as const, desc: '' }
  const order = reserve(waiter, { ...guests, room_id, date, time: '12:00', guarantee_deposit: 300_00 }, false)
  draftLines(waiter, order, [{ id: egg, num: 1 }])
  const phone = await shop.phone({ user: 'lianghong', store: 2 })
  await phone.open(`pages/schedule/createOrder/indexView?_=${order.order_sn}`)
  await expect.poll(() => front(phone).locator('.group .sum').innerText()).toMatch(/待收\s*￥300.00/)
  await tap(phone, '收款')
  await phone.getByText('¥300.00').first().waitFor()
})
