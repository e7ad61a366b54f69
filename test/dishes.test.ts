import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { front, picture, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

const card = (phone: Phone, name: string) => front(phone, 'dishes/dishes').locator('.card:visible', { hasText: name })

async function search(phone: Phone, route: string, name: string) {
  await front(phone, route).locator('input:visible').fill(name)
  await phone.keyboard.press('Enter')
}

async function openTile(phone: Phone, tile: string) {
  await phone.getByRole('tab', { name: '菜品' }).click()
  await phone.getByText(tile, { exact: true }).filter({ visible: true }).last().click()
}

/** A waiter at a table whose guests have just sat down, with one portion of a dish in the cart. */
async function choose(table: string, dish: string) {
  const { id } = shop.shop.sql.get<{ id: number }>`select id from tables where name = ${table} and store_id = 1`!
  openTable(personOf(shop.shop, 'fuwuyuan', 1), { id, number: 2 })
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await phone.open('pages/schedule/reservation/table')
  await phone.getByText(table, { exact: true }).click()
  await phone.getByText('请输入菜名').click()
  await phone.keyboard.type(dish)
  await phone.locator('.found .dish-line').filter({ hasText: dish }).getByLabel('增加').click()
  await phone.goBack()
  await tap(phone, '提交菜单')
  return phone
}

test('tonight’s special is added with a photo, sold, followed, and taken off while a waiter has it in the cart', async () => {
  const chef = await shop.phone({ user: 'chushizhang' })
  await openTile(chef, '菜品')
  await tap(chef, '添加菜品')
  const form = front(chef, 'add_cuisine')
  await form.getByLabel('菜品名称').fill('金汤甲鱼')
  const photo = form.locator('input[type=file]').first()
  await photo.setInputFiles({ name: 'IMG_1.HEIC', mimeType: 'image/heic', buffer: Buffer.from('ftypheic') })
  await told(chef, '图片打不开，请换JPG或PNG')
  await photo.setInputFiles(picture())
  await chef.locator('.crop').getByText('确定').click()
  await form.locator('.van-uploader__preview').waitFor()
  await tap(chef, '提交')
  await told(chef, '请输入售价')
  await form.getByLabel('售价', { exact: false }).first().fill('128.5')
  await form.getByLabel('菜品分类').click()
  await tap(chef, '招牌菜')
  await form.getByText('烹饪方式', { exact: true }).first().click()
  await tap(chef, '炖')
  await tap(chef, '确认')
  await form.getByLabel('会员价').fill('1285')
  await tap(chef, '提交')
  await chef.getByText('会员价高于售价，确定要提交吗').waitFor()
  await chef.getByRole('button', { name: '取消' }).click()
  await form.getByLabel('会员价').fill('')
  await tap(chef, '提交')

  // The list has taken the form's place, and begins with the dish.
  await told(chef, '添加成功')
  await chef.waitForURL('**/dishes/dishes?type=0')
  await front(chef, 'dishes/dishes').locator('.card').first().getByText('金汤甲鱼').waitFor()
  await search(chef, 'dishes/dishes', 'jtjy')
  await card(chef, '金汤甲鱼').getByText('销量0').waitFor()
  expect(await card(chef, '金汤甲鱼').locator('img').getAttribute('src')).toContain('/pictures/')

  const waiter = await choose('A05', '金汤甲鱼')
  await tap(waiter, '下单')
  await waiter.waitForURL('**/reservation/table')
  const other = await choose('A06', '金汤甲鱼')
  // This phone hears nothing new of the menu.
  await other.route('**/dishes/index/', () => {})

  await card(chef, '金汤甲鱼').click()
  const detail = front(chef, 'detailInfo/index')
  await detail.getByText('128.50').first().waitFor()
  await detail.getByRole('button', { name: '更多' }).click()
  await tap(chef, '交易记录')
  const sale = front(chef, 'transaction/index').locator('.row', { hasText: 'A05' })
  expect(await sale.innerText()).toMatch(/¥128\.50\s+1 份/)
  await chef.goBack()

  await detail.getByRole('button', { name: '更多' }).click()
  await tap(chef, '下架')
  await chef.getByPlaceholder('请输入内容').fill('甲鱼用完')
  await tap(chef, '确定')
  await told(chef, '下架成功')
  await tap(other, '下单')
  await told(other, '金汤甲鱼已下架')

  await search(chef, 'dishes/dishes', '甲鱼')
  await card(chef, '金汤甲鱼').getByText('已下架').waitFor()
  await card(chef, '金汤甲鱼').click()
  await front(chef, 'detailInfo/index').getByRole('button', { name: '更多' }).click()
  await tap(chef, '操作记录')
  await front(chef, 'detailRecord').getByText('原因： 甲鱼用完').waitFor()
  expect([...chef.errors, ...waiter.errors, ...other.errors]).toEqual([])
})

test('a cook takes several things off the shelf at once, and a search lets go of what was ticked', async () => {
  const cook = await shop.phone({ user: 'chushi' })
  await openTile(cook, '菜品（厨师）')
  const list = front(cook, 'chef-variety')
  const dish = (name: string) => list.locator('.card', { hasText: name })
  await tap(cook, '管理菜品')
  await dish('水煮鱼').click()
  await list.getByRole('button', { name: '下架' }).waitFor()
  await search(cook, 'chef-variety', '鸡')
  await list.getByRole('button', { name: '管理菜品' }).click()
  await dish('宫保鸡丁').click()
  await dish('口水鸡').click()
  await tap(cook, '下架')
  await cook.getByText('是否要下架选中商品').waitFor()
  await tap(cook, '确定')
  await told(cook, '下架成功')
  await dish('口水鸡').getByText('已下架').waitFor()
  await dish('宫保鸡丁').getByText('已下架').waitFor()
  const off = shop.shop.sql.all<{
    name: string
  }>`select name from dishes where store_id = 1 and is_show = 1 and name <> '金汤甲鱼'`
  expect(off.map(({ name }) => name).sort()).toEqual(['口水鸡', '宫保鸡丁'])
  expect(cook.errors).toEqual([])
})

test('a finished good is changed as what it is, and keeps what was sold while the form was open', async () => {
  const owner = await shop.phone({ user: 'laoban' })
  await openTile(owner, '编辑成品')
  await tap(owner, '查看成品')
  await card(owner, '可乐').click()
  await front(owner, 'commodityView').getByText('当前餐具类型为依据').waitFor()
  await owner.open('pages/Kitchen/detailInfo/commodityEdit')
  const form = front(owner, 'commodityEdit')
  await expect.poll(() => form.getByLabel('可售数量').inputValue()).not.toBe('')
  const { sql } = shop.shop
  sql.run`update dishes set stocks = 42 where name = '可乐' and store_id = 1`
  await form.getByLabel('品牌').fill('冰泉')
  await tap(owner, '保存')
  await told(owner, '修改成功')
  // The list opens where it stands.
  await owner.waitForURL('**/dishes/dishes?type=1')
  await card(owner, '可乐').waitFor()
  const stored = sql.get`
    select stocks, is_product, card ->> 'brand' as brand from dishes where name = '可乐' and store_id = 1`
  expect(stored).toEqual({ stocks: 42, is_product: 1, brand: '冰泉' })

  // Somebody else deletes it: the pages that follow it lead to another one.
  sql.run`update dishes set removed = 1 where name = '可乐' and store_id = 1`
  await owner.open('pages/Kitchen/transaction/commodity')
  await owner.getByRole('button', { name: '查看成品' }).waitFor()
  expect(owner.errors).toEqual([])
})
