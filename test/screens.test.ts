/*
 * Drives single screens through a browser and checks what they show after taps, typing and going
 * back. One shop is started for the whole file, and every test runs concurrently against it, so a
 * change to the shop's data in one test could show up in another. Each test gets a phone of its
 * own from `at`, whose `tap` clicks the first button of exactly that name; the harness's own `tap`
 * is therefore imported as `tapLast`. Where a name occurs more than once and a later one is meant,
 * the tests go through `button(...).last()`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startShop, tap as tapLast, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** A phone with this page open, and its buttons. */
async function at(route: string) {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open(route)
  // The exact match keeps a short name such as 删除 from also finding longer names that contain it.
  const button = (name: string) => phone.getByRole('button', { name, exact: true })
  return { phone, button, tap: (name: string) => button(name).first().click() }
}

test.concurrent('the fixed workbench finds tiles by group, and keeps its place while they are open', async () => {
  const { phone, button, tap } = await at('pages/bossIndex/index')
  // Seeing this tile first gives the count of 0 further down its meaning: the tile was there until
  // the group was chosen.
  await button('拜师').waitFor()
  await phone.getByRole('tab', { name: '菜品' }).click()
  await tap('编辑品类')
  await phone.waitForURL('**/pages/schedule/ordering/kitchenEdit')
  await phone.goBack()
  await button('编辑品类').waitFor()
  // `count()` doesn't wait, so the `waitFor` before it has to make sure that the tiles are back.
  expect(await button('拜师').count()).toBe(0)

  await tap('菜单')
  await tap('应用详情')
  await phone.waitForURL('**/pages/about/about')
  await phone.goBack()
  await button('编辑品类').waitFor()
  await button('应用详情').waitFor({ state: 'hidden' })
})

test.concurrent('a reason for complaints joins its own type; shares stay typed for each party', async () => {
  const { phone, button, tap } = await at('pages/complaints/complaints')
  const chosen = () => phone.locator('[aria-pressed=true]').allInnerTexts()
  await tap('菜量')
  await tap('上菜慢')
  // 菜量 is no longer pressed: a second type replaces the first, and one of its reasons is pressed
  // without a tap.
  expect(await chosen()).toEqual(['上菜慢', '未及时起菜'])

  await tap('添加详情')
  await button('确定').last().click()
  await told(phone, '请输入原因')
  await phone.getByPlaceholder('请输入内容').fill('等位太久')
  await button('确定').last().click()
  await button('等位太久').waitFor()
  // The added reason is offered but not chosen.
  expect(await chosen()).toEqual(['上菜慢', '未及时起菜'])
  await tap('操作失误')
  expect(await button('等位太久').count()).toBe(0)

  const party = (name: string) => phone.getByText(name, { exact: true }).first().click()
  await party('前厅&后厨')
  await phone.getByLabel('当桌服务员').fill('30%')
  await party('前厅')
  // Each choice of party has fields of its own: 30% belongs to 前厅&后厨, is absent under 前厅, and is
  // back on return.
  expect(await phone.getByLabel('当桌服务员').inputValue()).toBe('')
  await party('前厅&后厨')
  expect(await phone.getByLabel('当桌服务员').inputValue()).toBe('30%')
})

test.concurrent('the collection code shows the amount as it was typed', async () => {
  const { phone, tap } = await at('pages/schedule/paymentCode/index')
  await tap('设置金额')
  // An ampersand separates parameters in a query, so an amount put into an address unescaped would
  // arrive as 88.50 only.
  await phone.getByLabel('收款金额').fill('88.50&1')
  await tap('确定')
  await phone.getByText('¥ 88.50&1', { exact: true }).waitFor()
  await tap('清除金额')
  await phone.getByRole('button', { name: '设置金额' }).waitFor()
})

// Tests here that poll take `expect` from their context, which ties it to this test while others
// run.
test.concurrent('a portion is opened with its prices; a grade is renamed, another added, one taken away', async ({
  expect,
}) => {
  const { phone, button, tap } = await at('pages/Kitchen/detailInfo/addSize')
  const grades = () => phone.locator('.choice-chips button').allInnerTexts()
  const name = async (text: string) => {
    await phone.getByPlaceholder('输入', { exact: true }).fill(text)
    await tap('确认')
    // Without this wait, the next step could still meet the old dialog.
    await phone.getByPlaceholder('输入', { exact: true }).waitFor({ state: 'hidden' })
  }
  await tap('中辣')
  await button('编辑').last().click()
  await name('重辣')
  await button('添加明细').last().click()
  await name('变态辣')
  // The new name takes the place of 中辣, while an added grade goes to the end.
  expect(await grades()).toEqual(['微辣', '重辣', '麻辣', '变态辣'])
  await tap('麻辣')
  await tap('删除')
  await phone.getByText('确定要删除"麻辣"').waitFor()
  // The first 删除 opened the question; the last one on the page answers it.
  await button('删除').last().click()
  await expect.poll(grades).toEqual(['微辣', '重辣', '变态辣'])

  await tap('添加明细')
  await phone.getByPlaceholder('如:半份').fill('小份')
  await phone.getByPlaceholder('如:100').fill('58')
  await phone.getByPlaceholder('如:90').fill('50')
  await tap('确认')
  await phone.getByText('售价:￥58.00　会员价:￥50.00').waitFor()
})

test.concurrent('earnings are shared with whom the sheet says, and with nobody once all are taken back', async ({
  expect,
}) => {
  const { phone, tap } = await at('pages/property/performance')
  const shares = phone.getByPlaceholder('输入 %')
  // A tap on a checkbox toggles it, and the sheet remembers earlier choices, so naming somebody a
  // second time takes them back.
  const choose = async (...names: string[]) => {
    await tap('调拨')
    for (const name of names) await phone.getByRole('checkbox', { name }).click()
    await tap('确定')
  }
  await choose('马军', '宋云')
  await expect.poll(() => shares.count()).toBe(2)
  await shares.last().fill('40')
  await choose('马军')
  await expect.poll(() => shares.count()).toBe(1)
  // The 40 was typed in the second of two fields; with 马军 gone it stands in the only one, so a
  // share follows its person and not its position.
  expect(await shares.inputValue()).toBe('40')
  await choose('宋云')
  await expect.poll(() => shares.count()).toBe(0)
})

test.concurrent('the filter of members and the end of a duel lead back to where they were opened', async () => {
  const { phone, tap } = await at('pages/schedule/coupon/member')
  for (const way of ['取消', '确定']) {
    await tap('筛选')
    await phone.waitForURL('**/memberChange*')
    const from = phone.getByLabel(/从$/).first().locator('input')
    await from.fill('20')
    await phone.locator('.choice-chips:visible button').last().click()
    // Choosing a chip must not wipe the number typed beside it.
    expect(await from.inputValue()).toBe('20')
    await tap(way)
    await phone.waitForURL('**/pages/schedule/coupon/member*')
  }
  const duels = await at('pages/PkAactivity/staff_record')
  const result = duels.phone.getByText('胜利')
  // The screen's own button and the browser's way back must both close the result without leaving
  // the list beneath it.
  for (const leave of [() => tapLast(duels.phone, '返回'), () => duels.phone.goBack()]) {
    await duels.tap('充值PK-孙磊')
    await result.waitFor()
    await leave()
    await result.waitFor({ state: 'hidden' })
    expect(duels.phone.url()).toContain('staff_record')
  }
})

test.concurrent('a sheet that stands open can be closed and opened again; a count stays in its own line', async () => {
  const { phone, tap } = await at('pages/warehouse/transfer/transferlist')
  const cart = phone.getByText('清空购物车')
  await cart.waitFor()
  await tap('关闭')
  await cart.waitFor({ state: 'hidden' })

  await phone.getByLabel('西红柿').first().fill('11')
  await phone.getByRole('button', { name: '增加' }).first().click()
  await tap('查看')
  await cart.waitFor()
  // The first line went from 11 to 12 with one tap on 增加; the other two lines of the same name
  // keep their 9.
  expect(
    await phone.getByLabel('西红柿').evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value)),
  ).toEqual(['12', '9', '9'])
})

test.concurrent('a form of a screen keeps each row, and takes no more than it has room for', async () => {
  const { phone, tap } = await at('pages/warehouse/property/mypropertyCreate')
  await phone.getByLabel('适用部门').click()
  await tap('确定')
  await phone.locator('.form').getByText('不详/历史资产').waitFor()
  await phone.getByLabel('品牌').fill('十六个字以内的品牌名称再多就放不下了')
  // The text typed has 18 characters, of which 16 are kept.
  expect(await phone.getByLabel('品牌').inputValue()).toHaveLength(16)
  expect(await phone.getByLabel('资产名称').inputValue()).toBe('')
})

test.concurrent('names in use are not deleted, and a name typed before is still there', async () => {
  const { phone, button, tap } = await at('pages/warehouse/warehouse/Gearopeningedit')
  await tap('添加')
  await phone.getByPlaceholder('请输入名称').fill('粤菜档')
  await tap('取消')
  // Nothing is chosen yet, so there is nothing to delete.
  expect(await button('删除').count()).toBe(0)
  await phone.getByRole('button', { name: '川菜档' }).nth(2).click()
  await tap('删除')
  await phone.getByText('该档口下有菜品，无法删除').waitFor()
  await tap('确定')
  // The refused deletion leaves all seven buttons whose names contain 川菜档.
  expect(await phone.getByRole('button', { name: '川菜档' }).count()).toBe(7)
  await button('编辑').last().click()
  // 取消 closed the dialog but kept the draft, which shows up even when the dialog is opened by
  // another button.
  expect(await phone.getByPlaceholder('请输入名称').inputValue()).toBe('粤菜档')
})
