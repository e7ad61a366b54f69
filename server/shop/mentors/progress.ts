import { passed, periodKind } from '#contract/codes.ts'
import type { DishLearningList, MentorRelation, MentorshipPerformance } from '#contract/mentors.ts'
import { periodOf, type Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import { ensureMay } from '../people/access.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findRelation, learntDishes, relationsOf, relationType, toReply, type Relation } from './relations.ts'
import { daysOf, paidToMentors, rechargesOf } from './rewards.ts'

const ever: Period = { from: 0, to: Number.MAX_SAFE_INTEGER }
const month = (shop: StaffedShop, step: 0 | -1) => periodOf(shop, { type: periodKind.month, step })

/** How many relations there were, and what their mentors were paid: this month, last month, or ever. */
export function mentorFigures(shop: StaffedShop, date: 0 | 1 | 2): [number, number, number] {
  const period = [month(shop, 0), month(shop, -1), ever][date]!
  const running = relationsOf(shop).filter(
    ({ start_time, end_time }) => start_time < Math.min(period.to, end_time) && end_time > period.from,
  )
  const { subsidies, shares } = paidToMentors(shop, period)
  return [running.length, toYuan(subsidies), toYuan(shares)]
}

/** Its two people read it, and whoever looks after all of them. */
export function relationView(shop: StaffedShop, id: number): MentorRelation {
  const relation = findRelation(shop, id)
  if (![relation.mentor_id, relation.mentee_id].includes(shop.staff.id))
    ensureMay(shop, 'apprenticeships', '只能查看自己的师徒关系')
  return toReply(relation)
}

export function myMentor(shop: StaffedShop) {
  const relation = current(
    shop,
    relationsOf(shop).filter(({ mentee_id }) => mentee_id === shop.staff.id),
  )
  return relation ? toReply(relation) : null
}

/** Of several relations the one that runs, else the latest that wasn't ended: the next may be arranged already. */
function current({ now }: StaffedShop, relations: Relation[]) {
  const open = relations.filter(({ terminated }) => !terminated)
  return open.find(({ start_time, end_time }) => start_time <= now() && now() < end_time) ?? open[0]
}

/** Whom I teach, and in which relation: the same two may have had several. */
interface Taught {
  mentee_id: number
  relation?: number
}

/** The relation that was named; else the current one of its kind that I am in, one that was ended only without another. */
function mine(shop: StaffedShop, type: Relation['type'], taught?: Taught) {
  const relations = relationsOf(shop).filter(
    (relation) =>
      relation.type === type && (taught ? isTaught(shop, relation, taught) : relation.mentee_id === shop.staff.id),
  )
  return current(shop, relations) ?? relations[0] ?? refuse(taught ? '您没有带这位徒弟' : '您还没有师傅')
}

const isTaught = ({ staff }: StaffedShop, { id, mentor_id, mentee_id }: Relation, taught: Taught) =>
  mentor_id === staff.id && mentee_id === taught.mentee_id && id === (taught.relation ?? id)

/** What an apprentice of the front hall has sold: my own, or those of one I teach. */
export function recharging(shop: StaffedShop, time: 0 | 1 | 2, taught?: Taught): MentorshipPerformance {
  const relation = mine(shop, relationType.sales, taught)
  const recharge = rechargesOf(shop, relation, [ever, month(shop, 0), month(shop, -1)][time])
  return {
    sum: toYuan(recharge.reduce((all, { sum }) => all + sum, 0)),
    days: daysOf(shop, relation),
    data: toReply(relation),
    recharge: recharge.map((entry) => ({ ...entry, sum: toYuan(entry.sum) })),
  }
}

/** What an apprentice of the kitchen has learnt: I myself, or one I teach. */
export function learning(shop: StaffedShop, taught?: Taught): DishLearningList {
  const relation = mine(shop, relationType.skills, taught)
  const dishes = learntDishes(shop, relation.id)
  return {
    pass: dishes.filter(({ status }) => status === passed.yes).length,
    aim: dishes.length,
    days: daysOf(shop, relation),
    data: toReply(relation),
    dishes,
  }
}

/** What somebody I teach has brought me, last month and ever. */
export function sharesFrom(shop: StaffedShop, taught: Taught) {
  const relations = relationsOf(shop).filter((relation) => isTaught(shop, relation, taught))
  const paid = (period: Period) =>
    toYuan(relations.reduce((all, { id }) => all + paidToMentors(shop, period, id).shares, 0))
  return { last: paid(month(shop, -1)), total: paid(ever) }
}
