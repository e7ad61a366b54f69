import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, picture, startShop, type Phone, type RunningShop } from './harness.ts'

const folder = mkdtempSync(join(tmpdir(), 'update-'))
const [app, next] = [join(folder, 'app'), join(folder, 'next')]
let shop: RunningShop
beforeAll(async () => {
  const { mtimeMs: newest } = statSync('build/settings.json')
  const isNeeded = (file: string) =>
    statSync(file).isDirectory() || (statSync(file).mtimeMs === newest && !/\.(br|gz)$/.test(file))
  cpSync('build/app', app, { recursive: true, filter: isNeeded })
  shop = await startShop({ app })
})
afterAll(async () => {
  await shop.close()
  rmSync(folder, { recursive: true })
})

/** The app after a change that gives each of its files another name. */
function rebuild() {
  const names = new Set(readdirSync(join(app, 'assets')))
  const renamed = (text: string) =>
    text.replace(/[\w.-]+\.(js|css|wasm)\b/g, (name) => (names.has(name) ? `new-${name}` : name))
  mkdirSync(join(next, 'assets'), { recursive: true })
  for (const name of names) {
    const file = readFileSync(join(app, 'assets', name))
    writeFileSync(join(next, 'assets', `new-${name}`), name.endsWith('.js') ? renamed(file.toString()) : file)
  }
  writeFileSync(join(next, 'index.html'), renamed(readFileSync(join(app, 'index.html'), 'utf8')))
}

const openCheckout = async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const { order_sn } = shop.shop.sql.get<{ order_sn: string }>`
    select order_sn from tables join orders on orders.id = order_id
    where tables.store_id = 1 and exists (select id from order_lines where order_id = orders.id)`!
  await phone.open(`pages/schedule/checkout/index?order_sn=${order_sn}`)
  return phone
}

test('a phone at the checkout goes on while the shop gets a new build, and has it when it is opened again', async () => {
  const phone = await openCheckout()
  rebuild()
  const known = ['', ...readdirSync(join(app, 'assets')).map((name) => `assets/${name}`)]
  const times = JSON.stringify({ begun: Date.now(), lastBegun: 1 })
  const module = new URL('../tools/build/exchange.js', import.meta.url).href
  const work = `(await import('${module}')).exchange('${next}', '${app}', ${times})`
  const child = spawn(process.execPath, ['--input-type=module', '-e', work], { stdio: 'inherit' })
  const ended = once(child, 'exit')
  const failed: string[] = []
  while (child.exitCode === null)
    for (const name of known) {
      const reply = await fetch(`${shop.address}/${name}`)
      if (!reply.ok || !(await reply.text())) failed.push(name)
    }
  expect([await ended, failed]).toEqual([[0, null], []])

  await phone.getByText('扫一扫').click()
  await phone.getByRole('dialog', { name: '扫码' }).waitFor()
  await phone.goBack()
  expect(phone.errors).toEqual([])
  const script = () => phone.locator('script[src]').first().getAttribute('src')
  expect(await script()).not.toContain('new-')
  await phone.reload()
  expect(await script()).toContain('new-')
  await phone.getByText('扫一扫').waitFor()
})

async function askedOn(phone: Phone) {
  await phone.getByText('页面加载失败').waitFor()
  await phone.getByRole('button', { name: '取消' }).click()
  await phone.getByText('页面加载失败').waitFor({ state: 'hidden' })
}

test('a scanner whose reader cannot be fetched asks like a page, and blames no camera', async () => {
  const phone = await openCheckout()
  await phone.evaluate(() => {
    const getUserMedia = async () => document.createElement('canvas').captureStream()
    Object.defineProperty(navigator, 'mediaDevices', { value: { getUserMedia } })
  })
  await phone.route(/\.wasm$/, (route) => route.abort())
  await phone.getByText('扫一扫').click()
  await askedOn(phone)
  expect(await phone.getByRole('dialog', { name: '扫码' }).count()).toBe(0)

  await phone.unrouteAll()
  await phone.getByText('扫一扫').click()
  await phone.getByText('将二维码或条形码放入框内').waitFor()
})

test('what a page needs later is asked about like a page when it cannot be fetched', async () => {
  const phone = await openCheckout()
  const isAsked = () => askedOn(phone)
  await phone.route(/\/(new-)?(open|crop-picture|quill)-[^/]*\.js$|\/app\/$/, (route) => route.abort())
  await phone.getByText('扫一扫').click()
  await isAsked()

  await phone.open('pages/Kitchen/detailInfo/add_cuisine')
  await front(phone).getByLabel('菜品名称').fill('金汤甲鱼')
  await front(phone).locator('input[type=file]').first().setInputFiles(picture())
  await isAsked()
  expect(await front(phone).getByLabel('菜品名称').inputValue()).toBe('金汤甲鱼')

  // Without its editor a page is none.
  await phone.open('pages/policy/policyRulesEdit')
  await isAsked()
  await expect.poll(() => phone.url()).toContain('add_cuisine')
})
