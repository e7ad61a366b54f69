import type { PagedList } from './reply.ts'
import { body, flag, id, paging, text } from './schema.ts'

/** One of the store's people, as lists and pickers show them. */
export interface Account {
  id: number
  name: string
  phone: string
  portrait: string
  /** Their position; a new colleague may have none yet. */
  department_id: number | null
  department_name: string
  /** "0" front hall, "1" kitchen, "2" back office, empty without a position */
  department_type: string
  /** The station of someone in the kitchen */
  stall_id: number | null
}

export const staff = {
  /** With `nopage` all of them, as a plain list. */
  'account/index/': body({
    ...paging,
    department_type: text.default(''),
    /** 0 in service, 1 left; both without it */
    locked: flag.optional(),
    stall_id: id.default(0),
    name: text.default(''),
    phone: text.default(''),
  }).gives<PagedList<Account> | Account[]>(),
}
