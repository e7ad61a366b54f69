import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { dice } from '../../testing/dice.ts'
import { testShop } from '../../testing.ts'
import { catchUp, closeFailed } from './collecting.ts'
import { decide, providerOf, type PaymentProvider } from './provider.ts'

vi.mock('./provider.ts', { spy: true })
vi.mock('qrcode', () => ({ toDataURL: async () => 'data:' }))

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => void vi.useRealTimers())

const sleep = (seconds: number) => new Promise<void>((resolve) => setTimeout(resolve, seconds * 1000))
const silence = new Promise<never>(() => {})

/** Lets the time pass until this is done. */
async function play<Result>(work: Promise<Result>) {
  let isDone = false
  const ended = work.finally(() => (isDone = true))
  ended.catch(() => {})
  while (!isDone) await vi.advanceTimersByTimeAsync(100)
  return ended
}

type Call = (...values: unknown[]) => Promise<unknown>

/** Puts a line in front of the payment provider, on which each call goes its own way. */
async function connect(line: (call: Call, name: string) => Call) {
  const actual = await vi.importActual<{ providerOf: typeof providerOf }>('./provider.ts')
  vi.mocked(providerOf).mockImplementation((shop) => {
    const calls = Object.entries(actual.providerOf(shop)).map(([name, call]) => [name, line(call as Call, name)])
    return Object.fromEntries(calls) as PaymentProvider
  })
}

type Table = Awaited<ReturnType<typeof checkoutTable>>

test('a lunch whose provider is slow, says nothing or hears calls twice charges all guests once, and books it', async () => {
  const base = testShop()
  const { shop } = base
  const { sql } = shop
  const { random } = dice(67)
  const free = sql.all<{ name: string }>`
    select name from tables
    where store_id = 1 and order_id is null and locked = 0 and id not in (select table_id from reservations)`
  const tables: Table[] = []
  for (const { name } of free) tables.push(await checkoutTable({ base, table: name }))
  for (const { order } of tables) await order({ 宫保鸡丁: 1 })

  await connect((call) => async (...values) => {
    const luck = random(10)
    await sleep(random(30) / 10)
    if (luck === 0) return silence
    const answer = call(...values)
    if (luck > 7) void sleep(random(9)).then(() => call(...values))
    await sleep(random(60) / 10)
    return luck === 1 ? silence : answer
  })

  /** Phones give up after ten seconds. */
  async function inTime<Reply>(asked: Promise<Reply>) {
    const start = Date.now()
    const reply = await asked
    expect(Date.now() - start).toBeLessThan(10_000)
    return reply
  }

  /** Scans what guests hold out until one of their codes is paid. Some phones send each scan twice. */
  async function scan({ cashier, order_sn }: Table, number: number) {
    for (let attempt = 0, isPaid = false; !isPaid; attempt++) {
      const code = `1${String(number * 100 + attempt).padStart(16, '0')}${random(2) * 6}`
      const send = () => inTime(cashier.ask('/v2/pay/pay/', { order_sn, type: 2, code, sum: 42 }, code))
      const first = send()
      const { data } = await (number % 2 ? sleep(0.5).then(send) : first)
      isPaid = data === '收款成功' || data === '该订单已付清'
      for (let waits = typeof data === 'object'; waits;) {
        await sleep(2)
        const query = { order_sn, pay_no: (data as { err: string }).err }
        const reply = await inTime(cashier.ask('/v2/pay/query/', query))
        isPaid = reply.code === 0 && reply.data.result
        waits = reply.code === 0 && !isPaid
      }
      await sleep(2)
    }
  }

  /** Shows codes until one is paid, for which guests take eight seconds. */
  async function show({ cashier, order_sn }: Table) {
    for (let isPaid = false; !isPaid;) {
      const { code, data } = await inTime(cashier.ask('order/qrpay/', { order_sn, sum: 42 }))
      await sleep(8)
      if (code) continue
      const id = Number(data.split('#')[1])
      decide(shop, sql.get<{ pay_no: string }>`select pay_no from payments where id = ${id}`!.pay_no, true)
      for (let why = ''; !why && !isPaid; await sleep(2)) {
        const order = await cashier.call('order/view/', { order_sn, code: id })
        isPaid = order.pay_status === 1
        why = order.code
      }
    }
  }

  const timer = setInterval(() => void catchUp(shop), 5000)
  const guests = tables.map(async (table, number) => {
    await sleep(random(60))
    await (number % 3 ? scan(table, number) : show(table))
  })
  await play(Promise.all(guests).then(() => sleep(180)))
  clearInterval(timer)

  const cameIn = sql.all`
    select order_id, count(*) as times, sum(payments.amount) as sum from payments join demo_provider using (pay_no)
    where result = 'paid' group by order_id order by order_id`
  const booked = sql.all`
    select order_id, count(*) as times, sum(amount) as sum from money_received
    where order_id >= ${tables[0]!.order_id} group by order_id order by order_id`
  const bills = tables.map(({ order_id }) => ({ order_id, times: 1, sum: 42_00 }))
  expect([cameIn, booked]).toEqual([bills, bills])
})

test('while the provider says nothing, what was scanned waits, nothing new is collected, and no refund holds up another', async () => {
  const base = testShop()
  const { shop } = base
  const tables = [await checkoutTable({ base }), await checkoutTable({ base, table: 'A06' })]
  await connect((call) => call)
  for (const { order, pay, view, cashier } of tables) {
    await order({ 宫保鸡丁: 1 })
    await pay(customer.pays)
    await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
  }
  const manager = base.phone('jingli')
  const { data: requests } = await manager.call('manager/authorization/index/', { type: '0' })
  for (const { id } of requests) await manager.call('manager/authorization/approve/', { id })
  const refunds = () => shop.sql.all`select * from refunds_to_tell`.length
  expect(refunds()).toBe(2)
  let told = 0
  await connect((call, name) => (name === 'refund' && told++ ? call : () => silence))
  await play(catchUp(shop))
  expect(refunds()).toBe(1)

  const [{ cashier, order_sn, order, pay }] = tables as [Table]
  await order({ 可乐: 1 })
  const waiting = (await play(pay(customer.pays))) as { err: string }
  const query = () => play(cashier.ask('/v2/pay/query/', { order_sn, pay_no: waiting.err }))
  expect(await query()).toEqual({ code: 0, data: { result: false } })
  const silent = '收款服务没有回应，请稍后重试'
  await expect(play(pay(customer.waits))).rejects.toThrow(silent)
  await expect(play(cashier.call('order/qrpay/', { order_sn, sum: 6 }))).rejects.toThrow(silent)

  // None of it has reached the provider, and nothing can be on its way any more.
  await connect((call) => call)
  expect(await query()).toEqual({ code: 1, data: '客人未完成付款，请重新收款' })
  expect(await pay(customer.pays)).toBe('收款成功')
})

test('what the provider can’t close, since it has never heard of it, is over once it can’t be on its way any more', async () => {
  const { order, pay } = await checkoutTable()
  await order({ 可乐: 1 })
  const unknown = async () => ({ state: 'unknown', wallet: 'saobei' })
  await connect((_call, name) => (name === 'charge' ? () => silence : unknown))
  await play(pay(customer.pays))
  await expect(play(pay(customer.waits))).rejects.toThrow('该订单正在收款，请稍后重试')
  await play(sleep(15))
  expect(await play(pay(customer.waits))).toHaveProperty('err')
})

test('a code that is refused at once, and of which the provider keeps nothing, leaves the till free', async () => {
  const { order, pay } = await checkoutTable()
  await order({ 可乐: 1 })
  const unknown = async () => ({ state: 'unknown', wallet: 'saobei' })
  const refused = async () => ({ state: 'refused', wallet: 'wechat' })
  await connect((call, name) => (name === 'charge' ? refused : name === 'refund' ? call : unknown))
  await expect(pay(customer.pays)).rejects.toThrow('客人付款未成功')
  // Others refuse what they hear a second time, though it is paid.
  await connect((call, name) => (name === 'charge' ? (...values) => call(...values).then(refused) : call))
  expect(await pay(customer.pays)).toBe('收款成功')
})

test('what the provider couldn’t close, since it hadn’t heard of it yet, is booked once its guest has paid it, and goes back', async () => {
  const { shop, order, cashier, order_sn, pay, payable } = await checkoutTable()
  await order({ 可乐: 1 })
  const paid = new Set<string>()
  const refund = vi.fn(async () => {})
  const answer = async (pay_no: string) => ({ state: paid.has(pay_no) ? 'paid' : 'unknown', wallet: 'wechat' }) as const
  const charge = async (pay_no: string) => void paid.add(pay_no)
  vi.mocked(providerOf).mockReturnValue({
    charge,
    show: async (pay_no) => `/${pay_no}`,
    ask: answer,
    close: answer,
    refund,
  })

  await cashier.call('order/qrpay/', { order_sn, sum: 6 })
  const { pay_no } = shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!
  expect(await pay(customer.pays)).toBe('收款成功')
  // The guest was looking at the code all the while.
  paid.add(pay_no)
  await play(sleep(60).then(() => closeFailed(shop)))
  await catchUp(shop)
  expect(refund.mock.calls).toEqual([[expect.any(String), 600, expect.any(String)]])
  expect(await payable()).toBe(0)
})

test('an answer that is older than the scan it tells of ends no payment, and no cashier waits longer than their phone', async () => {
  const { phone, order_sn, order, cashier, pay } = await checkoutTable()
  await order({ 可乐: 1 })
  let state: 'unknown' | 'waiting' = 'unknown'
  const answer = async (seconds: number) => {
    const then = state
    await sleep(seconds)
    return { state: then, wallet: 'wechat' } as const
  }
  const charge = () => sleep(2).then(() => void (state = 'waiting'))
  const others = { show: async () => '', refund: async () => {} }
  const provider = { ...others, charge, ask: () => answer(0), close: () => answer(16) }
  vi.mocked(providerOf).mockReturnValue(provider)
  const scanned = pay(customer.waits)
  const colleague = sleep(1).then(() =>
    phone('jingli').ask('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 6 }),
  )
  const { err } = (await play(scanned)) as { err: string }
  await play(colleague.then(() => sleep(20)))
  const query = cashier.ask('/v2/pay/query/', { order_sn, pay_no: err })
  expect(await play(query)).toEqual({ code: 0, data: { result: false } })

  const late = async () => ({ ...(await answer(3.5)), state: 'expired' as const })
  vi.mocked(providerOf).mockReturnValue({ ...provider, charge: () => sleep(3.5), ask: late, close: late })
  const start = Date.now()
  await play(pay(customer.pays)).catch(() => {})
  expect(Date.now() - start).toBeLessThan(10_000)
})

test('a provider that says nothing keeps no table whose guests have left, and what they paid after all goes back', async () => {
  const { shop, phone, id, order_sn, order_id, order, cashier, view, wait } = await checkoutTable()
  await connect((call) => call)
  await order({ 宫保鸡丁: 1 })
  await cashier.call('order/qrpay/', { order_sn, sum: 42 })
  await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
  const manager = phone('jingli')
  const { data: requests } = await manager.call('manager/authorization/index/', { type: '0' })
  for (const { id } of requests) await manager.call('manager/authorization/approve/', { id })
  await expect(cashier.call('table/close', { id, order_sn })).rejects.toThrow('有一笔收款未完成，请稍后关台')
  const { pay_no } = shop.sql.get<{ pay_no: string }>`select pay_no from payments where order_id = ${order_id}`!
  decide(shop, pay_no, true)
  wait(180)
  await cashier.call('table/close', { id, order_sn })
  await catchUp(shop)
  expect(shop.sql.all`select amount from money_received where order_id = ${order_id} order by amount`).toEqual([
    { amount: -42_00 },
    { amount: 42_00 },
  ])
})

test('a message that is never answered keeps no further code from its member', async () => {
  const { shop, phone } = testShop()
  const { phone: mobile } = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!
  let sent = 0
  shop.sms = { send: () => (sent++ ? Promise.resolve() : silence) }
  const codes = ['shouyin', 'jingli'].map((name) => phone(name).ask('/authcode/consume/', { mobile }))
  expect(await play(Promise.all(codes))).toMatchObject([{ code: 1, data: '短信服务没有回应，请稍后重试' }, { code: 0 }])
})
