/*
 * Drives the app's page stack in a browser and checks that the browser's history and the screen
 * stay in step. Two short walks go through fixed cases: typed text, panels, tabs and reloads. The
 * long one draws up to a hundred steps on a build whose stack is reachable as `app`: `take` does a
 * step inside the page, `leaves` works out which layers should then lie open, and `look` reads
 * which do. The expected layers carry over from step to step, so one step has to be settled before
 * the next is drawn.
 */
import { statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, startShop, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('pages lie in a stack: the one beneath keeps its text, and back closes panels before pages', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const top = (route: string) => phone.locator(`[data-route="/pages/${route}"]:visible`)
  const back = () => phone.evaluate(() => history.back())

  await phone.open('pages/login/changePwd')
  await top('login/changePwd').locator('input').first().fill('typed before')
  await phone.open('pages/test/pages/popup')
  const panel = phone.getByText('这是一个底部弹窗')
  await phone.getByRole('button', { name: '底部弹窗' }).click()
  await panel.waitFor()
  await back()
  await panel.waitFor({ state: 'hidden' })
  expect(await top('test/pages/popup').count()).toBe(1)

  // Closed by a tap beside it, or by a reload, a panel leaves nothing behind in the history.
  await phone.getByRole('button', { name: '底部弹窗' }).click()
  await panel.waitFor()
  await phone.mouse.click(200, 100)
  await panel.waitFor({ state: 'hidden' })
  // A single back has to reach the password page; an entry left over from the panel would use up
  // this step and keep the popup page in front.
  await back()
  await top('login/changePwd').waitFor()
  expect(await top('login/changePwd').locator('input').first().inputValue()).toBe('typed before')
  await phone.open('pages/bossIndex/index')
  await phone.getByLabel('菜单').last().click()
  await phone.getByText('应用详情').waitFor()
  await phone.reload()
  await top('bossIndex/index').waitFor()
  await back()
  await top('login/changePwd').waitFor()

  await back()
  await top('index/index').waitFor()
  await phone.getByText('我的', { exact: true }).click()
  await top('property/property_index').waitFor()
  await back()
  await top('index/index').waitFor()
  expect(phone.errors).toEqual([])
})

test('after a reload the pages beneath have yet to be fetched, and back leads past one that is on its way', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/login/changePwd')
  await phone.open('pages/policy/policy')
  await phone.reload()
  await front(phone, 'policy/policy').waitFor()
  // Set only after the reload, so that the script is held back when the first back asks for it and
  // the second back can come meanwhile.
  await phone.route('**/changePwd*.js', async (script) => {
    await phone.waitForTimeout(500)
    await script.continue()
  })
  await phone.goBack()
  await phone.goBack()
  await expect.poll(() => front(phone).getAttribute('data-route')).toBe('/pages/index/index')
})

type App = typeof import('../app/router/stack.ts') &
  typeof import('../app/bridge/cover.ts') &
  typeof import('../app/bridge/dialogs.ts')
declare global {
  /** The app's own stack, and the panels that the test has opened, each with what closes it from within. */
  var app: App & { panels: Map<string, () => void> }
}

/**
 * A missing file counts as changed at 0, so without a marker the comparison in `buildOpen` fails
 * and the app is built.
 */
const changed = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0

/** Builds the app with its stack within reach, unless that was done since the app itself was last built. */
async function buildOpen(outDir: string) {
  const done = `${outDir}.done`
  const app = join(import.meta.dirname, '../build/settings.json')
  // This test file counts too, because the code put into the build stands in it. The marker is
  // written last, so a build that throws is tried again next time.
  if (changed(done) > Math.max(changed(app), changed(import.meta.filename))) return
  const open = `
    import * as stack from './router/stack.ts'
    import * as cover from './bridge/cover.ts'
    import * as dialogs from './bridge/dialogs.ts'
    window.app = { ...stack, ...cover, ...dialogs, panels: new Map() }\n`
  const transform = (code: string, id: string) => (id.endsWith('/app/main.ts') ? open + code : undefined)
  await build({ logLevel: 'error', build: { outDir }, plugins: [{ name: 'open', transform }] })
  writeFileSync(done, '')
}

interface Step {
  does: 'push' | 'redirect' | 'switchTab' | 'back' | 'ask' | 'cover' | 'uncover' | 'phoneBack' | 'phoneBackAndOn'
  /** The page or panel that it opens */
  opens: string
  /** A choice closes its panel first */
  fromPanel: boolean
}

/** Does in the app what a page or its user would do. */
async function take({ does, opens, fromPanel }: Step) {
  // Runs inside the page, so it can use only its argument and the page's globals, not the
  // constants of this file.
  const { panels, push, redirect, switchTab, back, openForResult, coverPage, top } = app
  if (fromPanel) [...panels.values()].at(-1)?.()
  // Not awaited, here and below, so that the call returns while the page may still be moving and
  // the next step can overlap with it.
  if (does === 'push') void push(opens)
  if (does === 'redirect') void redirect(opens)
  if (does === 'switchTab') void switchTab(opens)
  if (does === 'back') void back()
  if (does === 'cover')
    panels.set(
      opens,
      coverPage(() => panels.delete(opens)),
    )
  if (does === 'phoneBack') history.back()
  if (does === 'phoneBackAndOn') {
    // An answer leads on while the phone still goes back.
    const { length } = history.state.layers
    history.back()
    // `history.back()` returns before the state changes, so the length read beforehand shows when
    // the step back has landed; the push follows at once.
    while (history.state.layers.length === length) await scheduler.yield()
    void push(opens)
  }
  if (does === 'ask') {
    // The page that is asked hands its answer back, which leads on to another page.
    const answer = openForResult(`${opens}&asked`)
    while (!top.value!.url.endsWith('asked')) await new Promise(requestAnimationFrame)
    void back('chosen')
    if ((await answer) === 'chosen') void push(opens)
  }
}

const home = '/pages/index/index'
const tabs = [home, '/pages/property/property_index', '/pages/schedule/reservation/table']
const routes = ['about/about', 'login/changePwd', 'bossIndex/index', 'index/notify', 'permission/permission']

/** What lies open after a step: pages, and the panels over the last of them. */
function leaves(open: string[], { does, opens, fromPanel }: Step) {
  const pages = open.filter((layer) => layer.startsWith('/'))
  // Pages come first, so the rest are panels. With `[home, 'panel 3', 'panel 4']` a choice from a
  // panel leaves `['panel 3']`; with no panels the slice stays empty.
  const panels = open.slice(pages.length, fromPanel ? -1 : undefined)
  // Going back from a lone page ends at home: a redirect on `[home]` leaves `[opens]`, and back
  // then gives `[home]`.
  const below = pages.length > 1 ? pages.slice(0, -1) : [home]
  return {
    push: [...pages, opens],
    ask: [...pages, opens],
    redirect: [...pages.slice(0, -1), opens],
    switchTab: [...new Set([home, opens])],
    back: below,
    cover: [...pages, ...panels, opens],
    uncover: [...pages, ...panels],
    phoneBack: panels.length ? [...pages, ...panels.slice(0, -1)] : below,
    phoneBackAndOn: [...(panels.length ? pages : below), opens],
  }[does]
}

/**
 * `cover` stands twice, so two draws in ten open a panel, and several can pile up.
 */
const kinds = [
  'push',
  'redirect',
  'switchTab',
  'back',
  'ask',
  'cover',
  'cover',
  'uncover',
  'phoneBack',
  'phoneBackAndOn',
] as const

/** What the history names, and what the screen shows. */
function look() {
  // Pages are read from the history but panels from the app's own map, while `entries` counts both
  // in the history. A closed panel that left its entry behind thus makes `entries` exceed the
  // expected length.
  const layers: { url: string; panel?: true }[] = history.state.layers
  const pages = layers.filter(({ panel }) => !panel).map(({ url }) => url)
  const inFront = app.top.value!.url
  return {
    open: [...pages, ...app.panels.keys()],
    entries: layers.length,
    inFront,
    address: location.href.split('/app')[1],
  }
}

/** iPhones step back over entries that no tap has led to, and over one more: here over two, where there are more. */
function neverTapped() {
  Object.defineProperty(navigator, 'userActivation', { value: { isActive: false } })
  // With four layers this lands two down, yet `leaves` still expects only the top one to be gone,
  // as on any phone.
  history.back = () => history.go(history.state.layers.length > 3 ? -2 : -1)
}

test.each([
  ['a phone', () => {}],
  ['an iPhone that nobody taps', neverTapped],
])('whatever pages, panels and %s do, the history agrees with the screen', async (_, phoneKind) => {
  const outDir = join(import.meta.dirname, '../build/open')
  await buildOpen(outDir)
  const shop = await startShop({ app: outDir })
  const phone = await shop.phone({ user: 'laoban' })
  // The init script takes effect only in documents loaded later, such as after the reloads; the
  // line after it covers the one already open.
  await phone.addInitScript(phoneKind)
  await phone.evaluate(phoneKind)
  // Pages slide: most steps come while one still does.
  await phone.emulateMedia({ reducedMotion: 'no-preference' })

  let open = [home]
  let random = 12
  // The fixed start gives the same steps on each run. First 12 * 48271 = 579252, and % 10 makes
  // that 2, a `switchTab`. The products stay small enough to be exact.
  const below = (limit: number) => (random = (random * 48271) % 2147483647) % limit
  const taken: string[] = []
  const agrees = (open: string[]) => {
    const inFront = open.findLast((layer) => layer.startsWith('/'))
    return expect
      .poll(() => phone.evaluate(look), { message: taken.slice(-4).join(', ') })
      .toEqual({ open, entries: open.length, inFront, address: inFront })
  }
  for (let step = 1; step <= 100; step++) {
    const does = kinds[below(kinds.length)]!
    // A `phoneBack` may close a panel first, so three layers leave at least two, and going back
    // doesn't leave the app.
    if (does.startsWith('phoneBack') && open.length < 3) continue
    const url = does === 'switchTab' ? tabs[below(3)]! : `/pages/${routes[below(5)]}?step=${step}`
    // `uncover` does nothing but close a panel, and `phoneBackAndOn` closes none; neither draws a
    // number for it. For the others it is an even chance, without effect where no panel is open.
    const next: Step = {
      does,
      opens: does === 'cover' ? `panel ${step}` : url,
      fromPanel: does === 'uncover' || (does !== 'phoneBackAndOn' && below(2) > 0),
    }
    taken.push(`${does} ${next.opens}${next.fromPanel ? ' from a panel' : ''}`)
    await phone.evaluate(take, next)
    await agrees((open = leaves(open, next)))
    if (step % 20 === 0) {
      await phone.reload()
      // A reload keeps the pages and drops the panels, whose entries must go as well.
      await agrees((open = open.filter((layer) => layer.startsWith('/'))))
      if (open.length === 1) continue
      await phone.evaluate(() => history.back())
      await agrees((open = open.slice(0, -1)))
    }
  }
  await expect.poll(() => phone.locator('[data-route]:visible').count()).toBe(1)

  // More pages than browsers keep in their history.
  await phone.emulateMedia({ reducedMotion: 'reduce' })
  const go = (does: Step['does'], opens = '') => phone.evaluate(take, { does, opens, fromPanel: false })
  for (let page = 1; page <= 55; page++) {
    const opens = `/pages/about/about?page=${page}`
    await go('push', opens)
    await agrees((open = [...open, opens]))
  }
  await go('switchTab', tabs[1])
  await agrees([home, tabs[1]!])
  await go('phoneBack')
  await agrees((open = [home]))

  // Not awaited yet: the promise settles only once the dialog is closed, which the back below
  // does, and that counts as a no.
  const answer = phone.evaluate(() => app.confirm('是否放弃？'))
  await phone.getByText('是否放弃？').waitFor()
  await phone.evaluate(() => history.back())
  expect(await answer).toBe(false)
  await agrees(open)
  expect(phone.errors).toEqual([])
  await shop.close()
})
