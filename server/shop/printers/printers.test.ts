import { expect, onTestFinished, test } from 'vitest'
import { kitchenCall } from '#contract/codes.ts'
import { receiptPrinter } from '../../testing/printer.ts'
import { testShop } from '../../testing.ts'
import { readPrinters } from './addresses.ts'
import { talk } from './connection.ts'
import { onPaper } from './paper.ts'
import { openPrinters, printerFor, unknownNames, withoutPrinter } from './printers.ts'
import { lookAfterPrinters, stopPrinters } from './queue.ts'

const settings = (text: string) =>
  openPrinters(
    readPrinters(text, (hint) => {
      throw new Error(hint)
    }),
  )

test('each job goes to the printer whose name says most about it; what nothing is called is told', () => {
  const { shop } = testShop()
  const [one, two] = shop.sql.all<{ name: string }>`select store_name as name from stores order by id`
  const at = (store_id: number, title: string) => {
    const { host, port } = printerFor(shop, store_id, title) ?? {}
    return host && `${host}:${port}`
  }
  expect(at(1, '热菜')).toBeUndefined()

  shop.printers = settings(
    `10.0.0.1， 凉菜 = kitchen-2.lan:9101,消费单=[::1]:9102,${two!.name}=10.0.0.2,${two!.name}/煮面=10.0.0.1:9100,热莱=10.0.0.9`,
  )
  expect(['热菜', '凉菜', '消费单'].map((title) => at(1, title))).toEqual([
    '10.0.0.1:9100',
    'kitchen-2.lan:9101',
    '::1:9102',
  ])
  expect(['凉菜', '消费单', '煮面'].map((title) => at(2, title))).toEqual([
    '10.0.0.2:9100',
    '10.0.0.2:9100',
    '10.0.0.1:9100',
  ])
  // One printer, one queue
  expect(printerFor(shop, 2, '煮面')).toBe(printerFor(shop, 1, '热菜'))
  expect([unknownNames(shop), withoutPrinter(shop)]).toEqual([['热莱'], []])
  shop.printers = settings(
    `${one!.name}/煮面=10.0.0.2,${one!.name}/热菜=10.0.0.2,消费单=10.0.0.2,${two!.name}=10.0.0.1`,
  )
  expect(at(1, '凉菜')).toBeUndefined()
  expect(withoutPrinter(shop)).toEqual([`${one!.name}的烧烤、凉菜、海鲜、面点、酒水`])
})

/** A shop with its printers, and a table whose tickets can be asked for. */
async function withPrinters(names: Record<string, ReturnType<typeof receiptPrinter>>) {
  for (const printer of Object.values(names)) await printer.plugIn()
  const { shop, phone } = testShop()
  shop.printers = settings(
    Object.entries(names)
      .map(([name, { port }]) => `${name}=127.0.0.1:${port}`)
      .join(),
  )
  let now = shop.now()
  shop.now = () => now
  onTestFinished(async () => {
    await stopPrinters(shop)
    for (const printer of Object.values(names)) await printer.pullOut()
  })
  const waitress = phone('fuwuyuan')
  const open = async (...dishes: string[]) => {
    const { id } = shop.sql.get<{ id: number }>`
      select id from tables where order_id is null and locked = 0 and store_id = 1 limit 1`!
    const { order_sn } = await waitress.call('table/open/', { id, number: 2 })
    const lines = dishes.map((name) => ({
      id: shop.sql.get<{ id: number }>`select id from dishes where name = ${name} and store_id = 1`!.id,
      num: 1,
    }))
    const told = await waitress.call('order/order/', { order_sn, dishes: lines })
    return { order_sn, id, told }
  }
  return {
    shop,
    waitress,
    open,
    pass: (seconds: number) => void (now += seconds),
    /** The next ten seconds are over. */
    look: () => lookAfterPrinters(shop),
  }
}
/** What a printer has cut: its rows without those that every ticket has. */
const read = ({ sheets }: ReturnType<typeof receiptPrinter>) =>
  sheets.map((rows) =>
    rows.map(({ text }) => text.replace(/ +/g, ' ')).filter((text) => !/2人$|^单号|^\d{4}-/.test(text)),
  )

test('what a printer could not print comes later, in its order, and what broke off says so', async () => {
  const [hot, cold] = [receiptPrinter(), receiptPrinter()]
  const { shop, waitress, open, look, pass } = await withPrinters({ '': hot, 凉菜: cold })
  const tickets = ({ order_sn }: { order_sn: string }) => waitress.call('printer/area/', { order_sn })
  const chicken = await open('宫保鸡丁', '口水鸡')
  await look()
  expect([read(hot), read(cold)]).toEqual([[['热菜', '宫保鸡丁 x1']], [['凉菜', '口水鸡 x1']]])

  // A cable comes out while it prints, and a roll ends. What is ordered meanwhile waits for them.
  hot.bytesLeft = 60
  cold.rowsLeft = 4
  expect(await tickets(chicken)).toBe('2张区域单已送打印')
  await look()
  const [fish, beef, tofu] = [await open('清蒸鲈鱼'), await open('毛血旺', '老醋花生'), await open('麻婆豆腐')]
  expect(beef.told).toBe('下单成功，热菜的打印机没有响应，凉菜的打印机缺纸，请告诉厨房')
  expect(await waitress.ask('printer/print/', { order_sn: fish.order_sn })).toEqual({
    code: 1,
    data: '消费单的打印机没有响应，暂时无法打印',
  })
  // These guests don't want to wait, and leave.
  shop.sql.run`update orders set close_time = ${shop.now()} where order_sn = ${fish.order_sn}`

  pass(600)
  await look()
  expect(read(hot)).toHaveLength(1)
  hot.bytesLeft = Infinity
  cold.rowsLeft = Infinity
  await hot.plugIn()
  await look()
  const [, again, ...others] = read(hot)
  // Half of the first one hangs on it.
  expect(again!.slice(-3)).toEqual(['热菜', '重打', '宫保鸡丁 x1'])
  expect(others).toEqual([
    ['重打', '热菜', '毛血旺 x1'],
    ['重打', '热菜', '麻婆豆腐 x1'],
  ])
  expect(
    read(cold)
      .slice(1)
      .map((rows) => rows.slice(-3)),
  ).toEqual([
    ['凉菜', '重打', '口水鸡 x1'],
    ['重打', '凉菜', '老醋花生 x1'],
  ])

  // Nobody cooks in the morning what was ordered in the evening.
  await hot.pullOut()
  await look()
  await tickets(tofu)
  pass(7200)
  await hot.plugIn()
  await look()
  expect([hot.sheets.length, cold.sheets.length]).toEqual([4, 3])
  pass(24 * 3600)
  await look()
  expect(shop.sql.all`select id from print_jobs`).toEqual([])
})

test('stations without a printer are told of; once they have one, what still matters comes out', async () => {
  const printer = receiptPrinter()
  const { shop, waitress, open, look, pass } = await withPrinters({ 热菜: printer })
  const all = shop.printers
  shop.printers = settings('')
  // Whoever prints here by other means has a list for it, and tells nobody.
  expect((await open('老醋花生')).told).toBe('下单成功')
  shop.printers = all
  const { order_sn, told } = await open('宫保鸡丁', '蒜蓉烤茄子', '可乐')
  expect(told).toBe('下单成功，烧烤、酒水没有打印机，请告诉厨房')
  const unheard = async () => (await waitress.call('order/view/', { order_sn })).unheard
  expect(await unheard()).toBe('烧烤、酒水没有打印机，请告诉厨房')
  expect(await waitress.ask('printer/print/', { order_sn })).toEqual({
    code: 1,
    data: '消费单没有打印机，暂时无法打印',
  })
  await look()
  pass(600)
  expect(await unheard()).toBe('')
  expect(await waitress.call('orderdishes/handle/', { order_sn, type: 1, status: kitchenCall.urge })).toBe(
    '已催2道菜，烧烤没有打印机，请告诉厨房',
  )
  await look()
  expect(read(printer)).toEqual([
    ['热菜', '宫保鸡丁 x1'],
    ['热菜', '催菜', '宫保鸡丁 x1'],
  ])

  shop.printers = settings(`127.0.0.1:${printer.port}`)
  await look()
  expect(read(printer).slice(2)).toEqual([
    ['重打', '凉菜', '老醋花生 x1'],
    ['重打', '烧烤', '蒜蓉烤茄子 x1'],
    ['重打', '酒水', '可乐 x1'],
    ['重打', '烧烤', '催菜', '蒜蓉烤茄子 x1'],
  ])
})

test('a ticket whose printer loses its power comes again; what was told by word meanwhile says so', async () => {
  const faults: unknown[] = []
  const hears = () => faults.push(shop.printers.all[0]!.fault)
  const printer = Object.assign(receiptPrinter(hears), { bytesLeft: 60, fallsSilent: true })
  const { shop, waitress, open, look } = await withPrinters({ '': printer })
  await open('宫保鸡丁')
  // Nobody knows of it yet.
  const { order_sn, told } = await open('麻婆豆腐')
  expect(told).toBe('下单成功')
  await look()
  expect((await waitress.call('order/view/', { order_sn })).unheard).toBe('热菜的打印机没有响应，请告诉厨房')
  await open('毛血旺')

  Object.assign(printer, { bytesLeft: Infinity, fallsSilent: false })
  await printer.pullOut()
  await printer.plugIn()
  await look()
  expect(read(printer).map((rows) => rows.slice(-3))).toEqual([
    ['重打', '热菜', '宫保鸡丁 x1'],
    ['重打', '热菜', '麻婆豆腐 x1'],
    ['重打', '热菜', '毛血旺 x1'],
  ])
  // Whoever orders while the first of them comes out has nobody to tell.
  expect(faults).toEqual([undefined, undefined, undefined])
})

test('a printer that has answered before, and says nothing now, prints nothing', async () => {
  const printer = receiptPrinter()
  const { waitress, open, look } = await withPrinters({ '': printer })
  await open('宫保鸡丁')
  await look()
  Object.assign(printer, { bytesLeft: 2, fallsSilent: true })
  const { order_sn } = await open('麻婆豆腐')
  await look()
  expect((await waitress.call('order/view/', { order_sn })).unheard).toBe('热菜的打印机没有响应，请告诉厨房')
})

test.each([
  ['answer nothing and never hang up', { isPlain: true }],
  ['hang up as if they had broken off', { isRude: true }],
  ['do both', { isPlain: true, isRude: true }],
])('printers that %s print all, and once', async (_, habit) => {
  const printer = Object.assign(receiptPrinter(), habit)
  const { open, look } = await withPrinters({ '': printer })
  await open('宫保鸡丁', '口水鸡')
  for (let turn = 0; turn < 2; turn++) await look()
  expect(read(printer)).toEqual([
    ['热菜', '宫保鸡丁 x1'],
    ['凉菜', '口水鸡 x1'],
  ])
})

test('needles have their time for a long ticket, and whoever is deaf meanwhile is asked again', async () => {
  const cutAt: number[] = []
  const needles = Object.assign(receiptPrinter(), { secondsForSheet: 16 })
  const deaf = Object.assign(
    receiptPrinter(() => cutAt.push(performance.now())),
    { secondsForSheet: 1, isDeaf: true },
  )
  const { shop, open, look } = await withPrinters({ '': needles, 凉菜: deaf })
  await open('宫保鸡丁', '麻婆豆腐', '毛血旺', '鱼香肉丝', '回锅肉', '口水鸡')
  const { order_sn } = await open('口水鸡')
  // Paid, taken along and cleared, before it is this ticket's turn
  shop.sql.run`update orders set close_time = ${shop.now()} where order_sn = ${order_sn}`
  await look()
  expect([needles.sheets.length, deaf.sheets.length]).toEqual([1, 2])
  expect(shop.printers.all.map(({ fault }) => fault)).toEqual([undefined, undefined])
  expect(cutAt[1]! - cutAt[0]!).toBeLessThan(8000)
})

test('long rows break where they can be read, and nobody commands the printer by what they type', async () => {
  const printer = receiptPrinter()
  await printer.plugIn()
  onTestFinished(() => printer.pullOut())
  const rows = [
    { text: '蒜蓉粉丝蒸扇贝', right: 'x12', large: true },
    { text: '秘制老坛酸菜鱼不辣', right: 'x1', large: true },
    { text: '清蒸鲈鱼', right: 'x1.2斤', more: '（少油，老人吃）', large: true },
    { text: '豆腐', right: 'x1', more: '等叫（不辣）', large: true },
    { text: '豆腐', right: 'x1', more: '等叫（不要葱姜蒜）', large: true },
    { text: '麻辣\x1b@🌶️小面\x1dV\0\t', right: 'x1', large: true },
    { text: '小面', right: 'x1', more: '（❌香菜✔️葱）', large: true },
    { text: '宫保鸡丁  x1', right: '38.00' },
    { text: '合计', right: '1038.00' },
    { text: '备注：孩子花生过敏，请把所有的菜都分开装，谢谢', tall: true },
  ]
  await talk({ host: '127.0.0.1', port: printer.port }, () => onPaper(rows))
  expect(printer.sheets.map((rows) => rows.map(({ text }) => text))).toEqual([
    [
      '蒜蓉粉丝蒸扇贝',
      '             x12',
      '秘制老坛酸菜鱼',
      '  不辣        x1',
      '清蒸鲈鱼  x1.2斤',
      '（少油，老人吃）',
      '豆腐          x1',
      '  等叫（不辣）',
      '豆腐          x1',
      '  等叫',
      '（不要葱姜蒜）',
      '麻辣@□小面V  x1',
      '小面          x1',
      '（×香菜√葱）',
      '宫保鸡丁  x1               38.00',
      '合计                     1038.00',
      '备注：孩子花生过敏，',
      '  请把所有的菜都分开装，谢谢',
    ],
  ])
})
