import { tickets } from '../../shop/dining/tickets.ts'
import { keepAsSent } from '../../shop/payments/notices.ts'
import type { Shop } from '../../shop/shop.ts'
import { seedAccess } from './access.ts'
import { seedBills } from './bills.ts'
import { seedContests, seedPrizes } from './contests.ts'
import { seedCoupons } from './coupons.ts'
import { seedCredit } from './credit.ts'
import { seedDining, seedReservations } from './dining.ts'
import { seedDishes } from './dishes.ts'
import { seedExpenses } from './expenses.ts'
import { seedFiles } from './files.ts'
import { seedHandbook } from './handbook.ts'
import { seedCouponGuests, seedPaidTable } from './last-guests.ts'
import { seedMembers } from './members.ts'
import { seedMentors } from './mentors.ts'
import { seedPeople } from './people.ts'
import { seedPoints, seedPointsRules } from './points.ts'
import { seedRequests } from './requests.ts'
import { seedRules } from './performance-rules.ts'
import { seedShelf } from './shelf.ts'
import { seedTables } from './tables.ts'
import { seedYear } from './year.ts'

/** What the parts of the demo shop need of each other. */
export interface Demo {
  /** One password for all demo accounts, already hashed. */
  password: string
  /** The two stores of the same owner: a restaurant, and a noodle bar that takes payment first. */
  restaurant: number
  noodleBar: number
}

type Part = (shop: Shop, demo: Demo) => void

/** The shop on its first morning: people, tables, a menu. Each part adds to what the earlier ones made. */
const opening: Part[] = [
  seedPeople,
  seedAccess,
  seedDishes,
  seedTables,
  seedFiles,
  seedRules,
  seedDining,
  seedCoupons,
  seedMembers,
  seedHandbook,
  seedPointsRules,
]

/** The year that it has lived through since, made by the shop's own functions. */
const year: Part[] = [
  seedMentors,
  seedContests,
  seedCredit,
  // Those before it hear of each order …
  seedYear,
  seedCouponGuests,
]

/** What came of it, up to this morning. */
const since: Part[] = [
  seedRequests,
  seedShelf,
  seedPoints,
  seedBills,
  seedExpenses,
  // … and this looks back on all of them.
  seedPrizes,
]

/** Makes a believable shop out of an empty database. */
export function seed(shop: Shop, password: string, { withHistory = true } = {}) {
  const demo: Demo = { password, restaurant: 1, noodleBar: 2 }
  const parts = [
    ...opening,
    ...(withHistory ? year : []),
    seedPaidTable,
    keepAsSent,
    ...(withHistory ? since : []),
    seedReservations,
  ]
  // All parts speak of the same today, even if midnight passes meanwhile.
  const moment = shop.now()
  // What was eaten in that year, nobody prints.
  const listeners = shop.listeners.filter((listener) => listener !== tickets)
  const then = { ...shop, now: () => moment, listeners }
  shop.transaction(() => {
    parts.forEach((part) => part(then, demo))
    shop.sql.run`update order_lines set heard = 1 where order_id in (select order_id from tables)`
  })
}

export const isEmpty = ({ sql }: Shop) => !sql.get`select 1 from stores limit 1`
