/*
 * Answers the calls about mentors and their mentees: the relations between them, the clauses, the
 * dishes that mentees learn and the shares earned. Paths under manager/ need a right of their own,
 * while those under employee/ are open with 'staff' and take the person from the shop. The work is
 * done in shop/mentors; what is decided here is the right, the paging and the sentence in the
 * reply. Where a sentence is fixed, it is reached only if the step before it didn't throw.
 */
import type { mentors } from '#contract/mentors.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { clausesOf, deleteClause, findClause, saveClause } from '../shop/mentors/clauses.ts'
import { learning, mentorFigures, myMentor, recharging, relationView, sharesFrom } from '../shop/mentors/progress.ts'
import { currentRelations, dishesOf, endRelation, makeRelation, passDish, toReply } from '../shop/mentors/relations.ts'
import { earlierShare, ensureShareMeant, graduateBySkills, shareSoFar } from '../shop/mentors/rewards.ts'
import { pageOf } from '../shop/paging.ts'
import { sentence } from '../shop/said.ts'

/**
 * performance/ and myperformance/ share recharging, and dishes/ and mydishes/ share learning: the
 * calls of each pair differ in whether the rest of the body goes along as last argument.
 */
export const mentorCalls: Handlers<typeof mentors> = {
  'manager/mentor/data/': allow('apprenticeships', ({ date }, shop) => mentorFigures(shop, date)),
  'manager/mentor/list/': allow('apprenticeships', ({ department_type, ...paging }, shop) =>
    pageOf(currentRelations(shop, department_type).map(toReply), paging),
  ),
  'manager/mentor/relation/': allow('edit apprenticeships', (terms, shop) => {
    // The id exists only once the relation is made, and the other steps need it. earlierShare
    // comes last, so the reply tells what stands after both steps before it.
    const id = makeRelation(shop, terms)
    shareSoFar(shop, id)
    ensureShareMeant(shop, id)
    return sentence('添加成功', earlierShare(shop, id))
  }),
  'manager/mentor/terminate/': allow('end apprenticeships', ({ id }, shop) => {
    endRelation(shop, id)
    return '已解除师徒关系'
  }),
  'kitchen/dishes/list/': allow('edit apprenticeships', ({ id, ...paging }, shop) =>
    pageOf(dishesOf(shop, id), paging),
  ),
  'manager/mentor/clause/': allow('edit apprenticeships', (_body, shop) => clausesOf(shop)),
  'manager/mentor/clausehandle/': saves(
    findClause,
    allow('edit apprenticeships', (clause, shop) => {
      saveClause(shop, clause)
      return '保存成功'
    }),
  ),
  'manager/mentor/clausedel/': allow('edit apprenticeships', ({ id }, shop) => {
    deleteClause(shop, id)
    return '删除成功'
  }),

  'employee/mentor/mentor/': allow('staff', (_body, shop) => myMentor(shop)),
  'employee/mentor/menteelist/': allow('staff', (_body, shop) =>
    currentRelations(shop)
      .filter(({ mentor_id }) => mentor_id === shop.staff.id)
      .map(toReply),
  ),
  'employee/mentor/mentee/': allow('staff', ({ id }, shop) => relationView(shop, id)),
  'employee/mentor/performance/': allow('staff', ({ time, ...taught }, shop) => recharging(shop, time, taught)),
  'employee/mentor/dishes/': allow('staff', (taught, shop) => learning(shop, taught)),
  'employee/mentor/myperformance/': allow('staff', ({ time }, shop) => recharging(shop, time)),
  'employee/mentor/mydishes/': allow('staff', (_body, shop) => learning(shop)),
  'employee/mentor/pass/': allow('staff', ({ id }, shop) => {
    passDish(shop, id)
    return '已通过考核'
  }),
  'employee/mentor/graduate/': allow('staff', ({ id }, shop) => graduateBySkills(shop, id)),
  'employee/mentor/share/': allow('staff', (taught, shop) => ({ stat: sharesFrom(shop, taught) })),
}
