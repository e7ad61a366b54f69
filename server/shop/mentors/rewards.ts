import dayjs from 'dayjs'
import { dividendKind, orderType, passed, rewardKind, ruleScope } from '#contract/codes.ts'
import { daysBetween, nextDay } from '../days.ts'
import type { Period } from '../figures/periods.ts'
import type { Listener } from '../listener.ts'
import { toYuan, yuanText } from '../money.ts'
import { refuseOnce } from '../overwriting.ts'
import { addReward, bringReward } from '../pay/rewards.ts'
import { refuse } from '../refusal.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'
import {
  earnsFrom,
  findRelation,
  learntDishes,
  paidDishes,
  relationsOf,
  relationType,
  type Relation,
} from './relations.ts'

/**
 * What the apprentice sold to members' cards, within a period of the apprenticeship, the latest first; without what has
 * already brought a mentor the subsidy of an earlier one.
 */
export const rechargesOf = (
  { sql }: ActingShop,
  relation: Relation,
  { from, to }: Period = { from: 0, to: Infinity },
) =>
  sql.all<{ name: string; create_time: number; sum: number }>`
    select nickname as name, settle_time as create_time, sold as sum
    from recharges_sold join members on members.id = member_id
    where employee_id = ${relation.mentee_id} and recharges_sold.store_id = ${relation.store_id} and sold > 0
      and settle_time >= ${Math.max(from, relation.counted_from)} and settle_time < ${Math.min(to, relation.end_time)}
      and not exists (
        select 1 from apprenticeships as earlier
        where mentee_id = employee_id and earlier.store_id = recharges_sold.store_id and earlier.id < ${relation.id}
          and earlier.type = ${relationType.sales} and bonus > 0
          and settle_time between counted_from and min(end_time, graduated))
    order by settle_time desc`

/** What an order or a recharge counts for an apprentice: a cook's dishes are those behind their own dividends. */
function performanceOn({ sql }: ActingShop, { type, mentee_id }: Relation, order_id: number) {
  if (type === relationType.sales)
    return (
      sql.get<{ sold: number }>`
        select sold from recharges_sold where order_id = ${order_id} and employee_id = ${mentee_id}`?.sold ?? 0
    )
  return sql.get<{ amount: number }>`
    select coalesce(sum(earnings.amount), 0) as amount
    from earnings join performance_rules on performance_rules.id = rule_id
    where order_id = ${order_id} and earner_id = ${mentee_id} and kind = ${dividendKind.dishes}
      and is_global = ${ruleScope.own} and step in ('earned', 'changed')`!.amount
}

interface Work {
  id: number
  type: number
  time: number
}

/** Brings the mentors' shares in an order or a recharge to what it counts for now. */
function share(shop: ActingShop, order_id: number) {
  const order = shop.sql.get<Work>`select id, type, counted_time as time from orders where id = ${order_id}`!
  for (const relation of relationsOf(shop).sort((one, other) => one.id - other.id)) shareIn(shop, relation, order)
}

function shareIn(shop: ActingShop, relation: Relation, { id: order_id, type, time }: Work) {
  const kind = type === orderType.recharge ? relationType.sales : relationType.skills
  if (relation.type !== kind || time < earnsFrom(relation) || time >= relation.end_time) return
  const amount = isShared(shop, relation, order_id) ? 0 : performanceOn(shop, relation, order_id)
  bringReward(shop, {
    kind: rewardKind.mentor,
    employee_id: relation.mentor_id,
    source_id: relation.id,
    order_id,
    time,
    sum: Math.round((amount * relation.ratio) / 100_00),
    amount,
  })
  if (kind === relationType.sales) graduateBySales(shop, relation)
}

/** One that was ended and arranged anew may cover the same days: what the first mentor has a share in stays theirs. */
const isShared = ({ sql }: ActingShop, { id, mentee_id }: Relation, order_id: number) =>
  sql.get`
    select 1 from earnings join apprenticeships as earlier on earlier.id = source_id
    where order_id = ${order_id} and kind = ${rewardKind.mentor} and earlier.id < ${id} and mentee_id = ${mentee_id}` !==
  undefined

/**
 * Until when a new mentor's share stays an earlier one's; nothing where it is theirs from the start, or
 * none was promised.
 */
export function earlierShare(shop: ActingShop, id: number) {
  const { mentee_id, mentor_id, type, ratio, ...relation } = findRelation(shop, id)
  const earlier = shop.sql.part`apprenticeships.id < ${id} and mentee_id = ${mentee_id} and mentor_id <> ${mentor_id}
    and apprenticeships.type = ${type} and min(ratio, ${ratio}) > 0 and start_time < end_time`
  const [last] = relationsOf(shop, earlier).sort((one, other) => other.end_time - one.end_time)
  const over = last && dayjs.unix(last.end_time).startOf('day')
  return over && over.unix() > earnsFrom(relation)
    ? `${over.format('YYYY年M月D日')}前的业绩分红仍归${last.mentor_name}`
    : ''
}

/** Hundredths of a percent: a larger share is rather a slip, and paid at once, whatever is arranged anew. */
const usualShare = 20_00

export function ensureShareMeant(shop: StaffedShop, id: number) {
  const { mentor_id, mentee_id, ratio } = findRelation(shop, id)
  if (ratio < usualShare) return
  const { shares } = paidToMentors(shop, { from: 0, to: Infinity }, id)
  const soFar = shares ? `，目前即${yuanText(shares)}` : ''
  const question = `徒弟业绩的${ratio / 100}%归师傅${soFar}，确定请再次保存`
  refuseOnce(shop, question, ['mentor', mentor_id, mentee_id, ratio])
}

/** Gives the mentor their share in what the apprentice has done since it began. */
export function shareSoFar(shop: ActingShop, id: number) {
  const relation = findRelation(shop, id)
  const { store_id, mentee_id, type } = relation
  const work = shop.sql.all<Work>`
    select id, type, counted_time as time from orders
    where store_id = ${store_id} and counted_time >= ${earnsFrom(relation)} and counted_time <= ${shop.now()}
      and (employee_id = ${mentee_id} or exists (
        select 1 from earnings where order_id = orders.id and earner_id = ${mentee_id}))
    order by counted_time`
  for (const order of work) shareIn(shop, relation, order)
  if (type === relationType.sales) graduateBySales(shop, relation)
}

/** Once the agreed sum is reached, the apprentice has graduated; what goes back later changes nothing about that. */
function graduateBySales(shop: ActingShop, relation: Relation) {
  if (relation.graduated || relation.terminated) return
  const reached = rechargesOf(shop, relation).reduce((all, { sum }) => all + sum, 0)
  if (reached >= relation.achievement) graduate(shop, relation)
}

function graduate(shop: ActingShop, { id, mentor_id, bonus }: Relation) {
  const { sql, now } = shop
  const { changes } = sql.run`
    update apprenticeships set graduated = ${now()}, bonus = ${bonus} where id = ${id} and graduated is null`
  if (changes && bonus) addReward(shop, { kind: rewardKind.mentor, employee_id: mentor_id, sum: bonus, source_id: id })
}

/**
 * The mentor says that all has been learnt, and gets the subsidy, once. What another apprenticeship has
 * paid for the same dishes comes off it.
 */
export function graduateBySkills(shop: StaffedShop, id: number) {
  const relation = findRelation(shop, id)
  if (relation.mentor_id !== shop.staff.id || relation.terminated) refuse('只有师傅本人可以确认出师')
  if (relation.graduated) refuse(`${relation.mentee_name}已出师`)
  if (relation.type !== relationType.skills) refuse('业绩达标后自动出师')
  const dishes = learntDishes(shop, id)
  if (dishes.some(({ status }) => status !== passed.yes)) refuse('还有菜品未通过考核')
  const learnt = dishes.map(({ dishes_id }) => dishes_id)
  const paid = relation.bonus ? paidDishes(shop, relation.mentee_id, learnt) : []
  const bonus = Math.floor((relation.bonus * (learnt.length - paid.length)) / learnt.length)
  graduate(shop, { ...relation, bonus })
  const said = `${relation.mentee_name}已出师`
  return paid.length ? `${said}，${paid.join('、')}已发过出师补贴，本次补贴${toYuan(bonus)}元` : said
}

/** What was paid to mentors: for graduations, and as shares. In fen. */
export function paidToMentors({ sql, staff }: ActingShop, { from, to }: Period, relation_id?: number) {
  return sql.get<{ subsidies: number; shares: number }>`
    select coalesce(sum(sum) filter (where order_id is null), 0) as subsidies,
      coalesce(sum(sum) filter (where order_id is not null), 0) as shares
    from apprenticeships join earnings on source_id = apprenticeships.id and kind = ${rewardKind.mentor}
    where apprenticeships.store_id = ${staff.store_id} and apprenticeships.id = coalesce(${relation_id ?? null}, apprenticeships.id)
      and time >= ${from} and time < ${to}`!
}

/** Days since it began, the first one included; the last one ends it. */
export const daysOf = ({ now }: ActingShop, { start_time, end_time }: Relation) =>
  Math.max(0, daysBetween(start_time, nextDay(dayjs.unix(Math.min(now(), end_time - 1)))))

/** Comes after dividends: a cook's share follows theirs. */
export const mentorShares: Listener = { settled: share, reversed: share, returned: share, recharged: share }
