/*
 * Callers for dividends, reallocation and sales under `my/`; the paths name no user, and the
 * signed header carries the session's token.
 */
import { request } from './post.ts'

export const reqMyDevideds = request('my/dividends/')
export const reqRellocate = request('my/reallocate/')
export const reqDividendsAllocate = request('my/dividends/allocate/')
export const reqAbnormalDevides = request('my/abnormal/')
export const reqAbnormalAllocate = request('my/divide/')
export const reqMySales = request('my/sales/')
