import { tickets } from './shop/dining/tickets.ts'
import { dividends } from './shop/pay/dividends.ts'
import { dishBonuses } from './shop/contests/sales-boards.ts'
import { quotas } from './shop/marketing/granting.ts'
import { apprenticeships } from './shop/mentors/relations.ts'
import { mentorShares } from './shop/mentors/rewards.ts'
import { rechargeNotices } from './shop/payments/notices.ts'
import type { Listener } from './shop/listener.ts'
import { couponAuthorizations } from './shop/payments/order-coupons.ts'

/** The areas that hear of settled orders, recharges and people who left. Each comes after those whose ledgers it reads. */
export const listeners: Listener[] = [
  couponAuthorizations,
  dividends,
  mentorShares,
  dishBonuses,
  quotas,
  apprenticeships,
  rechargeNotices,
  tickets,
]
