import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, on, openRoute, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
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
  await told(one, '手机号码刚改为13933334444，再次保存会覆盖')
  expect(held()).toMatchObject({ phone: '13933334444' })
  await on(one, 'memberEdit').tap('保存')
  await expect.poll(held).toMatchObject({ phone: '13955556666' })
  expect([one, two].flatMap(({ errors }) => errors)).toEqual([])
})

test('every form sends the field that was changed, and what belongs to it, and the shop finds them as the form did', async () => {
  const { sql, now } = shop.shop
  const idOf = (...query: Parameters<typeof sql.get>) => sql.get<{ id: number }>(...query)!.id
  const product = idOf`select id from dishes where store_id = 1 and is_product and not removed`
  const contest = idOf`select id from contests where store_id = 1 and start_time > ${now()}`
  const forms: [route: string, label: string, text: string, sent: string[], button?: string][] = [
    ['Kitchen/detailInfo/edit_kitchen?id=1&type=0', '售价', '199', ['selling_price', 'vip_price', 'by_weight'], '提交'],
    ['Kitchen/detailInfo/commodityEdit', '规格', '听', ['spec']],
    [`activity/activityView?id=${contest}`, '规则', '新的规则', ['remark']],
    ['member_activity/topup?id=3', '奖金', '6', ['bonus_sharer', 'ratio_sharer']],
    ['partner/goalDetail?employee_id=4', '业绩金额', '66000', ['target_sum']],
    ['score/employeeScoreDetailEdit', '最大分值', '12', ['content']],
    ['shopManage/editStore?id=1', '地址', '新的地址', ['store_addre']],
    ['shopManage/chainStore/editChain?id=1&name=江南春餐饮', '店铺名称', '江南春', ['name']],
    ['warehouse/warehouseList/wearhouseEdit?id=4', '民族', '回族', ['nation']],
    ['warehouse/warehouseList/wearhouseDetail?id=4', '员工折扣', '88', ['discount']],
  ]
  const phone = await shop.phone({ user: 'laoban' })
  await phone.evaluate((id) => localStorage.setItem('commodityId', String(id)), product)
  for (const [route, label, text, fields, button = '保存'] of forms) {
    await phone.open(`pages/${route}`)
    const form = on(phone, route.split('?')[0]!)
    if (route.includes('wearhouseDetail')) await form.choose('岗位权限')
    if (route.includes('goalDetail')) await form.tap('修改')
    await form.fill(label, text)
    const saving = phone.waitForRequest((request) => request.postData()?.includes('"was"') ?? false)
    await form.tap(button)
    const request = await saving
    expect([route, Object.keys(request.postDataJSON().was)]).toEqual([route, fields])
    expect([route, await (await request.response())!.json()]).toMatchObject([route, { code: 0 }])
    // What is saved closes by itself, and would take the next page along.
    await phone.settle()
  }
  expect(phone.errors).toEqual([])
})

test('a form is gone once it is saved, also when another page lies over it by then', async () => {
  const phone = await shop.phone({ user: 'dianzhang' })
  for (const page of ['memberList', 'memberCreate']) await phone.open(`pages/member/memberList/${page}`)
  const form = on(phone, 'memberCreate')
  await form.fill('会员姓名', '慢慢来')
  await form.fill('手机号码', '13900005555')
  let answer = () => {}
  await phone.route('**/member/handle/', (route) => void (answer = () => void route.continue()))
  const sending = phone.waitForRequest('**/member/handle/')
  await form.tap('保存')
  await sending
  await phone.evaluate(openRoute, '/app/pages/member/memberList/memberView?userId=3')
  await front(phone, 'memberView').waitFor()
  answer()
  // Whoever has gone on stays there, and the way back leads past the form.
  await told(phone, '添加成功')
  expect(await front(phone, 'memberView').isVisible()).toBe(true)
  await phone.goBack()
  await phone.waitForURL('**/memberList')
  await front(phone, 'memberList').getByText('慢慢来').waitFor()
  expect(phone.errors).toEqual([])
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

test('what a lost answer left out is no nothing, and can be asked for again', async () => {
  const owner = await shop.phone({ user: 'laoban' })
  const lose = async (call: string) => {
    await owner.route(`**/${call}`, (route) => route.abort())
    return () => owner.unroute(`**/${call}`)
  }
  const { id } = shop.shop.sql.get<{ id: number }>`select id from accounts where username = 'chushi'`!
  const findTables = await lose('manager/account/table/')
  await owner.open('pages/shopManage/table/allocationTable')
  const page = on(owner, 'allocationTable')
  await page.tap('请选择')
  await owner.getByRole('dialog').getByText('王小芳').click()
  await tap(owner, '确定')
  await told(owner, '请求错误')
  await page.see('请选择')

  await owner.open(`pages/warehouse/warehouseList/wearhouseDetail?id=${id}`)
  await owner.getByText('岗位权限').click()
  await owner.getByText('加载失败，点击重试').waitFor()
  await findTables()
  await owner.getByText('加载失败，点击重试').click()
  await owner.settle()
  await tap(owner, '保存')
  await told(owner, '保存成功')

  const findDishes = await lose('dishes/index/')
  await owner.open('pages/schedule/ordering/index')
  await owner.getByText('菜单加载失败').waitFor()
  await findDishes()
  await tap(owner, '重试')
  await owner.locator('.dish-line').first().waitFor()
})
