import { paymentType } from '#contract/codes.ts'
import { agree } from './agree.ts'
import { guest, type Complaint, type House } from './guest.ts'
import { yuan } from './offers.ts'
import { recharging } from './recharging.ts'
import { banquet, coupons, deposit, type Arrival, type Offering } from './house.ts'
import { decree } from '../testing.ts'
import { orderById } from '../shop/orders/orders.ts'
import { catchUp } from '../shop/payments/collecting.ts'
import { setMember } from '../shop/payments/order-member.ts'
import { decide } from '../shop/payments/provider.ts'
import { reverseCheckout } from '../shop/payments/settlement.ts'

/** What somebody does: two numbers choose among what there is to do it with. Tells what happened, if anything did. */
export type Act = (choice: number, other: number) => Promise<string | void>

const pick = <Item>(items: readonly Item[], choice: number) => items[choice % items.length]

/** All that people do at a table, in the shop and on paper. */
export function dinners(restaurant: Offering) {
  const { shop, phone, cashier, dishes, changeDish, scan, openHouse, newMember, seat, clear } = restaurant
  const { sql } = shop
  const { ask, call } = cashier
  const manager = phone('jingli')
  const acting = { ...shop, staff: { id: manager.id, store_id: 1 } }

  return async (house: House, arrival: Arrival) => {
    openHouse(house)
    const [member, friend] = [newMember(), newMember()]
    const order_sn = await seat(arrival)
    const { id: order_id } = sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!

    const paper = guest(house)
    const { at } = paper
    if (arrival !== 'walks in') at.payments.push({ way: 'deposit', left: deposit, dishes: [] })
    const lines = () => sql.all<{ id: number }>`select id from order_lines where order_id = ${order_id} order by id`
    at.lines = lines().map(({ id }) => ({ id, dish: banquet, num: 1, round: 0 }))
    /** What a manager is asked to agree to, by dish */
    const complaints = new Map<number, Complaint>()
    let isOpenAgain = false
    let shown: { sum: number; asked: ReturnType<typeof paper.bill> } | undefined

    /** Which coupons are on the bill is chosen at the shop: some bring nothing, and stay with their member. */
    function readCoupons() {
      const chosen = sql.all<{ name: string }>`
        select coupon_name as name from discounts join held_coupons on held_coupons.id = held_coupon_id
        join coupons on coupons.id = coupon_id where order_id = ${order_id} and final = 0 order by discounts.id`
      const isUnpaid = ({ kind, paid }: (typeof at.offers)[number]) => kind !== 'recharge' && !paid
      const before = at.offers.filter(isUnpaid)
      const now = chosen.map(
        ({ name }) =>
          before.find((offer) => offer.name === name) ?? {
            ...coupons.find((coupon) => coupon.name === name)!,
            round: 0,
            paid: false,
          },
      )
      at.offers = [...at.offers.filter((offer) => !isUnpaid(offer)), ...now]
    }

    const acts: Record<string, Act> = {
      ...recharging(restaurant, { paper, order_sn, member, friend }),
      async order(choice, other) {
        const dish = pick(dishes, choice)!
        const num = dish.weighed ? 1.3 : 1 + (other % 3)
        const path = house.paysFirst ? 'order/draft/' : 'order/order/'
        const reply = await ask(path, { order_sn, dishes: [{ id: dish.id, num }] })
        if (reply.code) return agree(reply.data, at.closed && !house.paysFirst, true)
        at.lines.push({ id: lines().at(-1)!.id, dish, num, round: 0 })
        at.closed = false
        paper.follow()
        return `${num} ${dish.name}`
      },
      /** What stays the same in it is the same dish still, as it was sold before the chef changed it. */
      async 'send a cart again'(choice, other) {
        if (!house.paysFirst) return
        const cart = `${order_sn} ${choice % 2}`
        const wanted = [pick(dishes, choice)!, pick(dishes, other)!].slice(other % 3)
        const reply = await ask('order/draft/', { order_sn, cart, dishes: wanted.map(({ id }) => ({ id, num: 1 })) })
        const before = at.lines.filter((line) => line.cart === cart)
        agree(
          `a cart with dishes that are paid: ${reply.data}`,
          reply.code > 0,
          at.carts.has(cart) || before.some(({ placed }) => placed),
        )
        if (reply.code) return
        const left = [...wanted]
        const isKept = ({ dish }: (typeof before)[number]) => {
          const place = left.findIndex(({ id }) => id === dish.id)
          return place >= 0 && left.splice(place, 1).length > 0
        }
        at.lines = at.lines.filter((line) => line.cart !== cart || isKept(line))
        const ids = lines().slice(-left.length)
        at.lines.push(...left.map((dish, place) => ({ id: ids[place]!.id, dish, num: 1, round: 0, cart })))
        if (left.length) at.closed = false
        paper.follow()
        return wanted.map(({ name }) => name).join(' + ') || 'nothing any more'
      },
      async 'change the menu'(choice, other) {
        const dish = pick(dishes, choice)!
        const { price, member, firm, cold } = dish
        const changes = [{ price: price + 2_00, member: member + 1_00 }, { firm: !firm }, { cold: !cold }]
        changeDish({ ...dish, ...pick(changes, other) })
        return `${dish.name} ${JSON.stringify(pick(changes, other))}`
      },
      async 'show the card'() {
        if (at.isMember || !decree(shop, () => setMember(acting, orderById(shop, order_id), member))) return
        at.isMember = true
        readCoupons()
        return 'yes'
      },
      async 'use coupons'(choice) {
        const reply = await ask('order/coupons/', { order_sn })
        const wanted = reply.code ? [] : reply.data.usable.filter((_, place) => (choice >> place) & 1)
        const { code } = await ask('/v2/order/usecoupons/', { order_sn, coupons: wanted.map(({ id }) => id) })
        readCoupons()
        return code ? undefined : wanted.map(({ coupon_name }) => coupon_name).join(' + ')
      },
      async 'ask the manager'(choice, other) {
        const request = pick(
          sql.all<{ id: number; line_id: number | null }>`
            select id, line_id from authorizations where order_id = ${order_id} and status = 0`,
          choice,
        )
        if (!request) return
        const { id, line_id } = request
        const { sum } = await manager.call('manager/authorization/view/', { id })
        const { worth, waits } = paper.bill('money')
        if (other % 4 === 0) {
          const reply = await manager.call('manager/authorization/reject/', { id, remark: '不同意' })
          if (!line_id) agree(`coupons that wait: ${reply}`, reply === '已拒绝', waits)
          if (!line_id && waits) paper.refuse()
          return 'no'
        }
        const reply = await manager.ask('manager/authorization/approve/', { id, sum })
        if (!line_id) {
          agree(`coupons that wait: ${reply.data}`, reply.data === '已同意', waits)
          if (!waits) return
          agree('what the manager reads of coupons', sum, yuan(worth))
          at.agreed = worth
          paper.follow()
          return `yes to coupons of ${sum}`
        }
        const line = at.lines.find(({ id }) => id === line_id)
        // It may have left the bill before the manager answers.
        if (reply.code || !line) return
        const { name } = line.dish
        agree(`what the manager reads of ${name}`, sum, yuan(paper.remove(line_id, complaints.get(line_id)!)))
        return `yes, ${name} of ${sum} leaves`
      },
      async 'pay by code'() {
        const sum = paper.due('money')
        if (!sum) return
        shown = undefined
        const asked = paper.bill('money')
        await scan(order_sn, sum)
        paper.pay(sum, asked, house.paysFirst)
        return String(yuan(sum))
      },
      async 'pay by card'() {
        const sum = Math.min(paper.due('card'), at.card)
        if (!sum || !at.isMember) return
        await call('/v2/pay/pay/', { order_sn, type: paymentType.balance, sum: yuan(sum) })
        paper.payByCard(sum)
        return String(yuan(sum))
      },
      async 'show a code'() {
        const sum = paper.due('money')
        if (!sum) return
        await call('order/qrpay/', { order_sn, sum: yuan(sum) })
        shown = { sum, asked: paper.bill('money') }
        return String(yuan(sum))
      },
      async 'pay the shown code'() {
        const waiting = sql.get<{ pay_no: string }>`
          select pay_no from payments where order_id = ${order_id} and status = 0`
        if (!shown || !waiting) return
        const { sum, asked } = shown
        shown = undefined
        decide(shop, waiting.pay_no, true)
        await catchUp(shop)
        paper.pay(sum, asked, true)
        return String(yuan(sum))
      },
      async 'check out'() {
        if (at.closed) return
        const { code, data } = await ask('/v2/order/checkout/', { order_sn, pay_type: paymentType.scan })
        agree(
          `checkout: ${data}`,
          code === 0,
          paper.isLittle() && (at.lines.length + at.gifts > 0 || paper.received() > 0),
        )
        if (code) return
        paper.close()
        return 'yes'
      },
      async 'open the bill again'() {
        if (!at.closed || !decree(shop, () => reverseCheckout(acting, order_id))) return
        at.closed = false
        isOpenAgain = true
        at.payments = at.payments.filter(({ way }) => way !== 'let go')
        return 'yes'
      },
      async serve(choice) {
        const line = pick(at.lines, choice)
        if (!line || (await ask('order/status/', { id: line.id, status: 3 })).code) return
        return line.dish.name
      },
      async complain(choice, other) {
        const line = pick(at.lines, choice)
        if (!line) return
        const complaint = pick(['back', 'change', 'gift'] as const, other)!
        const reply = await ask(`order/${complaint}/`, { id: line.id })
        if (reply.code) return
        if (reply.data.includes('等待授权')) {
          complaints.set(line.id, complaint)
          return `${complaint} ${line.dish.name}, if a manager agrees`
        }
        agree(`${line.dish.name} leaves without a manager, and is paid for`, line.paid !== undefined, false)
        paper.remove(line.id, complaint)
        return `${complaint} ${line.dish.name}`
      },
      /** Their tables are cleared, whatever nobody has paid for yet. */
      async leave() {
        const isMeal = at.lines.some(({ paid }) => paid) && !isOpenAgain
        const owes = at.lines.some(({ placed, paid }) => placed && !paid)
        const refused = await clear(order_sn)
        if (house.paysFirst && isMeal && !owes) agree('why they can’t leave', refused, undefined)
        if (refused) return
        paper.leave()
        return 'yes'
      },
    }
    return { acts, paper, order_id, order_sn, member, friend }
  }
}
