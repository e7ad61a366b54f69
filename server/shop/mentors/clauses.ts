/*
 * Keeps one store's clause templates: lists, finds, saves and deletes them. Each query is bound to
 * the store of the acting staff, so an id from another store is answered like one that doesn't
 * exist.
 */
import type { ClauseTemplate } from '#contract/mentors.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

/** Texts from which the promises of apprentices and mentors are put together. */
export function clausesOf({ sql, staff }: StaffedShop): [ClauseTemplate[], ClauseTemplate[]] {
  const of = (type: 0 | 1) => sql.all<ClauseTemplate>`
    select id, content from clause_templates where store_id = ${staff.store_id} and type = ${type} order by id`
  // The place in the pair is the type: 0 first, 1 second.
  return [of(0), of(1)]
}

export const findClause = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<{ type: 0 | 1; name: string; content: string }>`
    select type, '' as name, content from clause_templates where id = ${id} and store_id = ${staff.store_id}` ??
  refuseGone('模板')

export function saveClause({ sql, staff }: StaffedShop, clause: { id?: number; type: 0 | 1; content: string }) {
  const { id, type } = clause
  const content = clause.content.trim()
  if (!content) refuse('请输入模板内容')
  // Counted after trimming, in UTF-16 units: 200 pass, 201 don't, and an emoji takes two or more.
  if (content.length > 200) refuse('模板内容最多200个字')
  // Without an id, or with 0, a new row is added; otherwise only the content changes and the given
  // type is ignored.
  if (!id) {
    sql.run`insert into clause_templates (store_id, type, content) values (${staff.store_id}, ${type}, ${content})`
    return
  }
  const { changes } = sql.run`
    update clause_templates set content = ${content} where id = ${id} and store_id = ${staff.store_id}`
  // SQLite counts matched rows, so saving the same text again still passes.
  if (!changes) refuseGone('模板')
}

/** Relations keep the words that were taken from it. */
export function deleteClause({ sql, staff }: StaffedShop, id: number) {
  const { changes } = sql.run`delete from clause_templates where id = ${id} and store_id = ${staff.store_id}`
  if (!changes) refuseGone('模板')
}
