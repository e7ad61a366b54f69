import { departmentType, ruleScope, ruleState, type DepartmentType, type RuleState } from '#contract/codes.ts'
import type { Performance, TierText } from '#contract/performance.ts'
import { opening } from '../../rights/index.ts'
import { toYuan } from '../money.ts'
import { grantsOf } from '../people/access.ts'
import { findStaff } from '../people/staff.ts'
import { refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { claimsAt, toRule, type Rule, type RuleRow } from './performance-rules.ts'

interface ShownRow extends RuleRow {
  employee_name: string | null
  department_name: string | null
  stall_name: string | null
  department_type: DepartmentType | null
  start_time: number | null
  end_time: number | null
  days: number
}

type Shown = Rule & Performance

/** All rules of the store, or those that are wanted, with how they stand, the latest first. */
function shownRules({ sql, staff, now }: StaffedShop, wanted = sql.part`true`): Shown[] {
  const time = now()
  const rows = sql.all<ShownRow>`
    select rules.id, employee_id, rules.department_id, rules.stall_id, is_global, rules.type, tiers, shares, business,
      accounts.name as employee_name, positions.name as department_name, stalls.name as stall_name,
      iif(rules.stall_id is null, coalesce(positions.type, own.type), ${departmentType.kitchen}) as department_type,
      last.start_time, last.end_time,
      (select coalesce(sum(max(min(coalesce(end_time, ${time}), ${time}) - start_time, 0)), 0) / 86400.0
        from performance_terms where rule_id = rules.id) as days
    from performance_rules as rules
    left join accounts on accounts.id = employee_id
    left join staff on staff.account_id = employee_id and staff.store_id = rules.store_id
    left join departments as own on own.id = staff.department_id
    left join departments as positions on positions.id = rules.department_id
    left join stalls on stalls.id = rules.stall_id
    left join performance_terms as last
      on last.id = (select max(id) from performance_terms where rule_id = rules.id)
    where rules.store_id = ${staff.store_id} and ${wanted}
    order by last.start_time is not null, last.start_time desc, rules.id desc`
  const people = new Map(
    sql.all<{ id: number; name: string; stall_id: number | null }>`
      select id, name, stall_id from accounts
      left join staff on account_id = id and store_id = ${staff.store_id}
      where id in (
        select cast(key as integer) from performance_rules as rules, json_each(shares)
        where rules.store_id = ${staff.store_id} and ${wanted})`.map((person) => [person.id, person]),
  )
  const membersOf = ({ shares, stall_id }: Rule) =>
    Object.entries(shares).map(([member, share]) => {
      const { id, name, stall_id: station } = people.get(Number(member))!
      return { id, name, share: share / 100, ended: station !== stall_id }
    })
  return rows.map(({ start_time, end_time, ...row }) => {
    const rule = toRule(row)
    return {
      ...row,
      ...rule,
      members: membersOf(rule),
      rules: tiersText(rule),
      stall_rules: JSON.stringify(mapValues(rule.shares, toYuan)),
      period: stateOf(start_time, end_time, time),
      start_time: start_time ?? 0,
      end_time: end_time ?? 0,
    }
  })
}

function stateOf(start: number | null, end: number | null, time: number): RuleState {
  if (end !== null && end <= time) return ruleState.stopped
  return start === null || start > time ? ruleState.waiting : ruleState.running
}

/** Hundredths are read as they were typed, whatever they count. */
function tiersText({ tiers }: Rule) {
  const texts = tiers.map(({ aim, bonus, ratio }): [number, TierText] => [
    toYuan(aim),
    { bonus: toYuan(bonus), ratio, aim: toYuan(aim) },
  ])
  return JSON.stringify(Object.fromEntries(texts))
}

const mapValues = (record: Record<string, number>, change: (value: number) => number) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]))

/** What pages show of it; for whom it is has its name there. */
function toPerformance(rule: Shown): Performance {
  const { tiers: _t, shares: _s, employee_id: _e, department_id: _d, stall_id: _p, business: _b, ...shown } = rule
  return shown
}

export const rulesByState = (shop: StaffedShop, state: RuleState): Performance[] =>
  shownRules(shop)
    .filter(({ period }) => period === state)
    .map(toPerformance)

export const findRule = (shop: StaffedShop, id: number) =>
  shownRules(shop, shop.sql.part`rules.id = ${id}`)[0] ?? refuseGone('绩效规则')

const nobody = { employee_id: null, department_id: null, stall_id: null }

/** A rule as its form would send all of it. For somebody else it is no longer for those whom it was for. */
export function ruleForm(shop: StaffedShop, id: number, isForOthers: boolean) {
  const { is_global, type, rules, stall_rules, ...rule } = findRule(shop, id)
  const { employee_id, department_id, stall_id } = isForOthers ? nobody : rule
  return {
    employee_id: employee_id ? [employee_id] : [],
    department_id: department_id ?? '',
    stall_id: stall_id ?? '',
    is_global,
    type,
    rules: JSON.parse(rules),
    stall_rules: JSON.parse(stall_rules),
  }
}

export const ruleDetail = (shop: StaffedShop, id: number) => toPerformance(findRule(shop, id))

/** By which rules somebody earns now: their own, and those of their position and station. */
export function rulesInForceFor(shop: StaffedShop, employee: number) {
  const claimed = claimsAt(shop, shop.now()).filter(({ employee_id }) => employee_id === employee)
  const ids = new Set(claimed.map(({ rule }) => rule.id))
  return shownRules(shop)
    .filter(({ id }) => ids.has(id))
    .map(toPerformance)
}

interface Target {
  employee_id?: number
  department_id?: number
  stall_id?: number | null
  is_global?: number
}

/** Who never opens a table has no orders to be paid for. */
function servesTables(shop: StaffedShop, { employee_id, department_id }: Target) {
  const position = employee_id ? findStaff(shop, employee_id, shop.staff.store_id)?.department_id : department_id
  const grants = grantsOf(shop, position ?? null)
  return opening['front hall']!.some((router) => grants.has(router))
}

/** What counts for somebody, for a position or for a station, and what was set for them and waits. */
export const rulesFor = (shop: StaffedShop, target: Target) => ({
  ...countingFor(shop, target),
  serves: servesTables(shop, target),
})

function countingFor(shop: StaffedShop, { employee_id, department_id, stall_id, is_global }: Target) {
  const rules = shownRules(shop)
  const isWaiting = ({ period }: Shown) => period === ruleState.waiting
  if (employee_id) {
    // Where a person's part in a larger total is asked for, that of the kitchen and of the store both count.
    const isAsked = ({ is_global: scope }: Performance) =>
      is_global === undefined || (scope === ruleScope.own) === (is_global === ruleScope.own)
    return {
      current: rulesInForceFor(shop, employee_id).filter(isAsked),
      future: rules
        .filter((rule) => rule.employee_id === employee_id && isWaiting(rule) && isAsked(rule))
        .map(toPerformance),
    }
  }
  const theirs = rules.filter(
    (rule) =>
      (stall_id ? rule.stall_id === stall_id : Boolean(department_id) && rule.department_id === department_id) &&
      (is_global === undefined || rule.is_global === is_global),
  )
  return {
    current: theirs.filter(({ period }) => period === ruleState.running).map(toPerformance),
    future: theirs.filter(isWaiting).map(toPerformance),
  }
}
