import dayjs from 'dayjs'
import { dividendKind, orderType, ruleMeasure, ruleScope, type OrderType } from '#contract/codes.ts'
import { payOf } from '#contract/rules/pay-tiers.ts'
import type { Listener } from '../listener.ts'
import type { ActingShop } from '../shop.ts'
import { countOf, countSoFar } from './counts.ts'
import { followParts } from './handing-on.ts'
import { timeOfChange } from './late.ts'
import { claimsOn, rulesInForce, toRule, type Claim, type Rule, type RuleRow } from './performance-rules.ts'

/** What a rule finds in an order: of a station's rule, in one of its dishes. */
interface Credit {
  line_id: number | null
  /** Unless it is new: the entry that it changes */
  part_of?: number
  /** Before discounts, in fen */
  amount: number
  /** What the rule counts, in hundredths: of a yuan, a dish or a guest */
  counted: number
}

interface Business {
  id: number
  store_id: number
  type: OrderType
  /** When it counts, as in all figures; and in which month, as YYYYMM */
  time: number
  month: number
  people: number
  /** Whose business it is */
  server_id: number
  /** Paid, and not taken back since; guests who pay first may be choosing more */
  settled: number
  recharge: number
}

interface Dish {
  id: number
  /** Finished goods come from a station too, but no kitchen makes them. */
  is_product: number
  stall_id: number | null
  amount: number
  hundredths: number
}

function businessOf({ sql }: ActingShop, order_id: number): Business {
  const order = sql.get<Omit<Business, 'month'>>`
    select id, store_id, type, counted_time as time, people, coalesce(server_id, employee_id) as server_id,
      not coalesce(refunded, 0) and (
        settle_time is not null or exists (select 1 from order_lines where order_id = orders.id and draft = 1)) as settled,
      coalesce((select sold from recharges_sold where order_id = id), 0) as recharge
    from orders left join recharges on order_id = id where id = ${order_id}`!
  return { ...order, month: Number(dayjs.unix(order.time).format('YYYYMM')) }
}

const dishesOf = ({ sql }: ActingShop, order_id: number) =>
  sql.all<Dish>`
    select order_lines.id, is_product, order_lines.stall_id, amount, hundredths
    from order_lines join dishes on dishes.id = dish_id
    where order_id = ${order_id} and draft = 0 and hundredths > 0`

function creditsOf({ rule, employee_id }: Claim, order: Business, dishes: Dish[]): Credit[] {
  const { type, is_global, stall_id } = rule
  const money = (amount: number, counted = amount): Credit => ({ line_id: null, amount, counted })
  if (order.type === orderType.recharge) return type === ruleMeasure.recharge ? [money(order.recharge)] : []
  if (type === ruleMeasure.recharge) return []

  const count = (dish: Dish) => (type === ruleMeasure.dishes ? dish.hundredths : dish.amount)
  if (stall_id)
    return dishes
      .filter((dish) => dish.stall_id === stall_id)
      .map((dish) => ({ line_id: dish.id, amount: dish.amount, counted: count(dish) }))
  if (is_global === ruleScope.own && order.server_id !== employee_id) return []
  // Guests count once something was sold to them: their number is only typed in.
  if (type === ruleMeasure.guests) return [money(0, dishes.length ? order.people * 100 : 0)]
  const made = is_global === ruleScope.kitchen ? dishes.filter((dish) => !dish.is_product) : dishes
  const sum = (of: (dish: Dish) => number) => made.reduce((all, dish) => all + of(dish), 0)
  return [
    money(
      sum(({ amount }) => amount),
      sum(count),
    ),
  ]
}

interface Booked extends Credit {
  /** The entry that changes become a part of */
  id: number
  rule_id: number
  earner_id: number
  /** When the first of it was written */
  since: number
}

/** What an order has brought so far, to whom it came by their own work. */
const bookedOn = ({ sql }: ActingShop, order_id: number) =>
  sql.all<Booked>`
    select min(id) as id, rule_id, earner_id, line_id, sum(amount) as amount, sum(counted) as counted, min(create_time) as since
    from earnings where order_id = ${order_id} and rule_id is not null and step in ('earned', 'changed')
    group by rule_id, earner_id, line_id`

/** Whoever has earned on an order goes on to. Others join in at the rules that were in force when it was settled first. */
function claimsTo(shop: ActingShop, booked: Booked[], isSettling: boolean): Claim[] {
  const rules = new Map(rulesBehind(shop, booked).map((rule) => [rule.id, rule]))
  const earlier = new Map(
    booked.map(({ rule_id, earner_id }) => [`${rule_id} ${earner_id}`, partIn(rules.get(rule_id)!, earner_id)]),
  )
  if (!isSettling) return [...earlier.values()]
  const since = Math.min(shop.now(), ...booked.map((entry) => entry.since))
  const others = claimsOn(shop, rulesInForce(shop, since))
  return [...earlier.values(), ...others.filter(({ rule, employee_id }) => !earlier.has(`${rule.id} ${employee_id}`))]
}

function rulesBehind({ sql }: ActingShop, booked: Booked[]) {
  if (!booked.length) return []
  const ids = JSON.stringify(booked.map(({ rule_id }) => rule_id))
  return sql.all<RuleRow>`
    select id, employee_id, department_id, stall_id, is_global, type, tiers, shares
    from performance_rules where id in (select value from json_each(${ids}))`.map(toRule)
}

const partIn = (rule: Rule, employee_id: number): Claim => ({
  rule,
  employee_id,
  share: rule.stall_id ? rule.shares[employee_id]! : 10_000,
})

/** Brings the dividends on an order or a recharge to what it counts for now: what differs is a new entry. */
function bring(shop: ActingShop, order_id: number, isSettling = false) {
  const booked = bookedOn(shop, order_id)
  if (!booked.length && !isSettling) return
  const order = businessOf(shop, order_id)
  const dishes = dishesOf(shop, order_id)
  for (const claim of claimsTo(shop, booked, isSettling)) {
    const credits = new Map<number | null, Credit>()
    if (order.settled) for (const credit of creditsOf(claim, order, dishes)) credits.set(credit.line_id, credit)
    for (const { id, rule_id, earner_id, line_id, amount, counted } of booked) {
      if (rule_id !== claim.rule.id || earner_id !== claim.employee_id) continue
      const now = credits.get(line_id) ?? { amount: 0, counted: 0 }
      credits.set(line_id, { line_id, part_of: id, amount: now.amount - amount, counted: now.counted - counted })
    }
    book(
      shop,
      order,
      claim,
      [...credits.values()].filter(({ counted, amount }) => counted || amount),
    )
  }
}

export const kindOf = ({ stall_id, is_global, type }: Rule) =>
  stall_id || is_global === ruleScope.kitchen
    ? dividendKind.dishes
    : type === ruleMeasure.recharge
      ? dividendKind.recharges
      : type === ruleMeasure.guests
        ? dividendKind.guests
        : dividendKind.orders

/** Pays what each credit adds to the tiers' pay on the whole month. What changes an entry counts where that did. */
function book(shop: ActingShop, order: Business, claim: Claim, credits: Credit[]) {
  const changes = credits.filter(({ part_of }) => part_of)
  if (changes.length) write(shop, order, claim, changes, countOf(shop, claim, order.month))
  for (const { part_of } of changes) followParts(shop, part_of!)
  const news = credits.filter(({ part_of }) => !part_of)
  if (news.length) write(shop, order, claim, news, countSoFar(shop, claim, order))
}

function write(
  shop: ActingShop,
  { id, store_id, month, ...order }: Business,
  { rule, employee_id, share }: Claim,
  credits: Credit[],
  total: number,
) {
  const { sql, now } = shop
  for (const { line_id, part_of = null, amount, counted } of credits) {
    const sum = payOf(rule, total + counted, share) - payOf(rule, total, share)
    total += counted
    const { time, late } = part_of ? timeOfChange(shop, order.time) : { time: order.time, late: 0 }
    sql.run`
      insert into earnings (step, store_id, holder_id, earner_id, kind, sum, time, late, order_id, line_id, amount, create_time,
        rule_id, month, counted, total, part_of)
      values (${part_of ? 'changed' : 'earned'}, ${store_id}, ${employee_id}, ${employee_id}, ${kindOf(rule)}, ${sum}, ${time}, ${late}, ${id}, ${line_id},
        ${amount}, ${now()}, ${rule.id}, ${month}, ${counted}, ${total}, ${part_of})`
  }
}

export const dividends: Listener = {
  settled: (shop, order_id) => bring(shop, order_id, true),
  recharged: (shop, order_id) => bring(shop, order_id, true),
  reversed: bring,
  returned: bring,
}
