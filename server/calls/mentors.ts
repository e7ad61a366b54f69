import { passed, periodKind } from '#contract/codes.ts'
import type { DishLearningList, mentors, MentorshipPerformance } from '#contract/mentors.ts'
import { allow, type Handlers } from '../call.ts'
import { periodOf, type Period } from '../shop/figures/periods.ts'
import { clausesOf, saveClause } from '../shop/mentors/clauses.ts'
import {
  currentRelations,
  dishesOf,
  endRelation,
  findRelation,
  learntDishes,
  makeRelation,
  passDish,
  relationsOf,
  relationType,
  toReply,
  type Relation,
} from '../shop/mentors/relations.ts'
import { daysOf, graduateBySkills, paidToMentors, rechargesOf } from '../shop/mentors/rewards.ts'
import { toYuan } from '../shop/money.ts'
import { pageOf } from '../shop/paging.ts'
import { may } from '../shop/people/access.ts'
import { refuse } from '../shop/refusal.ts'
import type { StaffedShop } from '../shop/shop.ts'

const ever: Period = { from: 0, to: Number.MAX_SAFE_INTEGER }
const month = (shop: StaffedShop, step: 0 | -1) => periodOf(shop, { type: periodKind.month, step })

/** The latest relation of this kind that the asking person is in, as one or the other; one that was ended only without another. */
function mine(shop: StaffedShop, type: Relation['type'], as: 'mentor_id' | 'mentee_id', mentee_id = shop.staff.id) {
  const relations = relationsOf(shop).filter(
    (relation) => relation.type === type && relation[as] === shop.staff.id && relation.mentee_id === mentee_id,
  )
  return relations.find(({ terminated }) => !terminated) ?? relations[0] ?? refuse('没有找到该师徒关系')
}

function performance(shop: StaffedShop, relation: Relation, time: 0 | 1 | 2): MentorshipPerformance {
  const recharge = rechargesOf(shop, relation, [ever, month(shop, 0), month(shop, -1)][time])
  return {
    sum: toYuan(recharge.reduce((all, { sum }) => all + sum, 0)),
    days: daysOf(shop, relation),
    data: toReply(relation),
    recharge: recharge.map((entry) => ({ ...entry, sum: toYuan(entry.sum) })),
  }
}

function learning(shop: StaffedShop, relation: Relation): DishLearningList {
  const dishes = learntDishes(shop, relation.id)
  return {
    pass: dishes.filter(({ status }) => status === passed.yes).length,
    aim: dishes.length,
    days: daysOf(shop, relation),
    data: toReply(relation),
    dishes,
  }
}

export const mentorCalls: Handlers<typeof mentors> = {
  'manager/mentor/data/': allow('apprenticeships', ({ date }, shop) => {
    const period = [month(shop, 0), month(shop, -1), ever][date]!
    const running = relationsOf(shop).filter(
      ({ start_time, end_time }) => start_time < period.to && end_time > period.from,
    )
    const { subsidies, shares } = paidToMentors(shop, period)
    return [running.length, toYuan(subsidies), toYuan(shares)]
  }),
  'manager/mentor/list/': allow('apprenticeships', ({ department_type, ...paging }, shop) =>
    pageOf(currentRelations(shop, department_type).map(toReply), paging),
  ),
  'manager/mentor/relation/': allow('edit apprenticeships', (terms, shop) => {
    makeRelation(shop, terms)
    return '添加成功'
  }),
  'manager/mentor/terminate/': allow('end apprenticeships', ({ id }, shop) => {
    endRelation(shop, id)
    return '已解除师徒关系'
  }),
  'kitchen/dishes/list/': allow('edit apprenticeships', ({ id, ...paging }, shop) =>
    pageOf(dishesOf(shop, id), paging),
  ),
  'manager/mentor/clause/': allow('edit apprenticeships', (_body, shop) => clausesOf(shop)),
  'manager/mentor/clausehandle/': allow('edit apprenticeships', (clause, shop) => {
    saveClause(shop, clause)
    return '保存成功'
  }),

  'employee/mentor/mentor/': allow('staff', (_body, shop) => {
    const relation = relationsOf(shop).find(({ mentee_id, terminated }) => mentee_id === shop.staff.id && !terminated)
    return relation ? toReply(relation) : null
  }),
  'employee/mentor/menteelist/': allow('staff', (_body, shop) =>
    currentRelations(shop)
      .filter(({ mentor_id }) => mentor_id === shop.staff.id)
      .map(toReply),
  ),
  'employee/mentor/mentee/': allow('staff', ({ id }, shop) => {
    const relation = findRelation(shop, id)
    const isIn = [relation.mentor_id, relation.mentee_id].includes(shop.staff.id)
    return isIn || may(shop, 'apprenticeships') ? toReply(relation) : refuse('只能查看自己的师徒关系')
  }),
  'employee/mentor/performance/': allow('staff', ({ mentee_id, time }, shop) =>
    performance(shop, mine(shop, relationType.sales, 'mentor_id', mentee_id), time),
  ),
  'employee/mentor/dishes/': allow('staff', ({ mentee_id }, shop) =>
    learning(shop, mine(shop, relationType.skills, 'mentor_id', mentee_id)),
  ),
  'employee/mentor/myperformance/': allow('staff', ({ time }, shop) =>
    performance(shop, mine(shop, relationType.sales, 'mentee_id'), time),
  ),
  'employee/mentor/mydishes/': allow('staff', (_body, shop) =>
    learning(shop, mine(shop, relationType.skills, 'mentee_id')),
  ),
  'employee/mentor/pass/': allow('staff', ({ id }, shop) => {
    passDish(shop, id)
    return '已通过考核'
  }),
  'employee/mentor/graduate/': allow('staff', ({ id }, shop) => {
    graduateBySkills(shop, id)
    return '恭喜出师'
  }),
  'employee/mentor/share/': allow('staff', ({ mentee_id }, shop) => {
    const relations = relationsOf(shop).filter(
      (relation) => relation.mentor_id === shop.staff.id && relation.mentee_id === mentee_id,
    )
    const paid = (period: Period) =>
      toYuan(relations.reduce((all, { id }) => all + paidToMentors(shop, period, id).shares, 0))
    return { stat: { last: paid(month(shop, -1)), total: paid(ever) } }
  }),
}
