/*
 * Keeps a store's policy documents, the tree of headings and paragraphs in each, and how far each
 * person has read. Opening a document marks it begun and finishing it marks it finished; a change
 * to its contents sets other people's finished marks back to begun. The writes name rows by id
 * alone, so the lookup before them is what keeps one store out of another's documents.
 */
import type { PolicyContentNode, PolicyDocument } from '#contract/handbook.ts'
import { progress } from '#contract/codes.ts'
import { nameFrom } from '../names.ts'
import { pageOf, type Paging } from '../paging.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findCategory } from './categories.ts'

interface Filter extends Paging {
  title: string
  category_id?: number
  /** Its place among the three: not opened, begun, finished */
  progress?: 0 | 1 | 2
}

/**
 * The place in this list is the number the filter sends, so its order must not change.
 */
const stages = [progress.unread, progress.begun, progress.finished]

/** The handbook as the asking person finds it, with how far they have read. */
export function documentsOf({ sql, staff }: StaffedShop, { title, category_id, progress: stage, ...paging }: Filter) {
  // A filter that is not set arrives as null, and coalesce then compares the column with itself,
  // which holds for every row. A document without a reader row counts as progress 0. The title is
  // searched with instr, so % and _ stand for themselves.
  const documents = sql.all<PolicyDocument>`
    select policies.id, title, description, category_id, name as category_name, cover, coalesce(progress, 0) as progress
    from policies
    join policy_categories on policy_categories.id = category_id
    left join policy_readers on policy_id = policies.id and account_id = ${staff.id}
    where policies.store_id = ${staff.store_id} and category_id = coalesce(${category_id ?? null}, category_id)
      and instr(title, ${title.trim()})
      and coalesce(progress, 0) = coalesce(${stage === undefined ? null : stages[stage]!}, progress, 0)
    order by policies.id`
  return pageOf(documents, paging)
}

interface Document {
  id?: number
  title: string
  category_id?: number
  description: string
}

export function saveDocument(shop: StaffedShop, { id, title: typed, category_id, description }: Document) {
  const { sql, staff, now } = shop
  const title = nameFrom(typed, '制度名称', 40)
  // The return lets TypeScript treat category_id as a number from here on.
  if (!category_id) return refuse('请选择制度类型')
  // Refuses a category of another store as if it did not exist.
  findCategory(shop, category_id)
  if (description.length > 200) refuse('制度描述最多200个字')
  if (id) {
    findDocument(shop, id)
    // Reading progress stays as it is: a new title, category or description does not ask anybody
    // to read again.
    sql.run`
      update policies set title = ${title}, category_id = ${category_id}, description = ${description} where id = ${id}`
    return id
  }
  return sql.run`
    insert into policies (store_id, category_id, title, description, create_time)
    values (${staff.store_id}, ${category_id}, ${title}, ${description}, ${now()})`.lastInsertRowid
}

export function deleteDocument(shop: StaffedShop, id: number) {
  findDocument(shop, id)
  shop.sql.run`delete from policies where id = ${id}`
}

/**
 * A document of another store gets the same refusal as one that is gone.
 */
export const findDocument = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Required<Document>>`
    select id, title, category_id, description from policies where id = ${id} and store_id = ${staff.store_id}` ??
  refuseGone('制度')

/** Opens a document: the asking person has begun to read, unless they finished it before. */
export function openDocument(shop: StaffedShop, id: number) {
  findDocument(shop, id)
  // A row that is there already wins, so a finished document stays finished when it is opened
  // again.
  shop.sql.run`insert or ignore into policy_readers values (${id}, ${shop.staff.id}, ${progress.begun})`
  return contentsOf(shop, id)
}

export function finishDocument(shop: StaffedShop, id: number) {
  findDocument(shop, id)
  // Replacing also works for someone who has no row yet, so opening first is not required.
  shop.sql.run`insert or replace into policy_readers values (${id}, ${shop.staff.id}, ${progress.finished})`
}

/**
 * Builds the tree from one flat query: rows are grouped by parent, then gathered from the top
 * down. With 1 and 3 at the top and 2 under 1, it gives 1 holding 2, then 3. Siblings keep the
 * order of their ids.
 */
function contentsOf({ sql }: StaffedShop, policy_id: number) {
  // A top-level row has no parent in the table; it becomes 0 here, which is where the gathering
  // starts.
  const nodes = sql.all<Omit<PolicyContentNode, 'children'>>`
    select id, coalesce(parent_id, 0) as parent_id, title, content from policy_contents
    where policy_id = ${policy_id} order by id`
  const below = Map.groupBy(nodes, ({ parent_id }) => parent_id)
  const under = (parent: number): PolicyContentNode[] =>
    (below.get(parent) ?? []).map((node) => ({ ...node, children: under(node.id) }))
  return under(0)
}

interface Content {
  id?: number
  rule_id: number
  parent_id?: number
  title: string
  content: string
}

/** Adds a heading or a paragraph after those that stand under the same heading, or changes its words. */
export function saveContent(shop: StaffedShop, { id, rule_id, parent_id, title, content }: Content) {
  const { sql } = shop
  findDocument(shop, rule_id)
  // Either one is enough: a title makes a heading, content alone a paragraph.
  if (!title.trim() && !content.trim()) refuse('请输入内容')
  if (title.length > 40) refuse('标题最多40个字')
  if (content.length > 200) refuse('内容最多200个字')
  if (id) {
    // When changing, parent_id is ignored, so a row stays under its heading.
    const held = findContent(shop, id)
    // Otherwise the readers of the wrong document would be sent back.
    if (held.rule_id !== rule_id) refuseGone('内容')
    // Saving the same words again leaves everybody's finished mark alone.
    if (held.title === title.trim() && held.content === content) return id
    readAgain(shop, rule_id)
    sql.run`update policy_contents set title = ${title.trim()}, content = ${content} where id = ${id}`
    return id
  }
  // Both 0 and a missing parent are stored as null, the top level.
  const heading = parent_id || null
  // The parent must be in the same document and have a title, so nothing can be put under a plain
  // paragraph.
  if (
    heading &&
    !sql.get`select 1 from policy_contents where id = ${heading} and policy_id = ${rule_id} and title <> ''`
  )
    refuseGone('上级标题')
  readAgain(shop, rule_id)
  return sql.run`
    insert into policy_contents (policy_id, parent_id, title, content)
    values (${rule_id}, ${heading}, ${title.trim()}, ${content})`.lastInsertRowid
}

/**
 * The store is checked through the document that the content belongs to.
 */
export const findContent = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Required<Content>>`
    select policy_contents.id, policy_id as rule_id, coalesce(parent_id, 0) as parent_id, policy_contents.title, content
    from policy_contents join policies on policies.id = policy_id
    where policy_contents.id = ${id} and store_id = ${staff.store_id}` ?? refuseGone('内容')

/** A heading takes all that stands under it along. */
export function deleteContent(shop: StaffedShop, id: number) {
  // The lookup has to come before the delete, as it tells whose readers to send back.
  readAgain(shop, findContent(shop, id).rule_id)
  shop.sql.run`delete from policy_contents where id = ${id}`
}

/** Who had finished a document has not read what it says now, but for whoever wrote that. */
const readAgain = ({ sql, staff }: StaffedShop, policy_id: number) =>
  sql.run`
    update policy_readers set progress = ${progress.begun}
    where policy_id = ${policy_id} and progress = ${progress.finished} and account_id <> ${staff.id}`
