/*
 * Runs the server as a child process on an empty temporary data folder and takes a new restaurant
 * through its pages, from the printed first password to a paid and closed bill. The server starts
 * twice on the same folder: first without payments, then with TRY_PAYMENTS set, so the second run
 * finds the store, staff and open bill of the first. Later stages use what earlier ones made: the
 * dish takes the new category and station, and the cashier seats guests at the new table.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { front, logIn, on, password, phonesAt, picture, tap, told, type Phone } from './harness.ts'

const owner = '13900001111'
/**
 * Both starts use this folder, so what the first one stored is still there after the restart. It
 * is removed once the tests have ended.
 */
const data = mkdtempSync(join(tmpdir(), 'varnoli-'))
afterAll(() => rmSync(data, { recursive: true }))

/** Starts the server as its owner does. Tells what it said, and at which port it listens. */
async function start(settings: Record<string, string>) {
  const env = { ...process.env, DATA: data, OWNER: owner, ...settings }
  const server = spawn(process.execPath, ['server/main.ts'], { env })
  onTestFinished(() => void server.kill())
  let said = ''
  const port = await new Promise<string>((resolve, reject) => {
    for (const stream of [server.stdout, server.stderr])
      stream.on('data', (text) => {
        said += text
        // Searches all text so far instead of the newest chunk, since the address need not arrive
        // in one piece. For example, localhost:5173 gives '5173'; without a match the empty array
        // leaves port undefined and the wait goes on.
        const [, port] = /localhost:(\d+)/.exec(said) ?? []
        if (port) resolve(port)
      })
    // If the process ends before it names a port, the error carries everything it printed. Once
    // the port is known the promise is settled, and a later exit changes nothing here.
    server.on('exit', () => reject(new Error(said)))
  })
  // Listens before it kills and resolves on exit, so the port is free again for the next start.
  const stop = () => new Promise((resolve) => server.on('exit', resolve).kill())
  // The text is handed over as it stands once the port is found; output printed later doesn't
  // reach the caller.
  return { said, port, stop }
}

async function enter(phone: Phone, account: string, secret: string) {
  await logIn(phone, account, secret)
  await phone.waitForURL('**/pages/index/index')
}

const openTile = async (phone: Phone, tab: string, tile: string) => {
  await phone.getByRole('tab', { name: tab }).click()
  await on(phone, 'index/index').choose(tile)
}

test('a restaurant of one’s own is set up on its pages alone, until its first guests have paid', async () => {
  const first = await start({ PORT: '0' })
  const address = `http://localhost:${first.port}/app`
  const { phone, close } = await phonesAt(address)

  const boss = await phone()
  await boss.goto(address)
  await enter(boss, owner, /密码 (\d+)/.exec(first.said)![1]!)
  await boss.getByLabel('菜单').click()
  await boss.getByText('修改密码').click()
  const change = on(boss, 'changePwd')
  // The printed password is asked for once more as the initial one. After the change the login
  // page comes back, and only the new password is used from there.
  await change.fill('初始密码', /密码 (\d+)/.exec(first.said)![1]!)
  await change.fill('新密码', password)
  await change.fill('再次输入新密码', password)
  await change.tap('保存')
  await boss.waitForURL('**/pages/login/login*')
  await enter(boss, owner, password)

  // What is missing says where it is added.
  for (const [page, missing] of [
    ['schedule/coupon/grantView', '请在“优惠券”中创建，再点开分配给员工'],
    ['policy/policyEdit', '请先添加类别'],
    ['policy/policyAdd', '请先添加类别'],
    ['finance/financeHandbook', '请先点“+”添加类型'],
  ] as const) {
    await boss.open(`pages/${page}`)
    await on(boss, page).see(missing)
    await boss.goBack()
  }
  await tap(boss, '桌台')
  await on(boss, 'reservation/table').see('请先在 设置 → 点餐区域 添加桌台')
  await on(boss, 'reservation/table').tap('返回')
  await on(boss, 'index/index').tap('设置')
  await on(boss, 'storeInfo').tap('点餐区域')
  const tables = on(boss, 'table/table')
  await tables.tap('添加区域')
  const areas = on(boss, 'editTable')
  await areas.tap('添加区域')
  await areas.fill('区域名称', '大厅')
  await areas.tap('确认')
  await areas.tap('大厅')
  await areas.tap('返回')
  await tables.tap(/^无/)
  await tables.fill('桌位名称', 'A01')
  await tables.fill('容纳人数', '4')
  await tables.tap('确认')
  await tables.see('A01')
  await tables.tap('返回')
  await on(boss, 'storeInfo').tap('档口设置')
  const stations = on(boss, 'edit_oriding')
  await stations.tap('添加品类')
  await stations.fill('档口名称', '热菜')
  await stations.tap('确认')
  await stations.tap('热菜')
  await stations.tap('返回')
  await on(boss, 'storeInfo').tap('工作台')

  await openTile(boss, '菜品', '菜品')
  await on(boss, 'dishes/dishes').tap('添加菜品')
  const dish = on(boss, 'add_cuisine')
  await dish.fill('菜品名称', '红烧肉')
  // While there is no category, the field offers this hint, and choosing it leads to the page
  // where one is added. The way back ends in the same half-filled form, which is why the name is
  // checked again below.
  await dish.choose('请先添加类别')
  const categories = on(boss, 'kitchenEdit')
  await categories.tap('添加菜品')
  await categories.fill('名称', '招牌菜')
  await categories.tap('确认')
  await categories.tap('招牌菜')
  await categories.tap('返回')
  expect(await dish.value('菜品名称')).toBe('红烧肉')
  await dish.files.first().setInputFiles(picture())
  await boss.locator('.crop').getByText('确定').click()
  await dish.fill('售价', '58')
  await dish.pick('菜品分类', '招牌菜')
  await dish.pick('档口', '热菜')
  await dish.tap('提交')
  await told(boss, '添加成功')

  // The first cola needs a category of its own kind, and is led to one.
  await front(boss).getByRole('tab', { name: /^成品/ }).click()
  await on(boss, 'dishes/dishes').tap('添加成品')
  await dish.fill('成品名称', '可乐')
  await dish.choose('请先添加成品类的类别')
  await categories.tap('添加菜品')
  await categories.fill('名称', '饮料')
  await categories.tap('确认')
  await categories.tap('饮料')
  await categories.tap('返回')
  await dish.files.first().setInputFiles(picture())
  await boss.locator('.crop').getByText('确定').click()
  await dish.fill('售价', '6')
  await dish.pick('成品分类', '饮料')
  await dish.tap('提交')
  await told(boss, '添加成功')
  await on(boss, 'dishes/dishes').see('可乐')
  await on(boss, 'dishes/dishes').tap('返回')

  await openTile(boss, '人事', '员工列表')
  const people = on(boss, 'warehouseList/warehouseList')
  await people.tap('新增员工')
  const file = on(boss, 'add_user')
  await file.fill('姓名', '沈月')
  await file.fill('手机号码', '13900002222')
  await file.fill('登录密码', password)
  await file.tap('保存')
  await told(boss, '添加成功')
  await people.choose('沈月')
  const job = on(boss, 'wearhouseDetail')
  await job.choose('岗位权限')
  await job.tap('岗位')
  const choice = on(boss, 'departmentSelect')
  await choice.tap('前厅')
  await choice.tap('收银员')
  await choice.tap('选择')
  await job.tap('保存')
  await told(boss, '保存成功')

  const cashier = await phone({ user: '13900002222' })
  await tap(cashier, '桌台')
  await on(cashier, 'reservation/table').tap(/A01/)
  await cashier.getByLabel('用餐人数').fill('2')
  await tap(cashier, '开台')
  await cashier.getByLabel('增加').first().click()
  await tap(cashier, '提交菜单')
  await tap(cashier, '下单')
  await cashier.waitForURL('**/reservation/table')
  await on(cashier, 'reservation/table').tap(/A01/)
  await tap(cashier, '收款')
  // A function, because the same code is scanned on the same page before and after the restart.
  const scan = async () => {
    await cashier.getByText('扫一扫').click()
    await cashier.getByLabel('编码').fill('111111111111111111')
    await tap(cashier, '确定')
  }
  await scan()
  // Nobody is told that money came, where none can.
  await told(cashier, '支付失败：尚未接入收款服务，没有扣款')
  // Checked before the server stops, so requests that fail while it is away don't count.
  expect([...boss.errors, ...cashier.errors]).toEqual([])
  // The bill is there again: without it, the page would wait for a tap on 重试.
  await cashier.settle()
  await first.stop()

  // Takes the first run's port, because the cashier's page is still open at that address.
  const trial = await start({ PORT: first.port, TRY_PAYMENTS: '1' })
  // A dot matches no line break, so the payment notice must stand on the line right after the one
  // about OWNER.
  expect(trial.said).toMatch(/已有门店，OWNER 不起作用。\n.*不会真的收到钱/)
  await scan()
  await told(cashier, '收款成功')
  await tap(cashier, '确认结账')
  await cashier.waitForURL('**/reservation/table')
  await front(cashier).getByRole('button', { name: '清台' }).waitFor()
  await close()
  await trial.stop()
})
