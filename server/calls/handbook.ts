/*
 * Answers the calls about handbook categories and documents by passing the request and the shop on
 * to the functions under shop/handbook. Reading asks for the right 'staff', and changing a
 * category, document or content asks for 'edit policies'. Calls that store a form also give saves
 * a finder beside the handler, while deletions go by id alone.
 */
import type { CheckedOf } from '#contract/index.ts'
import type { handbook } from '#contract/handbook.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { categoriesOf, deleteCategory, findCategory, saveCategory } from '../shop/handbook/categories.ts'
import {
  deleteContent,
  deleteDocument,
  documentsOf,
  findContent,
  findDocument,
  finishDocument,
  openDocument,
  saveContent,
  saveDocument,
} from '../shop/handbook/documents.ts'
import { pageOf } from '../shop/paging.ts'
import { saved } from '../shop/said.ts'

/**
 * Answers two paths below, so both give the same list for the same request. The right is 'staff'
 * under the manager path as well.
 */
const documents = allow('staff', (asked: CheckedOf<(typeof handbook)['rules/']>, shop) => documentsOf(shop, asked))

export const handbookCalls: Handlers<typeof handbook> = {
  'manager/rulescategory/index/': allow('staff', (paging, shop) => pageOf(categoriesOf(shop), paging)),
  'manager/rulescategory/handle/': saves(
    findCategory,
    allow('edit policies', (category, shop) => {
      saveCategory(shop, category)
      return saved(category)
    }),
  ),
  'manager/rulescategory/del/': allow('edit policies', ({ id }, shop) => {
    deleteCategory(shop, id)
    return '删除成功'
  }),

  'rules/': documents,
  'manager/rules/index/': documents,
  'rules/view/': allow('staff', ({ id }, shop) => openDocument(shop, id)),
  'rules/finish/': allow('staff', ({ id }, shop) => {
    // Marking a document as read is a call of its own; the entry for viewing only opens it.
    finishDocument(shop, id)
    return '阅读完成'
  }),
  'manager/rules/handle/': saves(
    findDocument,
    allow('edit policies', (document, shop) => {
      saveDocument(shop, document)
      return '保存成功'
    }),
  ),
  'manager/rules/del/': allow('edit policies', ({ id }, shop) => {
    deleteDocument(shop, id)
    return '删除成功'
  }),
  'manager/rules/content/': saves(
    findContent,
    allow('edit policies', (content, shop) => {
      saveContent(shop, content)
      return '保存成功'
    }),
  ),
  'manager/rules/contentdel/': allow('edit policies', ({ id }, shop) => {
    deleteContent(shop, id)
    return '删除成功'
  }),
}
