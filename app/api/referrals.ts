/*
 * Ties the referral list and view to their contract types.
 */
import { request } from './post.ts'

export const reqReferralsIndex = request('manager/referrals/index/')
export const reqReferralsView = request('manager/referrals/view/')
