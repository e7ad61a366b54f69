import { refundRecharge } from '../shop/payments/recharge.ts'
import { decree } from '../testing.ts'
import type { Act } from './acts.ts'
import { agree } from './agree.ts'
import type { guest } from './guest.ts'
import type { Offering } from './house.ts'
import { sumOf, yuan, type Dish } from './offers.ts'

interface Dinner {
  paper: ReturnType<typeof guest>
  order_sn: string
  member: number
  /** Who eats with them */
  friend: number
}

/** What members pay onto their cards during a dinner: for later ones, or to have this one cheaper. */
export function recharging(
  { shop, phone, cashier: { ask }, activities, scan }: Offering,
  { paper, order_sn, member, friend }: Dinner,
) {
  const { at } = paper
  const { id: manager } = phone('jingli')
  const recharges: { order_sn: string; sum: number; discount: number; helped: boolean }[] = []
  const acts: Record<string, Act> = {
    async recharge(choice, other) {
      const { id, name, pay, bills, off = 0, discount = 100, without } = activities[choice % activities.length]!
      const checkout = off > 0 && other % 2 > 0
      const isFriend = off > 0 && other % 3 > 0
      const reaches = (dish: Dish) => dish.name !== without && !(bills && dish.firm)
      const before = paper.bill('money')
      const open = paper.due('money')
      const reached = before.dishes.filter(({ dish, paid }) => !paid && reaches(dish))
      const meal = Math.min(sumOf(reached.map(({ left }) => left)), open)
      const offset = Math.min(bills ? Math.round((off * meal) / 100) : off * 100, meal)
      const sum = (bills ? pay * meal : pay * 100) + (checkout ? open - offset : 0)
      const wanted = { user_id: isFriend ? friend : member, activity_id: id, sum: yuan(sum || 1) }
      const reply = await ask('pay/newrecharge/', off ? { ...wanted, consume_sn: order_sn, checkout } : wanted)
      agree(
        `recharge: ${reply.data}`,
        reply.code === 0,
        !off || (offset > 0 && !at.closed && !(bills && at.offers.some(({ share }) => share))),
      )

      if (reply.code) return
      await scan(reply.data, sum)
      const card = isFriend ? 'friend' : 'card'
      at[card] += sum
      if (!isFriend) at.discounts.push(discount)
      recharges.push({ order_sn: reply.data, sum, discount, helped: off > 0 })
      if (off) {
        const terms = bills && { share: off }
        const offer = { name, kind: 'recharge' as const, sum: offset, ...terms, reaches, round: 0, paid: false }
        at.offers.push(offer)
        if (!before.waits) agree('what the meal falls by', yuan(before.cost - paper.bill('money').cost), yuan(offset))
        const rest = checkout ? Math.min(paper.due('money'), open - offset) : 0
        if (rest) at.payments.push({ way: card, left: rest, dishes: paper.dishesOf(before) })
        at[card] -= rest
        const asShown = { ...before, off: new Map([...before.off, [offer, offset]]) }
        if (checkout || open === offset) paper.payFor(rest === open - offset ? asShown : paper.bill('money'))
        paper.follow()
        if (checkout && !paper.due('money')) paper.close()
      }
      return `${isFriend ? 'a friend, ' : ''}${name}${checkout ? ', and all the rest' : ''}: ${yuan(sum)}`
    },
    async 'take a recharge back'() {
      const last = recharges.at(-1)
      if (!last) return
      const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${last.order_sn}`!
      const done = decree(shop, () => refundRecharge({ ...shop, staff: { id: manager, store_id: 1 } }, id))
      agree('a recharge that is taken back', done, !last.helped && at.card >= last.sum)
      if (!done) return
      recharges.pop()
      at.card -= last.sum
      at.discounts.splice(at.discounts.lastIndexOf(last.discount), 1)
      return String(yuan(last.sum))
    },
  }
  return acts
}
