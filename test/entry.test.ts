/*
 * Walks the ways into the app and out of it: cold start, reload, direct link, change of store,
 * lost session, lost network and a second tab. The tests run concurrently against one shop, each
 * in phones of its own, so what they change in the database is shared while what a browser
 * remembers is not. Most paths end in the workbench helper, which waits for the start page and
 * reads who and where the user is from its title, tabs and tiles.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { logIn, password, startShop, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** What the workbench offers: its title, its bottom tabs, and the tiles of its own card. */
async function workbench(phone: Phone) {
  // Waiting for the address makes this a check as well: a user who is led to another page fails
  // here.
  await phone.waitForURL('**/pages/index/index')
  const page = phone.locator('[data-route="/pages/index/index"]')
  // Reading all texts at once does not wait for anything, so the first tab has to be there before
  // the lists are taken.
  await page.locator('nav button').first().waitFor()
  const tiles = page.locator('section').first().locator('button')
  return {
    title: await page.locator('header').first().innerText(),
    tabs: await page.locator('nav button').allInnerTexts(),
    tiles: await tiles.allInnerTexts(),
  }
}

// The three accounts are a user name, a phone number and a staff number, the kinds of name the
// login field accepts. Each row also gives the exact tabs in order and one tile that must be among
// the others.
test.concurrent.for([
  ['fuwuyuan', ['营业', '工作台', '我的', '桌台'], '桌台'],
  ['10000000007', ['营业', '工作台', '我的'], '菜品（厨师）'],
  ['1009', ['工作台', '我的'], '制度'],
] as const)('%s comes from a cold start to their own workbench', async ([account, tabs, tile]) => {
  const phone = await shop.phone()
  await phone.goto(shop.address)
  await logIn(phone, account)
  const first = await workbench(phone)
  expect(first).toMatchObject({ title: '江南春·湖滨店', tabs })
  expect(first.tiles).toContain(tile)

  // The next morning nobody types anything.
  await phone.goto(shop.address)
  // The stored login has to lead to the same title, tabs and tiles as the first visit, without the
  // form.
  expect(await workbench(phone)).toEqual(first)
  expect(phone.errors).toEqual([])
  await phone.close()
})

test.concurrent('an owner chooses a store, changes it, and leaves nothing behind for the next user', async () => {
  const phone = await shop.phone()
  await phone.goto(shop.address)
  await logIn(phone, 'laoban')
  await phone.getByText('江南春·面馆').click()
  await phone.getByRole('button', { name: '确定' }).click()
  expect(await workbench(phone)).toMatchObject({ title: '江南春·面馆', tabs: ['营业', '工作台', '我的', '设置'] })

  await phone.reload()
  await workbench(phone)
  await phone.getByText('我的', { exact: true }).click()
  await phone.waitForURL('**/pages/property/property_index')
  await phone.goBack()

  const choose = async (option: string) => {
    await phone.getByLabel('菜单').click()
    await phone.getByText(option).click()
  }
  // Cancelling must leave the store as it was; the title is read again to prove it before the real
  // change.
  await choose('切换门店')
  await phone.getByText('江南春·面馆（当前登录）').waitFor()
  await phone.getByRole('button', { name: '取消' }).click()
  expect((await workbench(phone)).title).toContain('江南春·面馆')
  await choose('切换门店')
  await phone.getByText('江南春·湖滨店').click()
  await phone.getByRole('button', { name: '确定' }).click()
  expect((await workbench(phone)).title).toBe('江南春·湖滨店')
  // After the change a single page is left in the document, so nothing loaded for the former store
  // waits beneath it.
  expect(await phone.locator('[data-route]').count()).toBe(1)

  await choose('退出登录')
  await phone.waitForURL('**/pages/login/login')
  // The keys are matched by their beginnings, so longer names that start with one of these words
  // count as leftovers too. This is read before the next login, which would write some of them
  // anew.
  expect(
    await phone.evaluate(() => Object.keys(localStorage).filter((key) => /^(quick|token|keys|userInfo)/.test(key))),
  ).toEqual([])
  await logIn(phone, 'chushi')
  expect(await workbench(phone)).toMatchObject({ tabs: ['营业', '工作台', '我的'] })
  await phone.close()
})

test.concurrent('a reload comes back to the page, with all its rights', async () => {
  const phone = await shop.phone({ user: 'jingli' })
  await phone.getByLabel('授权消息').click()
  await phone.waitForURL('**/pages/index/notify')
  await phone.reload()
  // This button shows that the page has its rights again after the reload, not just its address.
  // Going back then proves that the way to the workbench survived too.
  await phone.getByRole('button', { name: '反结账' }).waitFor()
  await phone.goBack()
  await workbench(phone)
  await phone.close()
})

test.concurrent('a link to one page leads to it, and only for the user who followed it', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  // Opening an address loads the app afresh on an inner page. Going back must still arrive at the
  // workbench.
  await phone.goto(`${shop.address}/pages/schedule/reservation/table`)
  await phone.locator('[data-route="/pages/schedule/reservation/table"]').waitFor()
  await phone.goBack()
  await workbench(phone)

  await phone.goto(`${shop.address}/pages/permission/permission`)
  await phone.getByText('请选择部门').waitFor()
  await phone.getByLabel('返回').click()
  await phone.getByLabel('菜单').click()
  await phone.getByText('退出登录').click()
  await phone.waitForURL('**/pages/login/login')
  // The cook logs in where the owner had followed a link to the permissions. The workbench must
  // come up, not the page the owner had asked for.
  await logIn(phone, 'chushi')
  await workbench(phone)
  await phone.close()
})

test.concurrent.for([
  ['once the network is back', '', '页面加载失败', '重试'],
  ['with the newer app that the shop has by now', '<script src="new.js">', '应用已更新', '重新加载'],
] as const)('a page that cannot be fetched opens %s', async ([, document, title, button]) => {
  const phone = await shop.phone({ user: 'laoban' })
  await workbench(phone)
  await told(phone, '登录成功')
  // Where the case brings a document, a request for /app/ is answered with it; the rest is cut
  // off. The page itself fails to load either way, and the answer from /app/ decides whether the
  // user is offered another try or the newer app. The route is set on the context, so it covers
  // more than this one tab.
  await phone.context().route('**/*', (route) => {
    const isAnswered = document && route.request().url().endsWith('/app/')
    return isAnswered ? route.fulfill({ body: document }) : route.abort()
  })
  await phone.getByLabel('菜单').click()
  await phone.getByText('应用详情').click()
  await phone.getByText(title).waitFor()
  // The network returns before the button is tapped, since the tap must bring the page that was
  // asked for.
  await phone.context().unroute('**/*')
  await phone.getByRole('button', { name: button }).click()
  await phone.getByText('版本号').waitFor()
  await phone.goBack()
  await workbench(phone)
  await phone.close()
})

test.concurrent('the splash leads on past an update that is put off and a store that is closed to the user', async () => {
  const phone = await shop.phone()
  await phone.goto(shop.address)
  await logIn(phone, 'lianghong')
  await phone.getByText('江南春·湖滨店').click()
  await phone.getByRole('button', { name: '确定' }).click()
  await workbench(phone)
  // The store this phone entered last is closed to the user now. The next start cannot go back
  // there and has to arrive at 江南春·面馆, where they still work.
  shop.shop.sql.run`
    delete from staff where store_id = 1 and account_id = (select id from accounts where username = 'lianghong')`
  const update = { update: true, url: '/app/', force: false, full: 1, description: ['修复若干问题'] }
  // The offer of an update comes from this route, not from the shop, so the other tests do not
  // meet it.
  await phone.route('**/login/update/', (route) => route.fulfill({ json: { code: 0, data: update } }))
  await phone.goto(shop.address)
  await phone.getByText('1. 修复若干问题').waitFor()
  await phone.getByRole('button', { name: '下次再说' }).click()
  expect((await workbench(phone)).title).toContain('江南春·面馆')
  await phone.close()
})

test.concurrent('a colleague on a shared phone comes to their own store, wherever it worked before', async () => {
  const phone = await shop.phone()
  // Collects each refused attempt to enter a store. The right title at the end is not enough: a
  // first try at the owner's store, refused and then corrected, would show up here.
  const refused: string[] = []
  phone.on('response', async (reply) => {
    if (reply.url().endsWith('/login/enter/') && (await reply.json()).code !== 0) refused.push(await reply.text())
  })
  await phone.goto(shop.address)
  await logIn(phone, 'laoban')
  await phone.getByText('江南春·面馆').click()
  await phone.getByRole('button', { name: '确定' }).click()
  await workbench(phone)
  // The token is stored as JSON and has to be parsed before it can match the table. Deleting by
  // token ends this session alone; the owner is logged in on the phones of other tests too.
  const token = await phone.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string)
  shop.shop.sql.run`delete from sessions where token = ${token}`
  await phone.getByText('我的', { exact: true }).click()
  await phone.waitForURL('**/pages/login/login?relogin=2')
  await logIn(phone, 'shouyin')
  expect((await workbench(phone)).title).toBe('江南春·湖滨店')
  expect(refused).toEqual([])
  await phone.close()
})

// The test takes expect from its own context because expect.poll has to know which test it belongs
// to, and the global one cannot tell while several run at once.
test.concurrent('a wrong password, a session that ends at work, and a server that is away lead on', async ({
  expect,
}) => {
  const phone = await shop.phone()
  await phone.goto(shop.address)
  // The form must have loaded before all requests are cut off, or there would be nothing to type
  // into.
  await phone.getByPlaceholder('输入密码').waitFor()
  await phone.route('**', (route) => route.abort())
  await logIn(phone, 'jingli', 'wrong')
  await told(phone, '请求错误，请稍后重试')
  await phone.unroute('**')
  // The wrong password is still in the form. The same input that met a dead network now reaches
  // the server and gets its real answer.
  await phone.getByRole('button', { name: '登录' }).click()
  await told(phone, '账号或密码错误')
  await phone.getByPlaceholder('输入密码').fill(password)
  await phone.getByRole('button', { name: '登录' }).click()
  await workbench(phone)

  shop.shop.sql.run`delete from sessions where account_id = (select id from accounts where username = 'jingli')`
  await phone.getByLabel('授权消息').click()
  await told(phone, '登录信息失效')
  await phone.waitForURL('**/pages/login/login?relogin=1')
  // Nothing is typed this time: the login below works only if the form has brought back the
  // password along with the account.
  await expect.poll(() => phone.getByPlaceholder('手机号/用户名/工号').inputValue()).toBe('jingli')
  await phone.getByText('我已阅读并同意').click()
  await phone.getByRole('button', { name: '登录' }).click()
  await workbench(phone)

  // Only the API is away; the app itself still loads, so it is the splash that has to cope.
  await phone.route('**/api/**', (route) => route.abort())
  await phone.goto(shop.address)
  await told(phone, '请求错误，请稍后重试')
  await phone.waitForURL('**/pages/login/login')
  // Nobody has to do anything once the server is back.
  await phone.unroute('**/api/**')
  await workbench(phone)
  await phone.close()
})

test.concurrent('tabs of one browser work in the same store: where another is entered, or left, all follow', async () => {
  const one = await shop.phone({ user: 'laoban' })
  await one.open('pages/member/memberList/memberList')
  const other = await one.context().newPage()
  // Both tabs share one storage. Changing the store in this request, and keeping the rest of its
  // body, lets the second tab enter store 2 while the first is still at work in another.
  await other.route('**/login/enter/', (route) =>
    route.continue({ postData: JSON.stringify({ ...route.request().postDataJSON(), store_id: 2 }) }),
  )
  await other.goto(shop.address)
  await other.waitForURL('**/pages/index/index')
  // The member list was opened for the former store, so the first tab has to leave it for the
  // start page of the new one.
  await one.waitForURL('**/pages/index/index')
  await one.getByText('江南春·面馆').first().waitFor()

  // The browser reports a change of storage to the other tabs, not to the one that made it, so the
  // keys are removed here and the effect is awaited in the first tab.
  await other.evaluate(() => {
    for (const key of ['token', 'keys', 'userInfo']) localStorage.removeItem(key)
  })
  await one.waitForURL('**/pages/login/login')
  expect(one.errors).toEqual([])
})
