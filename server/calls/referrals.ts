/*
 * Answers the two referral calls from the shop's figures, each behind the 'referrals' permission,
 * passing the shop before the request.
 */
import type { referrals } from '#contract/referrals.ts'
import { allow, type Handlers } from '../call.ts'
import { referralsOf, referrerDetail } from '../shop/figures/referrals.ts'

export const referralCalls: Handlers<typeof referrals> = {
  'manager/referrals/index/': allow('referrals', (asked, shop) => referralsOf(shop, asked)),
  'manager/referrals/view/': allow('referrals', (asked, shop) => referrerDetail(shop, asked)),
}
