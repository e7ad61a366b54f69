/*
 * Callers for the manager's charge paths; a broken connection resolves as a reply with `code` 1.
 */
import { request } from './post.ts'

export const reqGuazhanglist = request('manager/charge/index/')
export const reqAddGuazhang = request('manager/charge/handle/')
export const reqDelGuazhang = request('manager/charge/del/')
export const reqGuazhangDetail = request('manager/charge/orders/')
