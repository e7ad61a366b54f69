import { join } from 'node:path'
import { serve } from '@hono/node-server'
import { chromium, type Browser, type Request } from 'playwright-core'
import { findBrowser } from '../tools/browser.js'
import { moveClock } from '../tools/days/clock.ts'
import { shopServer } from '../server/app.ts'
import { seed } from '../server/db/seed/index.ts'
import { listeners } from '../server/listeners.ts'
import { hashPassword } from '../server/shop/passwords.ts'
import { openShop } from '../server/shop/shop.ts'

const build = join(import.meta.dirname, '../build')
export const password = 'varnoli1'

/** A real server with a shop in memory, and phones that look at it. */
export async function startShop({
  withHistory = false,
  app: built = join(build, 'app'),
  documents = {} as Record<string, string>,
} = {}) {
  const shop = openShop(':memory:', listeners)
  seed(shop, await hashPassword(password), { withHistory })
  const app = shopServer(shop, { app: built, pictures: build })
  for (const [path, html] of Object.entries(documents)) app.get(path, (c) => c.html(html))
  const { server, port } = await new Promise<{ server: ReturnType<typeof serve>; port: number }>((resolve) => {
    const server = serve({ fetch: app.fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) => resolve({ server, port }))
  })
  const address = `http://localhost:${port}/app`
  const phones = await phonesAt(address)

  return {
    shop,
    address,
    phone: phones.phone,
    async close() {
      await phones.close()
      server.close()
      shop.close()
    },
  }
}

/** Phones that look at the app of this server. */
export async function phonesAt(address: string) {
  const browser = await openBrowser()
  return {
    /** A phone of its own: nothing stored, nobody logged in. */
    phone: (options: PhoneOptions = {}) => openPhone(browser, address, options),
    close: () => browser.close(),
  }
}

export type RunningShop = Awaited<ReturnType<typeof startShop>>

interface PhoneOptions {
  /** Logs this person in, as the app does by itself after a restart. */
  user?: string
  store?: number
  width?: number
  height?: number
  /** Pixels of the screen for each of the page: 2 draws sharp pictures, and takes four times as long. */
  scale?: number
  /** How large its owner has set the text: 1.3 is what many read best. */
  text?: number
  /** Where the phone is; the shop stays where it was. */
  timezoneId?: string
  /** Pages slide and dialogs fade, as on most phones. Without that, what comes and goes is there at once. */
  motion?: boolean
}

const openBrowser = () =>
  chromium.launch({
    executablePath: findBrowser(),
    args: ['--disable-gpu', '--disable-background-networking', '--disable-component-update', '--no-first-run'],
  })

async function openPhone(
  browser: Browser,
  address: string,
  {
    user,
    store = 1,
    width = 390,
    height = 844,
    scale = 1,
    text,
    timezoneId = 'Asia/Shanghai',
    motion,
  }: PhoneOptions = {},
) {
  const context = await browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: scale,
    hasTouch: true,
    isMobile: width < 800,
    locale: 'zh-CN',
    timezoneId,
    reducedMotion: motion ? 'no-preference' : 'reduce',
  })
  context.setDefaultTimeout(100_000)
  const { CLOCK_AHEAD } = process.env
  if (CLOCK_AHEAD) await context.addInitScript(moveClock, Number(CLOCK_AHEAD))
  await context.addInitScript(forgetWithTap)
  const page = await context.newPage()
  if (text) await (await context.newCDPSession(page)).send('Emulation.setEmulatedOSTextScale', { scale: text })
  const open = new Set<Request>()
  page.on('request', (request) => open.add(request))
  page.on('requestfinished', (request) => open.delete(request))
  page.on('requestfailed', (request) => open.delete(request))
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
  if (user) {
    await context.addInitScript(logInAtOnce, { quickEnter: { phone: user, password }, quickStore: store })
    await page.goto(address)
    await page.waitForURL('**/pages/index/index')
    // The phone has heard what this person may do.
    await page.getByRole('button', { name: '工作台', exact: true }).waitFor()
  }
  /** Nothing is on its way any more: a page often asks again with what it has just heard. */
  const settle = async () => {
    for (let quiet = 0; quiet < 3; quiet = open.size ? 0 : quiet + 1) await page.waitForTimeout(30)
  }
  return Object.assign(page, {
    errors,
    settle,
    /** Opens a page on top of this one, as a tap on a link would. */
    async open(route: string) {
      await page.evaluate(openRoute, `/app/${route}`)
      const shown = page.locator(`[data-route="/${route.split('?')[0]}"]`).last()
      await shown.waitFor({ state: 'attached' })
      await settle()
    },
  })
}

export type Phone = Awaited<ReturnType<typeof openPhone>>

const png = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGNgYGD4DwABBAEAX+XDSwAAAABJRU5ErkJggg=='
/** A photo from the phone's album. */
export const picture = (name = 'photo.png') => ({ name, mimeType: 'image/png', buffer: Buffer.from(png, 'base64') })

/** A short message counts also when this machine was too busy to see it in time. What the page repeats is told as well. */
export const told = (phone: Phone, message: string | RegExp) =>
  phone.getByText(message).first().waitFor({ state: 'attached' })

/** Taps the button of this name on whatever lies on top. */
export const tap = (phone: Phone, name: string | RegExp) =>
  phone.getByRole('button', { name, exact: true }).last().click()

/** Types a name and a password into the login page. */
export async function logIn(phone: Phone, account: string, secret = password) {
  await phone.getByPlaceholder('手机号/用户名/工号').fill(account)
  await phone.getByPlaceholder('输入密码').fill(secret)
  await phone.getByText('我已阅读并同意').click()
  await tap(phone, '登录')
}

/** The page in front, or the last one of this route; it may still be on its way. */
export const front = (phone: Phone, route?: string) =>
  phone.locator(route ? `[data-route$="/${route}"]` : '[data-route]').last()

/** What a person does on the last page of this route. */
export function on(phone: Phone, route: string) {
  const page = front(phone, route)
  // What has to be filled in has a star before its name.
  const row = (label: string) => page.getByLabel(new RegExp(`^\\*?${label}$`)).last()
  const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  return {
    tap,
    fill: (label: string, text: string) => row(label).fill(text),
    async pick(label: string, choice: string) {
      await row(label).click()
      await tap(choice)
    },
    value: (label: string) => row(label).inputValue(),
    see: (text: string | RegExp) => page.getByText(text).last().waitFor(),
    choose: (label: string) =>
      page
        .getByText(label, { exact: true })
        .and(phone.locator(':not([inert] *)'))
        .filter({ visible: true })
        .last()
        .click(),
    files: page.locator('input[type=file]'),
    count: (text: string) => page.getByText(text).count(),
  }
}

/**
 * A phone that has been here before: the splash logs in by itself, and here its pauses are short. After ten seconds a phone
 * gives up on an answer: on a busy machine it waits longer.
 */
function logInAtOnce(stored: Record<string, unknown>) {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
  const { setTimeout } = window
  const inSplash = () => document.querySelector('[data-route$="/login/auto"]') !== null
  const lasting = (pause: number) => (pause === 10_000 ? 90_000 : pause <= 2000 && inSplash() ? pause / 20 : pause)
  const adapted = (work: () => void, pause = 0, ...rest: []) => setTimeout(work, lasting(pause), ...rest)
  window.setTimeout = adapted as typeof setTimeout
}

/**
 * The words of a message stay in the page once it has gone: what was told before a tap doesn't answer it. Of a double tap
 * the first one counts.
 */
function forgetWithTap() {
  const forget = ({ detail: taps }: MouseEvent) => {
    if (taps > 1) return
    for (const { firstChild } of document.querySelectorAll('[role=status] .van-toast__text')) firstChild!.nodeValue = ''
  }
  addEventListener('mousedown', forget, { capture: true })
}

/** The app follows the browser's history, so a new entry in it opens a page. */
export function openRoute(url: string) {
  const page = { id: Math.random().toString(36), url: url.replace('/app', '') }
  history.pushState({ layers: [...history.state.layers, page] }, '', url)
  dispatchEvent(new PopStateEvent('popstate'))
}
