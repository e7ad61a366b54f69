import dayjs from 'dayjs'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { on, password, picture, startShop, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('an owner opens a third store, hires somebody with a full file, and they open its first table', async () => {
  const owner = await shop.phone({ user: 'laoban' })
  await on(owner, 'index/index').tap('设置')
  await on(owner, 'storeInfo').tap('添加店铺')
  const store = on(owner, 'addStore')
  await store.fill('店铺名称', '江南春·城西店')
  await store.tap('点餐区域')
  await told(owner, '请选择支付顺序')
  await store.choose('先吃后付')
  await store.tap('点餐区域')

  // The store is there now, and has no areas yet.
  const tables = on(owner, 'table/table')
  await tables.tap('添加区域')
  const areas = on(owner, 'editTable')
  await areas.tap('添加区域')
  await areas.fill('区域名称', '大厅')
  await areas.tap('确认')
  await areas.tap('大厅')
  await areas.tap('返回')
  await tables.tap('添加')
  await tables.fill('桌位名称', 'A01')
  await tables.fill('容纳人数', '4')
  await tables.tap('确认')
  await tables.see('A01')
  await tables.tap('返回')
  await on(owner, 'editStore').tap('档口设置')
  const stations = on(owner, 'edit_oriding')
  await stations.tap('添加品类')
  await stations.fill('档口名称', '热菜')
  await stations.tap('确认')
  await stations.tap('热菜')
  expect(owner.errors).toEqual([])

  // Its founder finds it at the next login, and looks for people, from far away: the days are the shop's all the same.
  const founder = await shop.phone({ user: 'laoban', store: 3, timezoneId: 'America/Los_Angeles' })
  await founder.getByRole('tab', { name: '人事' }).click()
  await on(founder, 'index/index').choose('员工列表')
  const people = on(founder, 'warehouseList/warehouseList')
  await people.tap('岗位编辑')
  const positions = on(founder, 'department')
  await positions.tap('前厅')
  await positions.tap('添加职位')
  await positions.tap('确认')
  await told(founder, '请填写职位名称')
  await positions.fill('职位名称', '领班')
  await positions.tap('确认')
  await positions.tap('领班')
  await positions.tap('返回')

  await people.tap('新增员工')
  const file = on(founder, 'add_user')
  await file.fill('姓名', '沈月')
  await file.pick('性别', '女')
  await file.fill('手机号码', '13900000001')
  await file.fill('登录密码', password)
  await file.pick('文化程度', '大专')
  const photo = await sharp({ create: { width: 3000, height: 2000, channels: 3, background: '#fff' } })
    .jpeg()
    .toBuffer()
  await file.files.nth(1).setInputFiles({ name: 'front.jpg', mimeType: 'image/jpeg', buffer: photo })
  const shown = founder.locator('img[src^="/pictures/"]').first()
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1440)
  await file.files.last().setInputFiles([picture('one.png'), picture('two.png')])
  await file.tap('编辑眷属')
  const family = on(founder, 'add_family')
  await family.fill('姓名', '沈建')
  await family.fill('与本人关系', '父亲')
  await family.tap('添加眷属')
  await family.tap('保存')
  await file.see('沈建')
  await file.tap('保存')
  await told(founder, '添加成功')

  // Nothing of one file comes into the next.
  await people.tap('新增员工')
  await file.see('紧急联系人')
  expect(await file.count('沈建')).toBe(0)
  await file.tap('返回')

  await people.choose('沈月')
  const job = on(founder, 'wearhouseDetail')
  await job.choose('岗位权限')
  await job.tap('岗位')
  const choice = on(founder, 'departmentSelect')
  await choice.tap('前厅')
  await choice.tap('领班')
  await choice.tap('选择')
  await job.tap('负责桌台数量')
  await on(founder, 'allocation_table').tap(/A01/)
  await on(founder, 'allocation_table').tap('保存')
  await job.tap('底薪')
  const pay = on(founder, 'allocateSalary')
  await pay.fill('底薪', '4600')
  await pay.tap('添加更多梯度')
  await pay.fill('底薪', '0')
  await pay.tap('保存')
  await told(founder, '点“保存”后生效')
  // Opened again, it has what was just agreed, and the phone keeps nothing of it.
  await job.tap('底薪')
  await expect.poll(() => pay.value('底薪')).toBe('0')
  expect(await founder.evaluate(() => Object.keys(localStorage))).not.toContain('salary_data')
  await pay.tap('返回')
  await job.see(/^4600，0（.*起）$/)
  await job.tap('保存')
  await told(founder, '保存成功')
  await job.tap('返回')
  await people.choose('沈月')
  await job.choose('岗位权限')
  await job.tap('底薪')
  await pay.tap('保存')
  const saved = founder.waitForResponse('**/account/charge/')
  await job.tap('保存')
  await saved
  expect(founder.errors).toEqual([])

  const { sql } = shop.shop
  const kept = sql.get<{ id: number; file: string }>`select id, file from accounts where phone = '13900000001'`!
  const personal = JSON.parse(kept.file)
  expect(personal).toMatchObject({ gender: 2, education: '大专', card_front: expect.stringMatching(/jpg$/) })
  expect([JSON.parse(personal.family), JSON.parse(personal.certs)].map(({ length }) => length)).toEqual([1, 2])
  const today = dayjs().startOf('day')
  expect(sql.all`select amount, start_time from base_pay where account_id = ${kept.id}`).toEqual([
    { amount: 460000, start_time: today.unix() },
    { amount: 0, start_time: today.add(1, 'day').unix() },
  ])

  const waitress = await shop.phone({ user: '13900000001', store: 3 })
  await on(waitress, 'index/index').see('工作台 - 领班')
  await on(waitress, 'index/index').choose('桌台')
  const map = on(waitress, 'reservation/table')
  await map.tap(/A01/)
  await map.fill('用餐人数', '2')
  await map.tap('开台')
  await told(waitress, '开台成功')
  expect(waitress.errors).toEqual([])
})

test('somebody who was moved to another department by mistake gets back what they had there', async () => {
  const { sql } = shop.shop
  const manager = await shop.phone({ user: 'dianzhang' })
  const job = on(manager, 'wearhouseDetail')
  const move = async (department: string, position: string) => {
    await job.tap('岗位')
    const choice = on(manager, 'departmentSelect')
    await choice.tap(department)
    await choice.tap(position)
    await choice.tap('选择')
    const saved = manager.waitForResponse('**/account/charge/')
    await job.tap('保存')
    expect(await (await saved).json()).toMatchObject({ code: 0, data: expect.stringMatching('保存成功') })
  }
  const [waitress, cook] = ['fuwuyuan', 'chushi'].map(
    (name) => sql.get<{ id: number }>`select id from accounts where username = ${name}`!.id,
  )
  const work = (id = 0) => sql.all`
    select stall_id, table_id from staff left join served_tables using (account_id)
    where account_id = ${id} and store_id = 1 order by table_id`
  const before = [work(waitress), work(cook)]
  // What she was paid ended yesterday; more begins next year.
  const next = dayjs().add(1, 'year').startOf('year')
  for (const [amount, day] of [
    [0, dayjs().subtract(1, 'day')],
    [5000_00, next],
  ] as const)
    sql.run`
      insert into base_pay (account_id, store_id, start_time, amount, agreed_time)
      values (${waitress}, 1, ${day.startOf('day').unix()}, ${amount}, 0)`

  await manager.open(`pages/warehouse/warehouseList/wearhouseDetail?id=${waitress}`)
  await job.choose('岗位权限')
  await job.see(`5000（${next.format('YYYY-MM-DD')}起）`)
  await move('后厨', '厨师')
  await move('前厅', '服务员')
  await manager.open(`pages/warehouse/warehouseList/wearhouseDetail?id=${cook}`)
  await job.choose('岗位权限')
  await move('前厅', '服务员')
  await move('后厨', '厨师')
  expect([work(waitress), work(cook)]).toEqual(before)
})

test('a position stays chosen while a colleague deletes the one before it', async () => {
  const { sql } = shop.shop
  for (const name of ['甲岗', '乙岗', '丙岗'])
    sql.run`insert into departments (store_id, name, type) values (1, ${name}, 0)`
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/warehouse/warehouseList/wearhouseDetail?id=4')
  const job = on(manager, 'wearhouseDetail')
  await job.choose('岗位权限')
  await job.tap('岗位')
  const choice = on(manager, 'departmentSelect')
  await choice.tap('前厅')
  await choice.tap('乙岗')
  await manager.context().setOffline(true)
  sql.run`update departments set removed = 1 where name = '甲岗'`
  await manager.context().setOffline(false)
  await expect.poll(() => choice.count('甲岗')).toBe(0)
  await choice.tap('选择')
  await job.see('乙岗')
})
