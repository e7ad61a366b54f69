import { paymentType } from '#contract/codes.ts'
import { dinners } from './acts.ts'
import { agree } from './agree.ts'
import type { House } from './guest.ts'
import { coupons, offeringShop, type Arrival } from './house.ts'
import { sumOf, yuan } from './offers.ts'

/** What somebody does, and two numbers that choose among what there is to do it with. */
export type Step = [act: string, choice: number, other: number]
export interface Dinner {
  house: House
  arrival: Arrival
  steps: Step[]
}

/** A restaurant whose guests reckon along. */
export function reckoningGuests() {
  const restaurant = offeringShop()
  const { call } = restaurant.cashier
  const { sql } = restaurant.shop
  const begin = dinners(restaurant)

  /** The shop and the guest tell the same of what is open, what was paid, and what is left. */
  async function compare({ paper, order_id, order_sn, member, friend }: Awaited<ReturnType<typeof begin>>) {
    const { at } = paper
    const asked = ([paymentType.scan, paymentType.balance] as const).map((pay_type) =>
      call('/v2/order/payable/', { order_sn, pay_type }),
    )
    const [money, card] = (await Promise.all(asked)) as [Awaited<(typeof asked)[0]>, Awaited<(typeof asked)[0]>]
    const sheet = await call('order/payable/', { order_sn })
    const order = await call('order/view/', { order_sn })
    const byCard = order.rest_type === paymentType.balance && paper.due('card') <= at.card
    const lines = [...order.dishes, ...order.product]
    const prices = lines.map((line) => (order.is_vip ? line.all_vip_price : line.dishes_all_unit_price))
    const { balance, coupon_list } = await call('member/view/', { id: member })
    const lent = await call('member/view/', { id: friend })
    const payments = sql.all<{ left: number }>`
      select amount + (select coalesce(sum(amount), 0) from payments as refunds where refund_of = paid.id) as left
      from payments as paid where order_id = ${order_id} and status = 1 and refund_of is null and type <> 9 order by done_time, id`
    const used = at.offers.filter(({ paid }) => paid).map(({ name }) => name)
    const left = coupons.map(({ name }) => name).filter((name) => !used.includes(name))
    agree(
      'after that',
      {
        due: money.payable,
        byCard: card.payable,
        named: yuan(sumOf(prices.map((price) => Math.round(price * 100)))),
        // What coupons don't take off is saved by members' prices, or not at all.
        saved: Math.min(Math.round((sheet.original - sheet.coupons.qrcode - sheet.qrcode) * 100), 0),
        paid: money.paid.sum,
        balance,
        friend: lent.balance,
        own: payments.map(({ left }) => yuan(left)),
        coupons: coupon_list.map(({ coupon_name }) => coupon_name).sort(),
      },
      {
        due: yuan(paper.due('money')),
        byCard: yuan(paper.due('card')),
        // What its dishes come to on the order's page, if the rest is paid as that says
        named: yuan(sumOf(paper.bill(byCard ? 'card' : 'money').dishes.map(({ cost }) => cost))),
        saved: 0,
        paid: yuan(paper.received()),
        balance: yuan(at.card),
        friend: yuan(at.friend),
        own: at.payments.filter(({ way }) => way !== 'let go').map(({ left }) => yuan(left)),
        coupons: left.sort(),
      },
    )
  }

  /**
   * Where guests pay first, everybody has paid what their own dishes cost, whatever came back. Tells whether that can
   * be said: a part of a bill is paid for no certain dish, and an offer for all that it reaches.
   */
  function paysOwn({ paper }: Awaited<ReturnType<typeof begin>>) {
    const { dishes } = paper.bill('money')
    const { offers } = paper.at
    const payments = paper.at.payments.filter(({ way }) => way !== 'let go')
    const isPaidFor = ({ id }: { id: number }) => payments.some((payment) => payment.dishes.includes(id))
    if (offers.some(({ kind }) => kind === 'recharge') || dishes.some((dish) => isPaidFor(dish) && !dish.paid))
      return false
    // What is paid twice is whose money came first.
    const buyerOf = (id: number) => payments.find((payment) => payment.dishes.includes(id))
    agree(
      'what everybody has paid',
      payments.map(({ left }) => yuan(left)),
      payments.map((payment) =>
        yuan(sumOf(dishes.filter(({ id }) => buyerOf(id) === payment).map(({ left }) => left))),
      ),
    )
    return true
  }

  /** Plays a dinner. Tells its story if something is wrong with it. */
  return async function play({ house, arrival, steps }: Dinner, happened = new Set<string>()) {
    const dinner = await begin(house, arrival)
    const story = [`A guest ${arrival}`]
    let isOwn = house.paysFirst && arrival === 'walks in'
    try {
      await compare(dinner)
      for (const [name, choice, other] of [...steps, ['leave', 0, 0] as const]) {
        restaurant.wait(1)
        story.push(name)
        const came = await dinner.acts[name]!(choice, other)
        if (came) {
          happened.add(name)
          story[story.length - 1] += `: ${came}`
          await compare(dinner)
          // What is exchanged pays for what comes in its place.
          isOwn &&= !came.startsWith('change ') && paysOwn(dinner)
        } else story.pop()
      }
    } catch (error) {
      return [...story, (error as Error).message].join('\n')
    }
  }
}
