import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, on, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('two phones change one member: each saves what was typed there, and the second is told of the same field', async () => {
  const [one, two] = await Promise.all([shop.phone({ user: 'dianzhang' }), shop.phone({ user: 'laoban' })])
  const editing = 'pages/member/memberList/memberEdit?userId=3'
  const open = () => Promise.all([one, two].map((phone) => phone.open(editing)))
  const save = async (phone: typeof one, label: string, text: string) => {
    await on(phone, 'memberEdit').fill(label, text)
    await on(phone, 'memberEdit').tap('保存')
  }
  const held = () => shop.shop.sql.get`select nickname, phone from members where id = 3`

  await open()
  await save(two, '手机号码', '13911112222')
  await told(two, '修改成功')
  await save(one, '会员姓名', '陈新名')
  await told(one, '修改成功')
  expect(held()).toEqual({ nickname: '陈新名', phone: '13911112222' })

  await open()
  await save(two, '手机号码', '13933334444')
  await told(two, '修改成功')
  await save(one, '手机号码', '13955556666')
  await told(one, '手机号码刚被他人修改，请重新打开')
  expect(held()).toMatchObject({ phone: '13933334444' })
  expect([one, two].flatMap(({ errors }) => errors)).toEqual([])
})

test('after a reload a page whose choice nobody waits for leads back to its form', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/warehouse/warehouseList/wearhouseEdit?id=3')
  await tap(phone, '编辑眷属')
  await phone.waitForURL('**/add_family')
  await phone.reload()
  await phone.waitForURL('**/wearhouseEdit?id=3')
  await tap(phone, '返回')
  await front(phone, 'index').waitFor()
  expect(phone.errors).toEqual([])
})
