import type { access, AccessEntry } from '../../contract/access.ts'
import { allow, type Handlers } from '../call.ts'

export const accessCalls: Handlers<typeof access> = {
  'super/access/index/': allow(
    'staff',
    (_body, { sql }) =>
      sql.all<AccessEntry>`
      select name, uri, icon, router, "group", is_button, dashboard, is_direct, sort from access_entries order by id`,
  ),
}
