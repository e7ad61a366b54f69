/*
 * Keeps the groups that members are sorted into, with names that don't repeat and no group deleted
 * while a member is in it.
 */
import type { Tag } from '#contract/members.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop } from '../shop.ts'

/** The groups of the chain. A member is in one at most. */
export const tagsOf = ({ sql }: Shop) => sql.all<Tag>`select id, name from tags order by id`

export const findTag = ({ sql }: Shop, id: number) =>
  sql.get<Tag>`select id, name from tags where id = ${id}` ?? refuseGone('会员分组')

export function putInGroup(shop: Shop, member_id: number, tag_id: number) {
  if (!member_id) refuse('请先选择会员')
  // Refuses an unknown group before the member is touched.
  findTag(shop, tag_id)
  const { changes } = shop.sql.run`update members set group_id = ${tag_id} where id = ${member_id}`
  if (!changes) refuseGone('会员', '不在本店')
}

export function saveTag(shop: Shop, { id, ...typed }: Tag) {
  const { sql } = shop
  const name = nameFrom(typed.name, '分组名称')
  // A group may keep its own name when saved again, so its own id is left out of the comparison.
  if (tagsOf(shop).some((other) => other.name === name && other.id !== id)) refuse('已有同名的分组')
  // findTag refuses a group that is gone, where the update alone would quietly change nothing.
  if (id) sql.run`update tags set name = ${name} where id = ${findTag(shop, id).id}`
  else sql.run`insert into tags (name) values (${name})`
}

export function deleteTag({ sql }: Shop, id: number) {
  if (sql.get`select 1 from members where group_id = ${id} limit 1`) refuse('该分组下有数据,无法删除')
  sql.run`delete from tags where id = ${id}`
}
