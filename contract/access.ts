import { body, id, list, record, text } from './schema.ts'
import type { UserInfo } from './session.ts'

/** Something a position can be granted: a tile of the workbench, a bottom tab, or an operation. */
export interface AccessEntry {
  name: string
  /** Label as a bottom tab */
  uri: string
  icon: string
  /** A page path, or the key of an operation such as "buttons:/dishes/edit" */
  router: string
  /** The tile tab that lists it: "营业", "人事", "财务", "营销" or "菜品" */
  group: string
  /** 2 a bottom tab, 1 an operation, any other value a tile */
  is_button: number
  /** The tile also stands in the workbench's own card */
  dashboard: number
  /** 1 opens the page, 2 switches to the tab page, 3 opens the personal performance page */
  is_direct: number
  /** Order of the bottom tabs */
  sort: number
}

export const access = {
  'super/access/index/': body({}).gives<AccessEntry[]>(),
  'admin/access/index/': body({}).gives<AccessEntry[]>(),
  /** What the signed-in user's position may see and do; and who they are by now, since stores and positions change. */
  'user/access/': body({}).gives<{ access_list: AccessEntry[]; user: Omit<UserInfo, 'token' | 'secret'> }>(),

  /** The `router` texts granted to a position. */
  'admin/access/view/': body({ department_id: id }).gives<{ access: string[] }>(),
  /** Replaces them all. */
  'admin/access/handle/': record({ department_id: id, access: list(text).describe('权限') }).gives<string>(),
}
