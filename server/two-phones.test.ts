import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { billColors } from '#contract/codes.ts'
import type { PointsRule } from '#contract/points.ts'
import { settleOrder } from './shop/orders/orders.ts'
import { catchUp } from './shop/payments/collecting.ts'
import { decide } from './shop/payments/provider.ts'
import { checkoutTable } from './testing/checkout.ts'
import { testShop } from './testing.ts'

type Base = ReturnType<typeof testShop>
type Phone = ReturnType<Base['phone']>

const refused = (data: string) => ({ code: 1, data })

const emptyTables = ({ shop }: Base, store: number) =>
  shop.sql.all<{ id: number }>`
    select id from tables where store_id = ${store} and order_id is null and locked = 0`.map(({ id }) => id)

/** What the first member is to pay, while a colleague verifies the second one for the same order. */
async function shownMember(base: Base) {
  const { order, verify, payable, order_sn } = await checkoutTable({ base })
  await order({ 可乐: 1 })
  await verify(1)
  await verify(2)
  return { order_sn, sum: await payable(4), user_id: 1 }
}

/** A dish is given away, charged to a cook or not, and comes back: as what it waits to be charged, and as what it was. */
async function returnedGift(base: Base, one: Phone, two: Phone, charged: boolean) {
  const { order, view } = await checkoutTable({ base })
  await order({ 宫保鸡丁: 1 })
  const { id } = (await view()).dishes[0]!
  const remark = '等了很久'
  const abnormal = async (allocated: 0 | 1) =>
    (await two.call('my/abnormal/', { employee_id: 0, allocated })).data.filter((dish) => dish.remark === remark)
  await one.call('order/gift/', { id, remark })
  const [gift] = await abnormal(0)
  if (charged) await two.call('my/divide/', { id: [gift!.id], to: base.phone('chushi').id })
  await one.call('order/back/', { id, remark })
  return [await abnormal(0), await abnormal(1)].map((dishes) => dishes.map(({ log_type }) => log_type))
}

/** What a record had of the fields that are changed */
const pickFrom = (record: object, change: object) =>
  Object.fromEntries(Object.keys(change).map((name) => [name, record[name as never]]))

/** One person acts on what their phone shows; somebody else has changed it since. */
test.for<[what: string, outcome: unknown, act: (one: Phone, two: Phone, base: Base) => Promise<unknown>]>([
  [
    'guests don’t get what a dish has become since, nor at its new price, nor by the pound',
    [{ code: 0 }, ...Array(5).fill(refused('菜单已更新，请重新选择菜品'))],
    async (one, two, base) => {
      const { order_sn } = await checkoutTable({ base })
      const seen = (await one.call('dishes/index/', {})).find(({ name }) => name === '松鼠桂鱼')!
      const order = () => one.ask('order/order/', { order_sn, dishes: [{ id: seen.id, num: 1, seen }] })
      const replies = [await order()]
      for (const change of [
        { unit: '条' },
        { unit: '份', by_weight: 1 },
        { by_weight: 0, selling_price: 148 },
        { selling_price: 138, vip_price: 130 },
        { vip_price: 128, name: '佛跳墙' },
      ]) {
        await two.call('kitchen/dishes/handle/', { id: seen.id, ...change })
        replies.push(await order())
      }
      return replies
    },
  ],
  [
    'a dish that is gone is not returned in place of the next one ordered',
    refused('该菜品已删除，请返回重选'),
    async (_one, _two, base) => {
      const [one, two] = [base.phone('lianghong', 2), base.phone('laoban', 2)]
      const dish = base.shop.sql.get<{ id: number }>`select id from dishes where store_id = 2 and minimum = 1`!
      const order = async (id: number) => {
        const { order_sn } = await two.call('table/open/', { id, number: 2 })
        await two.call('order/draft/', { order_sn, dishes: [{ id: dish.id, num: 1 }] })
        return (await two.call('order/view/', { order_sn })).dishes[0]!.id
      }
      const [first, second] = emptyTables(base, 2)
      const id = await order(first!)
      await two.call('order/back/', { id })
      await order(second!)
      return one.ask('order/back/', { id })
    },
  ],
  [
    'a deduction is not booked by another rule than the one chosen',
    refused('该制度已删除，请重新选择'),
    async (one, two, { phone }) => {
      const { data } = await two.call('manager/pointscategory/index/', {})
      const rule = { category_id: data.find(({ type }) => type === 0)!.id, type: 0, points: 1 }
      await two.call('manager/pointsrules/handle/', { ...rule, content: '迟到' })
      const { id } = ((await one.call('manager/pointsrules/index/', { all: 1 })) as { id: number }[]).at(-1)!
      await two.call('manager/pointsrules/del/', { id })
      await two.call('manager/pointsrules/handle/', { ...rule, content: '与顾客争吵' })
      return one.ask('manager/points/handle/', { employee_id: phone('fuwuyuan').id, rules: id, points: -1 })
    },
  ],
  [
    'nor by one that says something else by now',
    refused('该制度已修改，请核对后提交'),
    async (one, two, { phone }) => {
      const rules = (await one.call('manager/pointsrules/index/', { all: 1, handle: -1 })) as PointsRule[]
      const { id, content, category_id, points } = rules.find(({ points_float }) => !points_float)!
      const change = { id, category_id, type: 0, points: -points, content: '与顾客争吵' }
      await two.call('manager/pointsrules/handle/', change)
      return one.ask('manager/points/handle/', { employee_id: phone('fuwuyuan').id, rules: id, content, points })
    },
  ],
  [
    'the older payment page charges no other member than the one shown',
    refused('会员已更换，请核对后重试'),
    async (one, _two, base) => one.ask('order/pay/', await shownMember(base)),
  ],
  [
    'nor does the checkout',
    refused('会员已更换，请核对后重试'),
    async (one, _two, base) => one.ask('/v2/pay/pay/', { type: 4, ...(await shownMember(base)) }),
  ],
  [
    'a bill whose answer was lost is booked once, however late it is sent again',
    [{ code: 0 }, refused('上次已提交成功，刚改的没有保存'), 1],
    async (one, two, { shop }) => {
      await one.call('finance/billscategory/handle/', { name: '停车', color: billColors[0], type: 1, bill_type: -1 })
      const [category] = (await one.call('finance/billscategory/index/', { type: -1 }))[-1]!
      const today = dayjs().format('YYYY-MM-DD')
      const bill = { category_id: category!.id, type: -1, sum: 88, bill_date: today, remark: '停车费' } as const
      const send = (sum: number) => one.ask('finance/bills/handle/', { ...bill, sum }, 'the same number')
      await send(88)
      const { now } = shop
      shop.now = () => now() + 3600
      // One that is as large is asked about.
      for (const expected of [1, 0])
        expect(await two.ask('finance/bills/handle/', { ...bill, remark: '' })).toMatchObject({ code: expected })
      const replies = [await send(88), await send(99)]
      return [...replies, shop.sql.all`select 1 from bills where remark = ${bill.remark}`.length]
    },
  ],
  [
    'scores land on the criteria that were seen, or nowhere',
    [{ code: 0 }, refused('考核指标已修改，请核对后提交')],
    async (one, two, { phone }) => {
      const content = ['利润', '服务'].map((title) => ({ title, points: 10 }))
      await two.call('manager/pointsrules/manager/', { content })
      const { content: criteria } = await one.call('manager/pointsrules/managerview/', {})
      const assessment = { employee_id: phone('fuwuyuan').id, content: [9, 1], criteria }
      const before = await one.ask('manager/points/manager/', assessment)
      await two.call('manager/pointsrules/manager/', { content: content.toReversed() })
      return [before, await one.ask('manager/points/manager/', assessment)]
    },
  ],
  [
    'the same contest is held once',
    refused('已有相同的活动，请勿重复创建'),
    async (one, two) => {
      const day = dayjs().add(3, 'days').format('YYYY-MM-DD')
      const contest = { activity_type: 0, department: 0, race_type: 0, start_date: day, end_date: day } as const
      await two.call('admin/incentive/handle/', { ...contest, award: [{ bonus: '500' }] })
      return one.ask('admin/incentive/handle/', { ...contest, award: [{ bonus: '300' }] })
    },
  ],
  [
    'an old table map closes the table of nobody who sat down since',
    refused('客人已换桌或离店，请返回重选'),
    async (one, two, base) => {
      const id = emptyTables(base, 1)[0]!
      const { order_sn } = await two.call('table/open/', { id, number: 2 })
      await two.call('table/close', { id, order_sn })
      await two.call('table/open/', { id, number: 4 })
      return one.ask('table/close', { id, order_sn })
    },
  ],
  [
    'nor does it clear their table',
    refused('客人已换桌或离店，请返回重选'),
    async (one, two, base) => {
      const id = emptyTables(base, 1)[0]!
      const eat = async () => {
        const { order_sn } = await two.call('table/open/', { id, number: 2 })
        settleOrder(
          base.shop,
          base.shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!.id,
        )
        return order_sn
      }
      const order_sn = await eat()
      await two.call('table/clear/', { id, order_sn })
      await eat()
      return one.ask('table/clear/', { id, order_sn })
    },
  ],
  [
    'a dish that was given away and comes back stands for whoever gave it, once',
    [[9], []],
    async (one, two, base) => returnedGift(base, one, two, false),
  ],
  [
    'and to nobody else, if somebody was charged with the gift already',
    [[], [9]],
    async (one, two, base) => returnedGift(base, one, two, true),
  ],
  [
    'of two recharge codes that a member is shown, the later one can be paid',
    100,
    async (one, two, { shop }) => {
      const [first, second] = [one, two].map((phone) => phone.call('pay/newrecharge/', { user_id: 3, sum: 100 }))
      await one.call('pay/qrrecharge/', { order_sn: await first! })
      await two.call('pay/qrrecharge/', { order_sn: await second! })
      const waiting = shop.sql.all<{ pay_no: string }>`select pay_no from payments where pay_no is not null`
      for (const { pay_no } of waiting) decide(shop, pay_no, true)
      await catchUp(shop)
      return (await one.call('member/view/', { id: 3 })).balance
    },
  ],
  [
    'a form changes what was typed into it, and leaves what somebody else has changed',
    [{ code: 0 }, { nickname: '陈明', phone: '13911112222' }],
    async (one, two) => {
      const { nickname, phone } = await one.call('member/view/', { id: 3 })
      await two.call('member/handle/', { id: 3, phone: '13911112222', was: { phone } })
      const reply = await one.ask('member/handle/', { id: 3, nickname: '陈明', was: { nickname } })
      return [reply, await one.call('member/view/', { id: 3 })]
    },
  ],
  [
    'of two who change the same, the second one is told, and may mean it; who wants the same has it',
    [
      '手机号码刚改为13911112222，再次保存会覆盖',
      '手机号码刚改为13911112222，再次保存会覆盖',
      '会员姓名、手机号码刚被修改，再次保存会覆盖',
      '修改成功',
      '修改成功',
    ],
    async (one, two) => {
      const was = await one.call('member/view/', { id: 3 })
      const send = async (phone: Phone, change: { phone: string; nickname?: string }, number?: string) =>
        (await phone.ask('member/handle/', { id: 3, ...change, was: pickFrom(was, change) }, number)).data
      await send(two, { phone: '13911112222', nickname: '陈' })
      const change = { phone: '13933334444' }
      return [
        // A phone that repeats what had no answer has told nobody of it.
        await send(one, change, 'the same number'),
        await send(one, change, 'the same number'),
        await send(one, { ...change, nickname: '明' }),
        await send(one, change),
        await send(two, change),
      ]
    },
  ],
  [
    'of tables that somebody serves, what each has ticked and taken away comes together',
    [2, 3],
    async (one, two, { phone }) => {
      const { id } = phone('fuwuyuan')
      await one.call('manager/account/allot', { id, table: [1, 2] })
      await two.call('manager/account/allot', { id, table: [2], was: { table: [1, 2] } })
      await one.call('manager/account/allot', { id, table: [1, 2, 3], was: { table: [1, 2] } })
      return (await one.call('manager/account/table/', { id })).map((table) => table.id)
    },
  ],
])('%s', async ([, outcome, act]) => {
  const base = testShop()
  expect(await act(base.phone('dianzhang'), base.phone('laoban'), base)).toMatchObject(outcome as object)
})
