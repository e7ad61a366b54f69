import type { Progress } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, id, oneOf, open, paging, record, text } from './schema.ts'

/** A document of the house rules. */
export interface PolicyDocument {
  id: number
  title: string
  description: string
  category_id: number
  category_name: string
  /** The picture of its category */
  cover: string
  /** How far the asking person has read */
  progress: Progress
}

export interface RulesCategory {
  id: number
  name: string
  cover: string
}

/** A heading with what stands under it, or, without a `title`, a paragraph. */
export interface PolicyContentNode {
  id: number
  /** 0 at the top */
  parent_id: number
  title: string
  content: string
  children: PolicyContentNode[]
}

/** `progress`: 0 not opened, 1 begun, 2 finished */
const documents = body({
  ...paging,
  title: text.default(''),
  category_id: open(id),
  progress: open(oneOf(0, 1, 2)),
}).gives<PagedList<PolicyDocument>>()

// With `id` each `handle/` changes that record, without it adds one.
export const handbook = {
  'manager/rulescategory/index/': body(paging).gives<PagedList<RulesCategory>>(),
  'manager/rulescategory/handle/': record({
    id: open(id),
    name: text.describe('类别名称'),
    cover: text.default('').describe('背景图片'),
  }).gives<string>(),
  'manager/rulescategory/del/': body({ id }).gives<string>(),

  'rules/': documents,
  'manager/rules/index/': documents,
  /** The body of a document. Whoever opens it has begun to read. */
  'rules/view/': body({ id }).gives<PolicyContentNode[]>(),
  'rules/finish/': body({ id }).gives<string>(),
  'manager/rules/handle/': record({
    id: open(id),
    title: text.describe('制度名称'),
    category_id: open(id).describe('制度类型'),
    description: text.default('').describe('制度描述'),
  }).gives<string>(),
  'manager/rules/del/': body({ id }).gives<string>(),
  'manager/rules/content/': record({
    id: open(id),
    rule_id: id,
    parent_id: open(id),
    title: text.default('').describe('标题'),
    content: text.default('').describe('内容'),
  }).gives<string>(),
  'manager/rules/contentdel/': body({ id }).gives<string>(),
}
