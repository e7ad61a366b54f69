import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../../testing.ts'

test('through an evening, each station reads on its tickets what it has to know', async () => {
  const { shop, phone } = testShop()
  const [waitress, chef] = [phone('fuwuyuan'), phone('chushizhang')]
  const evening = dayjs().add(1, 'day').startOf('day').hour(18)
  const at = (minutes: number) => (shop.now = () => evening.add(minutes, 'minutes').unix())
  const idOf = (name: string) =>
    shop.sql.get<{ id: number }>`select id from dishes where name = ${name} and store_id = 1`!.id
  const withSides = (name: string, side: string, num: number) =>
    chef.call('kitchen/dishes/handle/', { id: idOf(name), is_bundle: 1, extras: [{ id: idOf(side), num }] })
  await withSides('宫保鸡丁', '老醋花生', 2)
  await withSides('清蒸鲈鱼', '蒜香拍黄瓜', 1)

  at(0)
  const table = shop.sql.get<{ id: number }>`select id from tables where name = 'A05'`!.id
  const { order_sn } = await waitress.call('table/open/', { id: table, number: 2, desc: '孩子花生过敏，\n请分开装' })
  const order = (...dishes: { name: string; num: number; is_wait?: 1; remark?: string[] }[]) =>
    waitress.call('order/order/', {
      order_sn,
      dishes: dishes.map(({ name, ...dish }) => ({ id: idOf(name), ...dish })),
    })
  /** What comes out of the printers, without the lines that every ticket begins with. */
  const tickets = async () => {
    const { last } = shop.sql.get<{ last: number }>`select coalesce(max(id), 0) as last from print_jobs`!
    await waitress.call('printer/area/', { order_sn })
    const jobs = shop.sql.all<{ title: string; content: string }>`
      select title, content from print_jobs where id > ${last} order by id`
    return jobs.map(({ title, content }) => [title, ...content.split('\n').slice(4)])
  }
  const serve = async (...names: string[]) => {
    for (const { id, dishes_name } of (await waitress.call('order/view/', { order_sn })).dishes)
      if (names.includes(dishes_name)) await waitress.call('order/status/', { id, status: 3 })
  }

  await order(
    { name: '宫保鸡丁', num: 2, is_wait: 1, remark: ['不要花生'] },
    { name: '清蒸鲈鱼', num: 1.2 },
    { name: '口水鸡', num: 1 },
  )
  const note = '备注：孩子花生过敏， 请分开装'
  expect(await tickets()).toEqual([
    ['热菜', note, '宫保鸡丁  x2  等叫（不要花生）'],
    [
      '凉菜',
      note,
      '口水鸡  x1',
      '老醋花生  x4  等叫（配宫保鸡丁 不要花生）',
      // However heavy the fish is, it comes with one.
      '蒜香拍黄瓜  x1（配清蒸鲈鱼）',
    ],
    ['海鲜', note, '清蒸鲈鱼  x1.2斤'],
  ])

  at(25)
  await serve('清蒸鲈鱼', '口水鸡')
  await waitress.call('order/make/', { order_sn })
  await order({ name: '蒜香拍黄瓜', num: 1 })
  expect(await tickets()).toEqual([
    ['热菜', note, '18:00  宫保鸡丁  x2（不要花生）'],
    [
      '凉菜',
      note,
      '18:00  口水鸡  x1  已上菜',
      '18:25  蒜香拍黄瓜  x1',
      '18:00  老醋花生  x4（配宫保鸡丁 不要花生）',
      '18:00  蒜香拍黄瓜  x1  已上菜（配清蒸鲈鱼）',
    ],
    ['海鲜', note, '18:00  清蒸鲈鱼  x1.2斤  已上菜'],
  ])

  // The guests' bill tells nothing of this.
  await waitress.call('printer/print/', { order_sn })
  const { content } = shop.sql.get<{ content: string }>`select content from print_jobs order by id desc limit 1`!
  expect(content).not.toMatch(/备注|等叫|已上菜|18:00/)
})
