import dayjs from 'dayjs'
import {
  earningLabels,
  ruleMeasure,
  ruleScope,
  ruleState,
  tierPay,
  type RuleMeasure,
  type RuleScope,
} from '#contract/codes.ts'
import { paidByPiece, contentOf, type Tier } from '#contract/rules/pay-tiers.ts'
import { refuseOnce } from '../overwriting.ts'
import { findPosition } from '../people/positions.ts'
import { decidesOn, findStaff } from '../people/staff.ts'
import { stationsOf } from '../places/stations.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { earningKindOf } from './dividends.ts'
import { findRule } from './rule-view.ts'
import { claimsAt, rulesInForce, type Rule } from './performance-rules.ts'

interface NewRule {
  /** The rule that gets another text */
  id?: number
  /** Whom it is for: people, a position or a station */
  employee_id?: number[]
  department_id?: number
  stall_id?: number
  is_global: RuleScope
  type: RuleMeasure
  /** By what has to be reached; all in hundredths */
  rules: Record<number, { bonus: number; ratio?: Tier['ratio'] }>
  stall_rules?: Record<number, number>
}

const { amount, dishes, recharge, guests } = ruleMeasure
/** What can be counted of whose business. */
const measures: Record<RuleScope, RuleMeasure[]> = {
  [ruleScope.own]: [amount, guests],
  [ruleScope.kitchen]: [amount, dishes],
  [ruleScope.store]: [amount, recharge, guests],
}
const stationMeasures = measures[ruleScope.kitchen]

/** Writes a rule that waits to be started. For several people it becomes one each, since each earns alone. */
export function saveRule(shop: StaffedShop, rule: NewRule) {
  const { sql, staff, now } = shop
  const { id, is_global, type } = rule
  const targets = targetsOf(shop, rule)
  if (id) ensureUnused(shop, id, targets.length)
  for (const target of targets) ensureNotMine(shop, { ...target, shares: rule.stall_rules })
  if (!(rule.stall_id ? stationMeasures : measures[is_global]).includes(type)) refuse('该对象不能按这种业绩提成')
  const tiers = JSON.stringify(tiersOf(rule))
  const shares = JSON.stringify(rule.stall_id ? sharesOf(shop, rule.stall_id, rule.stall_rules) : {})
  for (const { employee_id = null, department_id = null, stall_id = null } of targets) {
    const twin = sql.get`
      select id from performance_rules as rules
      where store_id = ${staff.store_id} and id is not ${id ?? null} and is_global = ${is_global} and type = ${type}
        and employee_id is ${employee_id} and department_id is ${department_id} and stall_id is ${stall_id}
        and tiers = ${tiers} and shares = ${shares}
        and not exists (select id from performance_terms where rule_id = rules.id and start_time <= ${now()})`
    if (twin) refuse('已有相同的待启用规则')
    sql.run`
      insert into performance_rules
        (id, store_id, employee_id, department_id, stall_id, is_global, type, tiers, shares)
      values (${id ?? null}, ${staff.store_id}, ${employee_id}, ${department_id}, ${stall_id}, ${is_global}, ${type},
        ${tiers}, ${shares})
      on conflict (id) do update set
        employee_id = excluded.employee_id, department_id = excluded.department_id, stall_id = excluded.stall_id,
        is_global = excluded.is_global, type = excluded.type, tiers = excluded.tiers, shares = excluded.shares`
  }
  takeTurns(shop)
}

type Target = Partial<Record<'employee_id' | 'department_id' | 'stall_id', number>>

function targetsOf(
  shop: StaffedShop,
  { employee_id = [], department_id, stall_id, is_global }: Omit<NewRule, 'type' | 'rules'>,
): Target[] {
  if (stall_id) {
    const isHere = stationsOf(shop).some(({ id }) => id === stall_id)
    return isHere && is_global === ruleScope.own ? [{ stall_id }] : refuseChoice('档口')
  }
  if (employee_id.length)
    return [...new Set(employee_id)].map((id) => ({
      employee_id: findStaff(shop, id, shop.staff.store_id)?.id ?? refuseChoice('员工', '已离职'),
    }))
  return department_id ? [{ department_id: findPosition(shop, department_id).id }] : refuse('请先选择绩效对象')
}

/** Nobody sets what they earn by themselves or with their position, nor what their equals do. */
function ensureNotMine(shop: StaffedShop, { employee_id = null, department_id = null, shares = {} }: Partial<Rule>) {
  const people = JSON.stringify([employee_id, ...Object.keys(shares).map(Number)])
  const jobs = shop.sql.all<{ department_id: number; level: number }>`
    select id as department_id, level from departments
    where id = ${department_id} or id in (
      select department_id from staff
      where store_id = ${shop.staff.store_id} and account_id in (select value from json_each(${people})))`
  if (!jobs.every((job) => decidesOn(shop, job))) refuse('只能设置下级的规则，请联系上级')
}

function findRuleOfOthers(shop: StaffedShop, id: number) {
  const rule = findRule(shop, id)
  ensureNotMine(shop, rule)
  return rule
}

/** Whom it is for still works here, all who share in it too, and their station or position wasn't deleted. */
function ensureTarget(shop: StaffedShop, { employee_id, department_id, stall_id, is_global, shares }: Rule) {
  targetsOf(shop, {
    employee_id: employee_id ? [employee_id] : [],
    is_global,
    department_id: department_id ?? undefined,
    stall_id: stall_id ?? undefined,
  })
  if (stall_id) sharesOf(shop, stall_id, shares)
}

/** People have been paid by what was in force: that stays as it was. */
function ensureUnused(shop: StaffedShop, id: number, targets: number) {
  const { period, days } = findRuleOfOthers(shop, id)
  if (period === ruleState.running || days > 0) refuse('规则已生效过，请复制后另存')
  if (targets > 1) refuse('修改规则时只能选择一名员工')
}

function tiersOf({ type, rules }: NewRule): Tier[] {
  const tiers = Object.entries(rules).map(([aim, { bonus, ratio }]) => {
    if (ratio === undefined) return refuse('请选择“奖金”或“提成比例”')
    if (ratio === tierPay.percentage && paidByPiece[type]) refuse('客流量和出菜数量只能设置奖金')
    if (ratio === tierPay.percentage && bonus > 100_00) refuse('提成比例不能超过100%')
    return { aim: Number(aim), bonus, ratio }
  })
  return tiers.length ? tiers : refuse('请设置业绩目标')
}

function sharesOf({ sql }: StaffedShop, stall_id: number, shares: Record<number, number> = {}) {
  const given = Object.entries(shares).filter(([, share]) => share > 0)
  const members = new Set(
    sql.all<{ id: number }>`select account_id as id from staff where stall_id = ${stall_id}`.map(({ id }) => id),
  )
  if (!members.size) refuse('该档口还没有员工，请在员工档案的“岗位权限”中选择档口')
  if (given.some(([id]) => !members.has(Number(id)))) refuse('有人已不在该档口，请重设分红比例')
  if (given.reduce((sum, [, share]) => sum + share, 0) !== 100_00) refuse('比例总和必须为100')
  return Object.fromEntries(given)
}

/**
 * Puts a rule in force, now or later, if it still says what was read. Whatever was in its place until
 * then ends, and is named.
 */
export function startRule(shop: StaffedShop, id: number, time: number, content?: string) {
  const { sql, now } = shop
  const rule = findRuleOfOthers(shop, id)
  if (content !== undefined && content !== contentOf(rule)) refuse('该规则刚被修改，请核对后启用')
  if (rule.period === ruleState.running) refuse('该规则已在启用中')
  ensureTarget(shop, rule)
  sql.run`delete from performance_terms where rule_id = ${id} and start_time > ${now()}`
  sql.run`insert into performance_terms (rule_id, start_time) values (${id}, ${time})`
  takeTurns(shop)
  const ended = sql.get<{ id: number }>`
    select rules.id from performance_rules as rules join performance_terms on rule_id = rules.id
    where store_id = ${shop.staff.store_id} and rules.id <> ${id} and end_time = ${time} and start_time < ${time}
      and place = (select place from performance_rules where id = ${id})`
  const before = ended && findRule(shop, ended.id)
  ensureMeant(shop, rule, before ?? positionsRule(shop, rule, time))
  return before && `${targetOf(before)}${dayjs.unix(before.start_time).format('YYYY年M月D日')}起的${kindOf(before)}规则`
}

type Found = ReturnType<typeof findRule>
const targetOf = (rule: Found) => `“${rule.department_name ?? rule.stall_name ?? rule.employee_name}”`
const kindOf = (rule: Rule) => earningLabels[earningKindOf(rule)]

/** What somebody earned by until they have a rule of their own for the same */
function positionsRule(shop: StaffedShop, { employee_id, business }: Rule, time: number) {
  const job = employee_id && findStaff(shop, employee_id, shop.staff.store_id)
  if (!job) return
  return rulesInForce(shop, time).find((rule) => rule.department_id === job.department_id && rule.business === business)
}

/** What people earn by a rule is theirs: 80 % where 1.2 was meant, or 12 for 1.2, is asked about. */
function ensureMeant(shop: StaffedShop, { id, ...rule }: Rule, before: Pick<Rule, 'tiers'> = { tiers: [] }) {
  const highest = ({ tiers }: Pick<Rule, 'tiers'>) =>
    Math.max(0, ...tiers.flatMap(({ bonus, ratio }) => (ratio === tierPay.percentage ? bonus : [])))
  const [was, is] = [highest(before), highest(rule)]
  if (was && is > was * 5)
    refuseOnce(shop, `提成从${was / 100}%升为${is / 100}%，确定请再次启用`, ['commission', id, was, is])
}

/** Whoever stops a rule may think that the one before it holds again: tells whom they leave without any for the same. */
function leftWithout(shop: StaffedShop, rule: Found, time: number) {
  const { employee_id, department_id, stall_id } = rule
  const others = employee_id
    ? claimsAt(shop, time).flatMap((claim) => (claim.employee_id === employee_id ? claim.rule : []))
    : rulesInForce(shop, time).filter((other) => other.department_id === department_id && other.stall_id === stall_id)
  if (others.some((other) => kindOf(other) === kindOf(rule))) return ''
  return time > shop.now()
    ? `届时${targetOf(rule)}没有${kindOf(rule)}规则`
    : `${targetOf(rule)}现在没有${kindOf(rule)}规则`
}

/** One that never started has a term without length: it is stopped all the same. Tells what should be known of it. */
export function stopRule(shop: StaffedShop, id: number, time: number) {
  const { sql, now } = shop
  const rule = findRuleOfOthers(shop, id)
  if (rule.period === ruleState.stopped) refuse('该规则已停用')
  const { changes } = sql.run`
    update performance_terms set stop_time = ${time}
    where id = (select max(id) from performance_terms where rule_id = ${id}) and start_time < ${time}`
  if (!changes) {
    sql.run`delete from performance_terms where rule_id = ${id} and start_time >= ${now()}`
    sql.run`insert into performance_terms (rule_id, start_time, stop_time) values (${id}, ${time}, ${time})`
  }
  takeTurns(shop)
  return rule.period === ruleState.running ? leftWithout(shop, rule, time) : ''
}

/** A rule is in force until it is stopped, or until the next one begins in its place: two of a kind would pay double. */
function takeTurns({ sql, staff }: StaffedShop) {
  sql.run`
    with terms as (
      select performance_terms.*, place from performance_terms
      join performance_rules on performance_rules.id = rule_id where store_id = ${staff.store_id}
    )
    update performance_terms
    set end_time = nullif(min(coalesce(ends.stop_time, ${never}), coalesce(ends.next_time, ${never})), ${never})
    from (
      select id, stop_time, (
        select min(start_time) from terms as next
        where next.place = terms.place and (next.start_time, next.id) > (terms.start_time, terms.id)
          and (next.stop_time is null or next.stop_time > next.start_time)
      ) as next_time
      from terms
    ) as ends
    where ends.id = performance_terms.id`
}
const never = Number.MAX_SAFE_INTEGER

/** For how long somebody may look at the minute on which the phone's picker opened, in seconds */
const choosing = 5 * 60

/** When something is to happen that the phone asks for: 0 is at once, and so is what was now as they began to choose. */
export function momentOf({ now }: StaffedShop, asked: 0 | string, act: '启用' | '停用') {
  const present = now()
  const time = asked ? dayjs(asked).unix() : present
  if (time < present - choosing) refuse(`${act}时间不能早于现在`)
  return Math.max(time, present)
}
