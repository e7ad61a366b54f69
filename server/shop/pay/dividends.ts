import dayjs from 'dayjs'
import { dividendKind, ruleMeasure, ruleScope, type DividendKind, type RuleMeasure } from '#contract/codes.ts'
import type { Listener } from '../listener.ts'
import { jobsSince } from '../people/jobs.ts'
import type { ActingShop } from '../shop.ts'
import { countedSince, countOf, payFor, tallyOf } from './counts.ts'
import { followParts } from './handing-on.ts'
import { changeEntry, timeInPay } from './ledger.ts'
import { claimsAt, rulesById, type Claim, type Rule } from './performance-rules.ts'

/** What a rule finds in an order: of a station's rule, in one of its dishes. */
interface Credit {
  line_id: number | null
  /** Before discounts, in fen */
  amount: number
  /** What the rule counts, in hundredths: of a yuan, a dish or a guest */
  counted: number
}

interface CountedOrder {
  id: number
  store_id: number
  /** When it counts, as in all figures; and in which month, as YYYYMM */
  time: number
  month: string
  people: number
  /** What they have paid, if only by a recharge, in fen */
  paid: number
  /** Whose business it is */
  server_id: number
  recharge: number
  dishes: Dish[]
}

interface Dish {
  id: number
  /** Finished goods come from a station too, but no kitchen makes them. */
  is_product: number
  stall_id: number | null
  amount: number
  hundredths: number
}

function countedOrder(shop: ActingShop, order_id: number): CountedOrder {
  const order = shop.sql.get<Omit<CountedOrder, 'month' | 'dishes'>>`
    select id, store_id, counted_time as time,
      people, coalesce((
        select sum(amount) from received_and_rounded
        where channel <> 'rounding' and order_id in (
          select orders.id union all select order_id from recharges where meal_id = orders.id)), 0) as paid,
      coalesce(server_id, employee_id) as server_id,
      coalesce((select sold from recharges_sold where order_id = orders.id), 0) as recharge
    from orders where id = ${order_id}`!
  return { ...order, month: dayjs.unix(order.time).format('YYYYMM'), dishes: dishesOf(shop, order_id) }
}

/** What was sold, as long as it is: what a coupon gave, too, but not what costs nothing. */
const dishesOf = ({ sql }: ActingShop, order_id: number) =>
  sql.all<Dish>`
    select sold_lines.id, is_product, sold_lines.stall_id, amount, hundredths
    from sold_lines join dishes on dishes.id = dish_id
    where order_id = ${order_id} and amount > 0`

/** The most that a rule pays for one guest or dish. */
const highestOf = ({ tiers }: Rule) => Math.max(1, ...tiers.map(({ bonus }) => bonus))

/**
 * Their number is only typed in: no more of them count than have paid what they bring somebody, and
 * none without a dish.
 */
const guestsOf = ({ people, paid, dishes }: CountedOrder, rule: Rule) =>
  dishes.length ? Math.max(0, Math.min(people, Math.floor(paid / highestOf(rule)))) : 0

/** In hundredths. No dish brings anybody more than its price: of what costs next to nothing, next to nothing counts. */
const portionsOf = ({ hundredths, amount }: Dish, rule: Rule) =>
  Math.min(hundredths, Math.floor((amount * 100) / highestOf(rule)))

type Worth = Pick<Credit, 'amount' | 'counted'>

/**
 * Which dividend it is, but for those who cook: theirs are for dishes. And what it counts of a dish, or
 * of a whole order.
 */
type Measure = { earns: DividendKind } & (
  | { ofDish: (dish: Dish, rule: Rule) => number }
  | { ofOrder: (order: CountedOrder, rule: Rule) => Worth }
)

const measures: Record<RuleMeasure, Measure> = {
  [ruleMeasure.amount]: { earns: dividendKind.orders, ofDish: ({ amount }) => amount },
  [ruleMeasure.dishes]: { earns: dividendKind.dishes, ofDish: portionsOf },
  [ruleMeasure.recharge]: {
    earns: dividendKind.recharges,
    ofOrder: ({ recharge }) => ({ amount: recharge, counted: recharge }),
  },
  [ruleMeasure.guests]: {
    earns: dividendKind.guests,
    ofOrder: (order, rule) => ({ amount: 0, counted: guestsOf(order, rule) * 100 }),
  },
}

const sumOf = <Field extends string>(field: Field, items: Record<Field, number>[]) =>
  items.reduce((sum, item) => sum + item[field], 0)

function creditsOf({ rule, employee_id }: Claim, order: CountedOrder): Credit[] {
  const { type, is_global, stall_id } = rule
  const measure = measures[type]
  if (!stall_id && is_global === ruleScope.own && order.server_id !== employee_id) return []
  if ('ofOrder' in measure) return [{ line_id: null, ...measure.ofOrder(order, rule) }]

  const isTheirs = (dish: Dish) =>
    stall_id ? dish.stall_id === stall_id : is_global !== ruleScope.kitchen || !dish.is_product
  const credits = order.dishes
    .filter(isTheirs)
    .map((dish) => ({ line_id: dish.id, amount: dish.amount, counted: measure.ofDish(dish, rule) }))
  if (stall_id) return credits
  return [{ line_id: null, amount: sumOf('amount', credits), counted: sumOf('counted', credits) }]
}

interface Booked extends Credit {
  /** The entry that changes become a part of */
  id: number
  rule_id: number
  earner_id: number
  tally: string
}

/** What an order has brought so far, to whom it came by their own work. */
const bookedOn = ({ sql }: ActingShop, order_id: number) =>
  sql.all<Booked>`
    select min(id) as id, rule_id, earner_id, tally, line_id, sum(amount) as amount, sum(counted) as counted
    from earnings where order_id = ${order_id} and tally is not null
    group by tally, earner_id, line_id`

/**
 * By the rules and jobs of the moment when its guests sat down. Whoever took their table over, and had no part in it by
 * what they were then, earns by the same rules in the job in which they serve there.
 */
function claimsOn(shop: ActingShop, { time, server_id }: CountedOrder) {
  const claims = claimsAt(shop, time)
  const isServer = ({ rule, employee_id }: Claim) =>
    employee_id === server_id && !rule.stall_id && rule.is_global === ruleScope.own
  if (claims.some(isServer)) return claims
  const began = jobsSince(shop, server_id, time).map((job) => claimsAt(shop, time, [job]).filter(isServer))
  return [...claims, ...(began.find(({ length }) => length) ?? [])]
}

/** Who earns on an order, by what they count it with. Whoever has earned on it goes on to. */
function claimsTo(shop: ActingShop, order: CountedOrder, booked: Booked[], isSettling: boolean) {
  const rules = rulesById(
    shop,
    booked.map(({ rule_id }) => rule_id),
  )
  const claims = new Map(
    booked.map(({ tally, rule_id, earner_id }) => [
      `${tally} ${earner_id}`,
      { tally, rule: rules.get(rule_id)!, employee_id: earner_id },
    ]),
  )
  if (isSettling) {
    for (const claim of claimsOn(shop, order)) {
      const tally = tallyOf(order, claim)
      const key = `${tally} ${claim.employee_id}`
      if (!claims.has(key)) claims.set(key, { tally, ...claim })
    }
  }
  return Map.groupBy(claims.values(), ({ tally }) => tally)
}

/** Brings the dividends on an order or a recharge to what it counts for now: what differs is a new entry. */
function bring(shop: ActingShop, order_id: number, isSettling = false) {
  const booked = bookedOn(shop, order_id)
  if (!booked.length && !isSettling) return
  const order = countedOrder(shop, order_id)
  for (const [tally, claims] of claimsTo(shop, order, booked, isSettling)) {
    const credits = creditsOf(claims[0]!, order)
    const earlier = booked.filter((entry) => entry.tally === tally)
    for (const line_id of new Set([...earlier, ...credits].map((credit) => credit.line_id))) {
      const credit = credits.find((credit) => credit.line_id === line_id) ?? { line_id, amount: 0, counted: 0 }
      const entries = new Map(
        earlier.filter((entry) => entry.line_id === line_id).map((entry) => [entry.earner_id, entry]),
      )
      count(shop, order, tally, claims, credit, entries)
    }
  }
}

export const earningKindOf = ({ stall_id, is_global, type }: Rule) =>
  stall_id || is_global === ruleScope.kitchen ? dividendKind.dishes : measures[type].earns

/**
 * A credit is new, or counts for something else: everybody gets the difference that this makes to their month.
 *
 * From 110 yuan on there are 50 for a waitress. She has three meals, and a dish of the first one comes back. Their
 * `tally` is that of her month:
 *   meal    step     counted  total   sum
 *   first   earned     60.00   60.00     0
 *   second  earned     42.00  102.00     0
 *   third   earned     42.00  144.00    50  here the bonus is reached …
 *   first   changed   -42.00  102.00   -50  … and no longer, now that the first one counts for 18
 * For the last row, all from the first meal on is reckoned twice: `done` as it counted, 60 + 42 + 42, and `since` as it does
 * now, 18 + 42 + 42. `before` is what her month had come to until then. What differs is booked on the meal that has changed.
 */
function count(
  shop: ActingShop,
  order: CountedOrder,
  tally: string,
  claims: Claim[],
  { line_id, amount, counted }: Credit,
  entries: Map<number, Booked>,
) {
  const differs = ({ employee_id }: Claim) => {
    const entry = entries.get(employee_id)
    return amount !== (entry?.amount ?? 0) || counted !== (entry?.counted ?? 0)
  }
  if (!claims.some(differs)) return
  const ids = Array.from(entries.values(), ({ id }) => id)
  const done = ids.length ? countedSince(shop, tally, Math.min(...ids)) : []
  const earners = Object.fromEntries(claims.map(({ rule, employee_id }) => [employee_id, { rule }]))
  const since = [{ counted, earners }, ...done.slice(1)]
  const before = countOf(shop, tally) - sumOf('counted', done)
  const total = before + sumOf('counted', since)
  const [was, is] = [payFor(done, before), payFor(since, before)]

  for (const [id, pay] of Object.entries(is)) {
    const sum = pay - (was[id] ?? 0)
    const employee_id = Number(id)
    const rule = earners[id]?.rule
    const entry = entries.get(employee_id)
    if (entry) {
      const change = { amount: amount - entry.amount, counted: counted - entry.counted, total }
      changeEntry(shop, entry.id, { step: 'changed', sum, ...change })
      followParts(shop, entry.id)
    } else if (rule && (amount || counted)) {
      write(shop, order, { rule, employee_id }, { line_id, amount, counted, sum, tally, total })
    } else if (sum) {
      // Whoever joined in later has done their first work at another count.
      const first = done.find(({ earners }) => earners[id])!.earners[id]!.entry!
      changeEntry(shop, first, { step: 'changed', sum, total })
      followParts(shop, first)
    }
  }
}

function write(
  shop: ActingShop,
  { id, store_id, time: done }: CountedOrder,
  { rule, employee_id }: Claim,
  { line_id, amount, counted, sum, tally, total }: Credit & { sum: number; tally: string; total: number },
) {
  const { sql, now } = shop
  const { time, late } = timeInPay(shop, done)
  sql.run`
    insert into earnings (step, store_id, holder_id, earner_id, kind, sum, time, late, order_id, line_id, amount, create_time,
      rule_id, tally, counted, total)
    values ('earned', ${store_id}, ${employee_id}, ${employee_id}, ${earningKindOf(rule)}, ${sum}, ${time}, ${late}, ${id}, ${line_id}, ${amount},
      ${now()}, ${rule.id}, ${tally}, ${counted}, ${total})`
}

export const dividends: Listener = {
  settled: (shop, order_id) => bring(shop, order_id, true),
  recharged: (shop, order_id) => bring(shop, order_id, true),
  reversed: bring,
  returned: bring,
}
