import type { Locator } from 'playwright-core'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, on, picture, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('a sheet that has saved takes no further tap while it closes', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  // Sheets take their time, as on most phones.
  await phone.emulateMedia({ reducedMotion: 'no-preference' })
  await phone.open('pages/shopManage/table/editTable')
  await tap(phone, /^(添加|新增)/)
  await phone.getByLabel('区域名称').fill('露台')
  const sheet = phone.locator('.page-sheet:visible')
  const { x, y, width, height } = (await sheet.getByRole('button', { name: '确认' }).boundingBox())!
  const sent: string[] = []
  phone.on('request', (request) => request.url().includes('/area/handle/') && sent.push(request.url()))
  while (await sheet.isVisible()) await phone.mouse.click(x + width / 2, y + height / 2)
  await phone.settle()
  expect(sent).toHaveLength(1)
})

test('the second tap of two answers no question that has only just come', async () => {
  const phone = await shop.phone({ user: 'laoban', motion: true })
  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  const form = front(phone)
  await form.getByLabel('菜品名称').fill('松鼠桂鱼')
  await form.getByLabel('售价').first().fill('100')
  await form.getByLabel('会员价').fill('200')
  await form.getByLabel('菜品分类').click()
  await tap(phone, '招牌菜')
  await tap(phone, '提交')
  await phone.getByText('会员价高于售价').waitFor()
  // Two more come while the first answer is on its way.
  await phone.getByRole('button', { name: '确定' }).click({ clickCount: 3, delay: 50 })
  const twin = phone.getByText('已有松鼠桂鱼')
  await twin.waitFor()
  await phone.waitForTimeout(300)
  expect(await twin.isVisible()).toBe(true)
  await tap(phone, '取消')
  await twin.waitFor({ state: 'hidden' })
})

test('sheets come in from the edge over a page that stands still', async () => {
  const phone = await shop.phone({ user: 'laoban', motion: true })
  await phone.open('pages/policy/policyContent?rule_id=1')
  const moving = phone.locator('.ready, [class*="slide-"], .van-overlay:visible')
  const scrolled: string[] = []
  await phone.exposeFunction('note', (what: string) => scrolled.push(what))
  await phone.evaluate(() => {
    const { note } = window as unknown as { note(what: string): void }
    addEventListener('scroll', ({ target }) => note((target as Element).className), { capture: true })
  })
  for (const [opener, sheet] of [
    ['查看目录', '目录'],
    ['操作', '操作'],
  ] as const) {
    // A click that doesn't reach its button yet scrolls the page to it, and is tried again.
    await expect.poll(() => moving.count()).toBe(0)
    await front(phone).getByRole('button', { name: opener }).first().click()
    const dialog = phone.getByRole('dialog', { name: sheet })
    await expect.poll(() => dialog.evaluate((sheet) => sheet === document.activeElement)).toBe(true)
    await phone.settle()
    await phone.goBack()
    await dialog.waitFor({ state: 'hidden' })
  }
  expect(scrolled).toEqual([])
})

/** Phones make the page smaller, and lead to the field; iPhones lay their keyboard over it. */
const keyboards = {
  async 'takes half of the screen'(phone: Phone, field: Locator) {
    await phone.setViewportSize({ width: 360, height: 370 })
    await field.evaluate((field: Element & { scrollIntoViewIfNeeded?(): void }) => field.scrollIntoViewIfNeeded!())
  },
  'lies over half of the screen': (phone: Phone) =>
    phone.evaluate(() => {
      Object.defineProperty(visualViewport, 'height', { value: 370 })
      visualViewport!.dispatchEvent(new Event('resize'))
    }),
}

test.each(Object.entries(keyboards))(
  'a keyboard that %s hides neither the field nor the button that sends it',
  async (_, open) => {
    for (const [route, label, send] of [
      ['Kitchen/detailInfo/add_cuisine', '售价', '提交'],
      ['member/recharge/index?uid=3', '备注信息', '扫码收款'],
    ] as const) {
      const phone = await shop.phone({ user: 'laoban', width: 360, height: 720 })
      await phone.open(`pages/${route}`)
      const field = front(phone).getByLabel(label).first()
      await field.click()
      await open(phone, field)
      const inSight = () =>
        field.evaluate((field) => {
          const { left, bottom } = field.getBoundingClientRect()
          return bottom < 370 && document.elementFromPoint(left + 1, bottom - 1) === field
        })
      await expect.poll(inSight, { message: label }).toBe(true)
      const button = await front(phone).getByRole('button', { name: send }).boundingBox()
      expect(button!.y + button!.height).toBeLessThan(370)
    }
  },
)

test('of a long text the line that was tapped stays in sight as an iPhone opens its keyboard', async () => {
  const phone = await shop.phone({ user: 'laoban', width: 360, height: 720 })
  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  const text = front(phone).getByLabel('菜品介绍')
  await text.fill('一行\n'.repeat(28))
  await text.evaluate((text) => text.scrollIntoView())
  const before = (await text.boundingBox())!.y
  await text.click({ position: { x: 50, y: 500 - before } })
  await keyboards['lies over half of the screen'](phone)
  const line = (await text.boundingBox())!.y + 500 - before
  expect(line).toBeGreaterThan(48)
  expect(line).toBeLessThan(300)
})

test('a page rests while one types into the bar at its bottom', async () => {
  const phone = await shop.phone({ user: 'laoban', width: 360, height: 370 })
  await phone.open('pages/member/recharge/index?uid=3')
  const sum = front(phone).getByLabel('支付金额')
  const before = await front(phone).getByRole('tab').first().boundingBox()
  await sum.pressSequentially('500')
  expect(await front(phone).getByRole('tab').first().boundingBox()).toEqual(before)
})

test('a refused save leads to the first row that has to be filled in', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/warehouse/warehouseList/add_user')
  const form = on(phone, 'add_user')
  const led = () => phone.evaluate(() => document.activeElement?.closest('.row')?.querySelector('label')?.textContent)
  await form.tap('保存')
  await expect.poll(led).toBe('*姓名')
  await form.fill('姓名', '新同事')
  await form.tap('保存')
  await expect.poll(led).toBe('*手机号码')

  // What the refusal names has no star here.
  await phone.open('pages/activity/activityView')
  await on(phone, 'activityView').tap(/^(保存|创建|提交|确认)$/)
  await expect.poll(led).toBe('开始日期')

  // Nor is everything that has to be chosen a row of the form.
  const others = [
    ['performance/lobbyView', /选择部门/],
    ['member_activity/consume', /当餐金额超过/],
  ] as const
  for (const [route, missing] of others) {
    await phone.open(`pages/${route}`)
    await on(phone, route).tap(/^(保存|确定)$/)
    await expect.poll(() => phone.locator(':is(.list-row, .row):focus-within').textContent()).toMatch(missing)
  }
})

test('back closes a picture and leaves its form; a cropper that comes too late lies over no other page', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const form = () => front(phone, 'add_cuisine')
  const choosePicture = () => form().locator('input[type=file]').first().setInputFiles(picture())
  const openLayers = () => phone.evaluate(() => history.state.layers.length)
  let fetched = () => {}
  const network = new Promise<void>((resolve) => (fetched = resolve))
  await phone.route('**/crop-picture-*.js', (route) => network.then(() => route.continue()))

  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  await choosePicture()
  await phone.goBack()
  fetched()
  await phone.settle()
  expect(await openLayers()).toBe(1)

  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  await form().getByLabel('菜品名称').fill('金汤甲鱼')
  await choosePicture()
  await phone.locator('.crop').getByText('确定').click()
  await form().locator('.van-uploader__preview-image').click()
  const preview = phone.locator('.van-image-preview')
  await preview.waitFor()
  await phone.goBack()
  await preview.waitFor({ state: 'hidden' })
  expect(await form().getByLabel('菜品名称').inputValue()).toBe('金汤甲鱼')
  expect([await openLayers(), phone.errors]).toEqual([2, []])
})

test('the frame of the cropper begins around the whole photo', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  const photo = await sharp({ create: { width: 1200, height: 800, channels: 3, background: 'red' } })
    .png()
    .toBuffer()
  await front(phone)
    .locator('input[type=file]')
    .first()
    .setInputFiles({ ...picture(), buffer: photo })
  const widths = () =>
    phone
      .locator('cropper-image, cropper-selection')
      .evaluateAll((boxes) => boxes.map((box) => Math.round(box.getBoundingClientRect().width)))
  await expect.poll(widths).toEqual([358, 358])
})

test('the scanner opens once, and only over the page that asked for it', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const { order_sn } = shop.shop.sql.get<{ order_sn: string }>`
    select order_sn from tables join orders on orders.id = order_id
    where tables.store_id = 1 and exists (select id from order_lines where order_id = orders.id)`!
  const scanner = phone.getByRole('dialog', { name: '扫码' })
  const scan = async () => {
    await phone.open(`pages/schedule/checkout/index?order_sn=${order_sn}`)
    await phone.getByText('扫一扫').last().dblclick()
  }
  let fetched = () => {}
  const network = new Promise<void>((resolve) => (fetched = resolve))
  await phone.route('**/open-*.js', (route) => network.then(() => route.continue()))

  await scan()
  await phone.goBack()
  fetched()
  await phone.settle()
  expect([await scanner.count(), await phone.getByText('扫码失败').count()]).toEqual([0, 0])

  await scan()
  await scanner.waitFor()
  await phone.settle()
  expect(await scanner.count()).toBe(1)
  // The page has its own way back where the scanner is closed.
  await scanner.getByLabel('关闭').dblclick()
  await told(phone, '扫码失败')
  await phone.settle()
  expect(phone.url()).toContain('checkout')
})

test('the keyboard stays in the sheet on top, and is back where it was when that has closed', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/shopManage/table/editTable')
  expect(await phone.title()).toBe('桌台区域编辑')
  const opener = front(phone).getByRole('button', { name: '添加区域' }).last()
  await opener.press('Enter')
  const sheet = phone.getByRole('dialog', { name: '添加区域' })
  await sheet.waitFor()
  const reached = new Set<string>()
  for (let step = 0; step < 12; step++) {
    await phone.keyboard.press('Tab')
    reached.add(
      await phone.evaluate(
        () => document.activeElement!.closest('[role=dialog]')?.ariaLabel ?? document.activeElement!.tagName,
      ),
    )
  }
  // Past the last button comes the browser itself.
  expect([...reached].sort()).toEqual(['BODY', '添加区域'])
  await sheet.getByLabel('区域名称').fill('后院')
  await phone.keyboard.press('Enter')
  await phone.getByRole('status').getByText('添加成功').waitFor({ state: 'attached' })
  await expect.poll(() => opener.evaluate((button) => button === document.activeElement)).toBe(true)
})
