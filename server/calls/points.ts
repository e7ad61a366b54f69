/*
 * Serves everything staff see and do about points: categories, rules, the ledger, and the monthly
 * assessment with its criteria. Handlers stay thin, passing requests to the points modules and
 * shaping the answers, by paging lists, converting amounts and wording replies. Reading is open to
 * staff, with narrower checks made further in, and changes need the right to edit points.
 * Explanation and criteria both live in the shop's settings, from which the edit forms are filled
 * too.
 */
import type { points } from '#contract/points.ts'
import { pointsType } from '#contract/codes.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { cleanHtml } from '../shop/html.ts'
import { pageOf } from '../shop/paging.ts'
import { assess, assessmentOf, explain, setCriteria, settingsOf } from '../shop/points/assessments.ts'
import { changePoints, ensureMayRead, pointsOf, staffPoints, toPoints } from '../shop/points/ledger.ts'
import { personPoints } from '../shop/points/person.ts'
import {
  categoriesOf,
  deleteCategory,
  deleteRule,
  findCategory,
  ruleForm,
  pointsRules,
  saveCategory,
  saveRule,
} from '../shop/points/points-rules.ts'
import { saved, sentence } from '../shop/said.ts'

interface Asked {
  page?: number
  pagesize: number
}

/** Without a page, all of it. */
const pagingOf = ({ page, pagesize }: Asked) => ({ page: page ?? 1, pagesize, nopage: !page })
/**
 * Cuts a list that is already complete, so the rows are all built before a page is taken. A page
 * of 0 counts as no page.
 */
const pagesOf = <Row>(rows: Row[], asked: Asked) => pageOf(rows, pagingOf(asked))

export const pointCalls: Handlers<typeof points> = {
  'manager/pointscategory/index/': allow('staff', (asked, shop) => pagesOf(categoriesOf(shop), asked)),
  'manager/pointscategory/handle/': saves(
    findCategory,
    allow('edit points', (category, shop) => {
      saveCategory(shop, category)
      return saved(category)
    }),
  ),
  'manager/pointscategory/del/': allow('edit points', ({ id }, shop) => {
    deleteCategory(shop, id)
    return '删除成功'
  }),

  'manager/pointsrules/index/': allow('staff', ({ all, handle, category_id, ...asked }, shop) => {
    // Only the sign of `handle` matters: -1 asks for deductions and 1 for additions. When it is 0
    // or absent, that value itself is passed on as the type.
    const type = handle && (handle < 0 ? pointsType.deduct : pointsType.add)
    const rules = pointsRules(shop, { category_id, type }).map((rule) => ({
      ...rule,
      points: toPoints(rule.points),
      points_float: toPoints(rule.points_float),
    }))
    // The two shapes differ: `all` gives the plain array, otherwise the rows come wrapped in a
    // page.
    return all ? rules : pagesOf(rules, asked)
  }),
  'manager/pointsrules/handle/': saves(
    ruleForm,
    allow('edit points', (rule, shop) => {
      saveRule(shop, rule)
      return '保存成功'
    }),
  ),
  'manager/pointsrules/del/': allow('edit points', ({ id }, shop) => {
    deleteRule(shop, id)
    return '删除成功'
  }),
  'points/explain/': allow('staff', (_body, shop) => ({ content: settingsOf(shop).explanation })),
  'manager/pointsrules/explain/': {
    ...allow('edit points', ({ content }, shop) => {
      // The text passes through `cleanHtml` before it is kept, because the reading calls return
      // the stored content unchanged.
      explain(shop, cleanHtml(content))
      return '设置成功'
    }),
    held: (_named, shop) => ({ content: settingsOf(shop).explanation }),
  },

  'points/index/': allow('staff', ({ department_type, start, end, ...asked }, shop) =>
    pagesOf(staffPoints(shop, { start, end }, department_type), asked),
  ),
  'points/person/': allow('staff', (asked, shop) => personPoints(shop, { ...asked, ...pagingOf(asked) })),
  'my/points/': allow('staff', (_body, shop) => pointsOf(shop, shop.staff.id, {})),
  'manager/points/handle/': allow('edit points', (change, shop) => {
    // Must come before the reply is worded: a change that is refused throws here. What it returns
    // is added to the success sentence.
    const unshared = changePoints(shop, change)
    return sentence(change.points < 0 ? '扣分成功' : '加分成功', unshared)
  }),

  'manager/pointsrules/managerview/': allow('staff', (_body, shop) => ({ content: settingsOf(shop).criteria })),
  'manager/pointsrules/manager/': {
    ...allow('edit points', ({ content }, shop) => {
      setCriteria(shop, content)
      return '保存成功'
    }),
    // The criteria belong to the shop as a whole, so the department is a constant 1, and the
    // handler above reads only `content` from the request.
    held: (_named, shop) => ({ department_id: 1, content: settingsOf(shop).criteria }),
  },
  'manager/points/manager/': allow('edit points', (assessment, shop) => {
    const { month, points } = assess(shop, assessment)
    // The month is written as YYYYMM. For '202406', `slice(4)` gives '06' and `Number` drops the
    // zero, so the reply says 6月.
    return `评分成功，${Number(month.slice(4))}月得分${points}`
  }),
  'manager/points/getmanager/': allow('staff', ({ employee_id, month }, shop) => {
    // Has to precede the lookup, since it throws when the caller may not see this person's points.
    ensureMayRead(shop, employee_id)
    // A month that was never assessed yields an empty list and an empty remark instead of an
    // error.
    const { content = [], remark = '' } = assessmentOf(shop, employee_id, month) ?? {}
    return { content, remark }
  }),
}
