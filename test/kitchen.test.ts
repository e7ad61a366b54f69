/*
 * Drives the kitchen and staff pages in a real browser and checks both what the pages tell and
 * what they list afterwards. One shop in memory is started before the tests and closed after them,
 * and the tests run concurrently against it. So each keeps to records the others leave alone: its
 * own category, position or dish.
 */
import { afterAll, beforeAll, test } from 'vitest'
import { startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** A phone at the page that this tile of the workbench opens. */
async function at(tile: string, user: string) {
  const phone = await shop.phone({ user })
  await phone.getByRole('tab', { name: '菜品' }).click()
  await phone.getByText(tile, { exact: true }).filter({ visible: true }).last().click()
  const button = (name: string) => phone.getByRole('button', { name, exact: true })
  // Locators are looked up anew at each use, so these helpers outlive a redrawn page. The last
  // match is tapped because pages and sheets opened later stand further down.
  return { phone, button, tap: (name: string) => button(name).last().click() }
}

test.concurrent('a category is added, renamed to another kind and deleted; one with dishes stays', async ({
  expect,
}) => {
  const { phone, button, tap } = await at('类别编辑', 'chushizhang')
  const name = phone.getByPlaceholder('输入新类别名称').last()
  await tap('添加菜品')
  await name.fill('凉菜')
  await tap('确认')
  await told(phone, '已有同名的品类')
  // The refused name leaves the sheet open, so the same field is simply filled again.
  await name.fill('时令小吃')
  await name.press('Enter')
  await told(phone, '添加成功')

  await tap('时令小吃')
  await tap('编辑')
  expect(await name.inputValue()).toBe('时令小吃')
  await name.fill('伴手礼')
  await phone.getByText('成品类').filter({ visible: true }).last().click()
  await tap('确认')
  await told(phone, '修改成功')
  await button('添加菜品').waitFor()
  const chips = phone.locator('section').getByRole('button')
  // The message can come before the list is redrawn, hence the poll. The new kind also moves the
  // category to the very end.
  await expect.poll(async () => (await chips.allInnerTexts()).at(-1)).toBe('伴手礼')

  // Still marked after the change, it is taken up again.
  await tap('伴手礼')
  await tap('编辑')
  expect(await name.inputValue()).toBe('伴手礼')
  await tap('取消')
  await tap('删除')
  await tap('确认')
  await told(phone, '删除成功')
  await expect.poll(() => button('伴手礼').count()).toBe(0)

  await tap('凉菜')
  await tap('删除')
  await tap('确认')
  await told(phone, /该品类下还有\d+个菜品（.+），不能删除/)
  // A second tap lets go of it.
  await tap('凉菜')
  await button('添加菜品').waitFor()
  expect(phone.errors).toEqual([])
})

test.concurrent('whoever deletes a position reads that its rule of pay ends with it', async ({ expect }) => {
  const { sql } = shop.shop
  // The ids chain the rows: the position's id goes into the rule, and the rule's id into its term.
  const { lastInsertRowid: id } = sql.run`
    insert into departments (store_id, name, type, level, began_as) values (1, '传菜员', 0, 0, '传菜员')`
  const { lastInsertRowid: rule } = sql.run`
    insert into performance_rules (store_id, department_id, is_global, type, tiers)
    values (1, ${id}, 0, 0, '[{"aim":0,"bonus":100,"ratio":1}]')`
  sql.run`insert into performance_terms (rule_id, start_time) values (${rule}, 1)`
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/warehouse/warehouseList/department')
  for (const button of ['前厅', '传菜员', '删除', '确认']) await tap(phone, button)
  await told(phone, '删除成功，它的绩效规则也已停用')
  expect(phone.errors).toEqual([])
})

test.concurrent('a dish is sold out and refilled, and the log tells who did it', async ({ expect }) => {
  const { phone, button, tap } = await at('余量修改', 'fuwuyuan')
  await phone.getByPlaceholder('输入菜品名称').fill('水煮鱼')
  const dish = phone.locator('.found .stock-line')
  const set = async (action: string, hint: string, left: string) => {
    await dish.getByRole('button', { name: action }).click()
    await phone.getByPlaceholder(hint).fill(left)
    await tap('确认')
    // Without this wait the next step could hit a sheet that is still closing. It holds for a
    // refused entry too, so the sheet closes then as well.
    await phone.getByPlaceholder(hint).waitFor({ state: 'hidden' })
  }
  await set('修改余量', '设置余量', '')
  await told(phone, '请输入正确的余量')
  await set('修改余量', '设置余量', '0')
  await dish.getByText('余量: 0').waitFor()
  // At 0 left the button has another name and its field another hint; 0 and 25 more make 25.
  await set('估清', '添加库存', '25')
  await dish.getByText('余量: 25').waitFor()

  await tap('操作记录')
  const rows = phone.locator('[data-route$=operationRecord\\/index] .row', { hasText: '水煮鱼' })
  // Two rows, for 0 and 25: the refused empty entry has left none.
  await expect.poll(() => rows.count()).toBe(2)
  // The newest change stands first: dish, date and time, 25 left, then a name.
  expect(await rows.first().innerText()).toMatch(/水煮鱼\s+[\d-]+ [\d:]+\s+25\s+\S+/)

  // Nobody but the waiter has changed anything.
  await tap('筛选')
  await phone.getByText('全部员工').click()
  await phone.getByText('刘大勇').filter({ visible: true }).last().click()
  await tap('确定')
  // Two buttons can share this name: the line above presses the last, this one the first.
  await button('确定').first().click()
  await expect.poll(() => rows.count()).toBe(0)
  await tap('筛选')
  await tap('重置')
  await expect.poll(() => rows.count()).toBe(2)
  expect(phone.errors).toEqual([])
})
