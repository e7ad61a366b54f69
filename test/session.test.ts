import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, logIn, on, password, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** Somebody who has logged in by hand; all that the phone keeps of it is there. */
async function atWork(account: string) {
  const phone = await shop.phone()
  await phone.goto(shop.address)
  await logIn(phone, account)
  await phone.waitForURL('**/pages/index/index')
  await phone.settle()
  return phone
}

async function anotherTab(phone: Phone) {
  const tab = await phone.context().newPage()
  await tab.goto(shop.address)
  await tab.waitForURL('**/pages/index/index')
  return tab
}

const filledIn = (phone: Pick<Phone, 'getByPlaceholder'>) =>
  Promise.all(['手机号/用户名/工号', '输入密码'].map((name) => phone.getByPlaceholder(name).inputValue()))

test.concurrent('whoever logs out leaves no name or password, nor what they looked at, but the tables’ carts', async () => {
  const phone = await atWork('fuwuyuan')
  const other = await anotherTab(phone)
  await phone.evaluate(() => Object.assign(localStorage, { pointDetail: '{"num":-5}', __order_cartmap_1: '{}' }))
  await phone.getByLabel('菜单').click()
  await phone.getByText('退出登录').click()
  for (const tab of [phone, other]) {
    await tab.waitForURL('**/pages/login/login')
    await tab.waitForTimeout(300)
    expect(await filledIn(tab)).toEqual(['', ''])
  }
  const kept = await phone.evaluate(() => Object.keys(localStorage).sort())
  expect(kept).toEqual(['__order_cartmap_1', 'deviceId', 'phoneInfo'])
  await phone.context().close()
})

test.concurrent('two tabs that start together both open, and the first still hears of a right that was taken away', async ({
  expect,
}) => {
  const phone = await atWork('jingli')
  await phone.open('pages/member/memberList/memberList')
  // The other tab has begun its session before this one knows its rights.
  let begun = () => {}
  const other = new Promise<void>((resolve) => (begun = resolve))
  await phone.route('**/user/access/', async (route) => {
    await other
    await route.continue()
  })
  await phone.reload()
  await phone.waitForRequest('**/user/access/')
  await anotherTab(phone)
  begun()
  await front(phone, 'memberList/memberList').waitFor()

  await phone.goBack()
  const tile = () => on(phone, 'index/index').count('桌台')
  await expect.poll(tile).toBeGreaterThan(0)
  shop.shop.sql.run`
    delete from grants where router like '%/pages/schedule/reservation/table' and department_id =
      (select department_id from staff join accounts on accounts.id = account_id where username = 'jingli')`
  await phone.open('pages/about/about')
  await phone.goBack()
  await expect.poll(tile).toBe(0)
  await phone.context().close()
})

test.concurrent('a new phone number, and a new password in one’s own file, ask nobody to log in again', async () => {
  const { phone: number, id } = shop.shop.sql.get<{ phone: string; id: number }>`
    select phone, id from accounts where username = 'dianzhang'`!
  const phone = await atWork(number)
  shop.shop.sql.run`update accounts set phone = '13912345678' where phone = ${number}`
  const said: string[] = []
  phone.on('response', async (reply) => {
    if (reply.url().endsWith('/login/login/')) said.push(await reply.text())
  })
  await phone.goto(shop.address)
  await phone.waitForURL('**/pages/index/index')
  expect(await phone.getByText('账号或密码错误').count()).toBe(0)

  await phone.open(`pages/warehouse/warehouseList/wearhouseEdit?id=${id}`)
  await on(phone, 'wearhouseEdit').fill('登录密码', 'another1')
  await on(phone, 'wearhouseEdit').tap('保存')
  await told(phone, '保存成功')
  await phone.goto(shop.address)
  await phone.waitForURL('**/pages/index/index')
  await phone.context().close()
})

test.concurrent('a number that was handed on lets nobody in as the colleague who has it now', async ({ expect }) => {
  const { sql } = shop.shop
  const number = '10000000011'
  const phone = await atWork(number)
  const who = () =>
    phone.evaluate(() => (JSON.parse(localStorage.getItem('userInfo') ?? '{}') as { name?: string }).name)
  expect(await who()).toBe('何婷')
  // Both were given the same password to begin with.
  sql.run`update accounts set phone = '13900000011' where phone = ${number}`
  sql.run`update accounts set phone = ${number} where username = 'luojia'`
  await phone.goto(shop.address)
  await phone.waitForURL('**/pages/index/index')
  expect(await who()).toBe('何婷')

  // She leaves, and her new number goes to him too.
  sql.run`delete from sessions where account_id = (select id from accounts where username = 'heting')`
  sql.run`update accounts set phone = '-11' where username = 'heting'`
  sql.run`update accounts set phone = '13900000011' where username = 'luojia'`
  await phone.goto(shop.address)
  await told(phone, '该手机号已换人使用，请重新登录')
  await phone.waitForURL('**/pages/login/login*')
  await phone.waitForTimeout(300)
  expect(await filledIn(phone)).toEqual(['', ''])

  // Whoever types it is who they say, until they leave as well: then what is filled in isn't theirs any more.
  await logIn(phone, '13900000011')
  await phone.waitForURL('**/pages/index/index')
  sql.run`delete from sessions where account_id = (select id from accounts where username = 'luojia')`
  sql.run`update accounts set phone = '-12' where username = 'luojia'`
  sql.run`update accounts set phone = '13900000011' where username = 'majun'`
  await phone.open('pages/policy/policy')
  await phone.waitForURL('**/pages/login/login*')
  await expect.poll(() => filledIn(phone)).toEqual(['13900000011', password])
  await phone.getByText('我已阅读并同意').click()
  await tap(phone, '登录')
  await expect.poll(() => filledIn(phone)).toEqual(['', ''])
  await phone.context().close()
})

test.concurrent('a new password counts, also when its answer was lost', async ({ expect }) => {
  const phone = await atWork('chushi')
  await phone.open('pages/login/changePwd')
  const change = on(phone, 'changePwd')
  await change.fill('初始密码', password)
  await change.fill('新密码', 'another1')
  await change.fill('再次输入新密码', 'another1')
  await phone.route('**/user/password/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await change.tap('保存')
  await told(phone, '请求错误，请稍后重试')
  await phone.unroute('**/user/password/')
  await change.tap('保存')
  await told(phone, '密码已修改，请重新登录')
  await phone.waitForURL('**/pages/login/login*')
  await expect.poll(() => filledIn(phone)).toEqual(['chushi', 'another1'])
  await phone.getByText('我已阅读并同意').click()
  await tap(phone, '登录')
  await phone.waitForURL('**/pages/index/index')
  await phone.context().close()
})
