import dayjs, { type Dayjs } from 'dayjs'
import { approve } from '../../shop/authorizations/deciding.ts'
import { owedBy, putOnAccount } from '../../shop/books/credit.ts'
import { complain } from '../../shop/dining/complaints.ts'
import { draftLines } from '../../shop/orders/drafts.ts'
import { placeLines, type Wanted } from '../../shop/orders/lines.ts'
import { orderById, type OrderRow } from '../../shop/orders/orders.ts'
import { setLineStatus } from '../../shop/dining/serving.ts'
import { openTable } from '../../shop/dining/seating.ts'
import { clearTable } from '../../shop/dining/tables.ts'
import { setStock } from '../../shop/menu/stock.ts'
import { due } from '../../shop/payments/due.ts'
import { balanceType, dishKind, itemType, lineStatus, paymentScheme, paymentType } from '#contract/codes.ts'
import { setMember } from '../../shop/payments/order-member.ts'
import { payByMember } from '../../shop/payments/payments.ts'
import type { Shop, StaffedShop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { pay, personOf } from './persona.ts'

const days = 365
/** Seconds after which all guests of a table have paid and gone: the demo begins on a day that is under way. */
const longestMeal = 140 * 60

interface House {
  store: number
  waiters: string[]
  /** Who fills up what is short */
  buyer: string
  /** Who agrees to dear gifts */
  manager: string
  /** Parties on an ordinary day, and how long they stay after eating */
  parties: number
  stay: number
  /** Share of the parties that show a member's card */
  regulars: number
}

/** More of one drink than the fullest day could sell: 54 parties of 9 guests, each with a bottle. */
const mostSold = 500

/** Guests of a day: Monday to Sunday, and what each month adds or takes. */
const week = [1.35, 0.75, 0.8, 0.85, 0.9, 1.2, 1.5]
const season = [1.15, 1.25, 0.9, 0.95, 1.05, 1, 0.95, 0.9, 1, 1.1, 0.95, 1.1]

interface Dish {
  id: number
  type: number
  is_product: number
  minimum: number
  by_weight: number
}

/** The same year every time, so that a figure seen once can be looked for again. */
function chance(seed: number) {
  return () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** The year that both stores have lived through: every order opened, cooked, paid and cleared. */
export function seedYear(shop: Shop, { restaurant, noodleBar }: Demo) {
  const waiters = ['fuwuyuan', 'huangli', 'heting', 'luojia']
  const heads = { buyer: 'chushizhang', manager: 'jingli' }
  live(shop, { store: restaurant, waiters, ...heads, parties: 25, stay: 25, regulars: 0.15 })
  const owner = { buyer: 'laoban', manager: 'laoban' }
  live(shop, { store: noodleBar, waiters: ['lianghong'], ...owner, parties: 14, stay: 0, regulars: 0 })
}

function live(shop: Shop, { store, waiters, buyer, manager, parties, stay, regulars }: House) {
  const { sql } = shop
  const random = chance(store)
  let clock = 0
  const onAccount = sql.all<{ id: number }>`select id from credit_customers where store_id = ${store} and status = 0`
  let served = 0
  const now = () => clock
  const people = waiters.map((name) => personOf(shop, name, store, now))
  const stock = personOf(shop, buyer, store, now)
  const head = personOf(shop, manager, store, now)
  const tables = sql.all<{ id: number; people: number }>`
    select id, people from tables
    where store_id = ${store} and order_id is null and locked = 0 and compartment = 0`
  const menu = menuOf(shop, store)
  const today = dayjs.unix(shop.now()).startOf('day')

  for (let ago = days; ago >= 0; ago--) {
    const day = today.subtract(ago, 'days')
    clock = day.hour(9).unix()
    if (clock > shop.now()) break
    restock(stock)
    const leaves = new Map<number, number>()
    for (const time of arrivals(day, parties, random)) {
      const guests = 1 + Math.floor(random() * random() * 9)
      const table = tables.find(({ id, people }) => people >= guests && (leaves.get(id) ?? 0) <= time)
      if (!table || time > shop.now() - longestMeal) continue
      clock = time
      const wait = (minutes: number) => (clock += Math.round(minutes * 60))
      dine(people[Math.floor(random() * people.length)]!, table.id, guests, choose(menu, guests, random), {
        random,
        wait,
        stay,
        manager: head,
        member: random() < regulars ? memberThen(shop, time, random) : undefined,
        // Now and then, in the last two months, somebody who pays later
        customer: ago < 60 && ++served % 40 === 0 ? onAccount[(served / 40) % onAccount.length]?.id : undefined,
      })
      leaves.set(table.id, clock)
    }
  }
  // The evening left one dish sold out, and little of another. This morning may be still to come.
  clock = Math.min(clock, shop.now())
  const [first, second] = menu.filter(({ by_weight }) => by_weight)
  if (first) setStock(stock, first.id, 0)
  if (second) setStock(stock, second.id, 8)
}

const menuOf = ({ sql }: Shop, store: number) =>
  sql.all<Dish>`
    select id, type, is_product, minimum, by_weight from dishes
    where store_id = ${store} and unit <> '桌' and is_show = 0 order by id`

/** When parties arrive: two in five for lunch, the others for dinner. */
function arrivals(day: Dayjs, parties: number, random: () => number) {
  const count = Math.round(parties * week[day.day()]! * season[day.month()]! * (0.85 + random() * 0.3))
  const time = () => {
    const [opens, lasts] = random() < 0.4 ? [11 * 60, 140] : [17 * 60, 200]
    return day.unix() + Math.round(opens + ((random() + random()) / 2) * lasts) * 60
  }
  return Array.from({ length: count }, time).sort((a, b) => a - b)
}

function restock(buyer: StaffedShop) {
  const low = buyer.sql.all<{ id: number }>`
    select id from dishes where store_id = ${buyer.staff.store_id} and limited and stocks < ${mostSold}`
  for (const { id } of low) setStock(buyer, id, mostSold + 150)
}

/** A cold dish, hot ones by the number of guests, a staple and something to drink; the first of the menu sell best. */
function choose(menu: Dish[], guests: number, random: () => number) {
  const pick = (kind: (dish: Dish) => boolean, count: number) => {
    const kinds = menu.filter(kind)
    return kinds.length ? Array.from({ length: count }, () => kinds[Math.floor(random() ** 1.6 * kinds.length)]!) : []
  }
  const dishes = [
    ...pick(({ type }) => type === dishKind.cold, random() < 0.7 ? 1 : 0),
    ...pick(({ type }) => type === dishKind.hot, Math.max(1, Math.round(guests * 0.8))),
    ...pick(({ type }) => type === dishKind.staple, 1),
    ...pick(({ is_product }) => is_product === itemType.product, random() < 0.6 ? 1 : 0),
  ]
  return [...new Set(dishes)].map(({ id, minimum, by_weight, type }) => {
    const shared = type === dishKind.hot || type === dishKind.cold
    return { id, num: by_weight ? Math.round(100 + random() * 100) / 100 : Math.max(minimum, shared ? 1 : guests) }
  })
}

interface Evening {
  random: () => number
  wait: (minutes: number) => void
  stay: number
  manager: StaffedShop
  member?: number
  /** On whose account they eat */
  customer?: number
}

function dine(waiter: StaffedShop, table: number, guests: number, wanted: Wanted[], evening: Evening) {
  const { random, wait, stay, manager, member, customer } = evening
  const order = openTable(waiter, { id: table, number: guests })
  wait(5)
  const payFirst = order.payment_scheme === paymentScheme.first
  const lines = payFirst ? draftLines(waiter, order, wanted) : placeLines(waiter, order, wanted)
  if (payFirst) pay(waiter, order.id)
  wait(8 + random() * 20)
  for (const line of lines) {
    const luck = payFirst ? 1 : random()
    if (luck < 0.008 && lines.length > 1)
      complain(waiter, line, lineStatus.returned, luck < 0.004 ? '延时' : '口味问题')
    else if (luck < 0.016) giveAway(waiter, line, manager)
    else setLineStatus(waiter, line, 3)
  }
  wait(stay + guests * 5 + random() * 20)
  if (member) payWithCard(waiter, order, member)
  else if (customer) payLater(waiter, order, customer)
  else if (!payFirst) pay(waiter, order.id)
  wait(5)
  clearTable(waiter, table)
}

function giveAway(waiter: StaffedShop, line: number, manager: StaffedShop) {
  complain(waiter, line, lineStatus.gift, '延时')
  const asked = waiter.sql.get<{ id: number }>`select id from authorizations where line_id = ${line}`
  if (asked) approve(manager, asked.id)
}

/** Somebody who was a member already; some come more often than others. */
function memberThen({ sql }: Shop, time: number, random: () => number) {
  const members = sql.all<{ id: number }>`select id from members where create_time < ${time} order by id`
  return members[Math.floor(random() ** 2 * members.length)]?.id
}

/** Pays from the card if it held enough then, and leaves something on it; else with the phone. */
function payWithCard(waiter: StaffedShop, order: OrderRow, member: number) {
  setMember(waiter, order, member)
  // Parties are told one after the other: who came earlier and stayed longer has spent some of it already.
  const { balance } = waiter.sql.get<{ balance: number }>`
    select coalesce(sum(principal + gift), 0) as balance from balance_entries
    where member_id = ${member} and (create_time <= ${waiter.now()} or type = ${balanceType.consumption})`!
  const amount = due(waiter, order.id, paymentType.balance).due
  if (!amount || balance < amount + 100_00) pay(waiter, order.id)
  else payByMember(waiter, orderById(waiter, order.id), { closes: true })
}

/** Goes on the customer's account, as long as they may owe so much. */
function payLater(waiter: StaffedShop, order: OrderRow, customer: number) {
  const { limits } = waiter.sql.get<{ limits: number }>`select limits from credit_customers where id = ${customer}`!
  if (owedBy(waiter, customer).sum + due(waiter, order.id).due > limits) pay(waiter, order.id)
  else putOnAccount(waiter, orderById(waiter, order.id), customer)
}
