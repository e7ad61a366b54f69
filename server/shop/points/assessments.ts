import { isDeepStrictEqual } from 'node:util'
import dayjs from 'dayjs'
import type { AssessmentCriterion, PersonPoints, ScoredCriterion } from '#contract/points.ts'
import { may } from '../people/access.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { ensureColleague, toPoints } from './ledger.ts'

interface Settings {
  explanation: string
  criteria: AssessmentCriterion[]
}

/** What a shop tells its people before anybody has written it anew. */
const explanation = `
<p>员工的<strong>行为规范与工作成果</strong>以加分和扣分来管理，累计积分是奖励与晋升的主要依据。</p><p><br></p>
<p>每人每月的<strong>基础分</strong>由月评分给出，按服务、出品、纪律与协作四个方面考核。</p><p><br></p>
<ol><li>给门店造成损失的，除扣分外还应<strong>照价赔偿</strong>；情节严重的交由有关部门处理。</li>
<li>B分对应的罚款由门店发工资时从绩效工资中扣除，当月不足的转入下月，App里的工资未扣罚款；<strong>严重违规</strong>的终止合作。</li></ol>`

export function settingsOf({ sql, staff }: StaffedShop): Settings {
  const kept = sql.get<{ explanation: string | null; criteria: string }>`
    select explanation, criteria from points_settings where store_id = ${staff.store_id}`
  const criteria = JSON.parse(kept?.criteria ?? '[]') as AssessmentCriterion[]
  return { explanation: kept?.explanation ?? explanation, criteria }
}

export function explain({ sql, staff }: StaffedShop, text: string) {
  sql.run`
    insert into points_settings (store_id, explanation) values (${staff.store_id}, ${text})
    on conflict do update set explanation = excluded.explanation`
}

type WrittenCriterion = Partial<AssessmentCriterion> & { title: string }

const blank = { subtitle: '', content: '', remark: '' }
const toKeep = (criteria: WrittenCriterion[]) =>
  criteria.map(({ points = 0, ...texts }) => ({ ...blank, ...texts, points: toPoints(points) }))

/** Replaces what is scored each month; one that was left empty is dropped. Assessments keep their own criteria. */
export function setCriteria({ sql, staff }: StaffedShop, written: WrittenCriterion[]) {
  const criteria = written.filter((criterion) => Object.values(criterion).some(Boolean))
  criteria.forEach(({ title, points = 0, ...texts }, index) => {
    if (!title.trim()) refuse(`请输入第${index + 1}项的考核内容`)
    if (points <= 0) refuse(`请输入“${title}”的最大分值`)
    if (Object.values(texts).some((text) => String(text).length > 200)) refuse(`“${title}”的文字最多200个字`)
  })
  sql.run`
    insert into points_settings (store_id, criteria) values (${staff.store_id}, ${JSON.stringify(toKeep(criteria))})
    on conflict do update set criteria = excluded.criteria`
}

interface Assessment {
  employee_id: number
  /** "YYYYMM"; this one, if none is named */
  month?: string
  remark: string
  /** In the order of the criteria; nothing where none was given */
  content: (number | null)[]
  /** What was on the screen meanwhile */
  criteria?: WrittenCriterion[]
}

/** A month is assessed while it runs, and during the next one. Its points count in it. */
const openMonths = ({ now }: StaffedShop) => {
  const today = dayjs.unix(now())
  const last = today.subtract(1, 'month')
  return [
    { month: today.format('YYYYMM'), time: today.unix() },
    { month: last.format('YYYYMM'), time: last.endOf('month').unix() },
  ] as const
}

/**
 * Scores somebody for a month. A second time changes what is filled in; what is left blank stays. Tells
 * the month's points.
 */
export function assess(shop: StaffedShop, { employee_id, month: asked, remark, content, criteria: seen }: Assessment) {
  const { sql, staff, now } = shop
  ensureColleague(shop, employee_id)
  const [current, last] = openMonths(shop)
  const { month, time } =
    [current, last].find(({ month }) => month === (asked || current.month)) ?? refuse('只能评本月或上月')
  const { criteria } = settingsOf(shop)
  if (!criteria.length) refuse('请先设置考核指标')
  if (content.length !== criteria.length || (seen && !isDeepStrictEqual(toKeep(seen), criteria)))
    refuse('考核指标已修改，请核对后提交')
  const before = assessmentOf(shop, employee_id, month)
  const note = remark.trim() || (before?.remark ?? '')
  if (content.every((points) => points === null) && (!before || note === before.remark)) refuse('请输入分值')
  if (note.length > 200) refuse('补充说明最多200个字')
  const scored = criteria.map(({ points: most, ...criterion }, index): ScoredCriterion => {
    const held = before?.content.find(({ title }) => title === criterion.title)?.points
    const given = content[index] ?? null
    const points = given === null ? (held ?? 0) : toPoints(given)
    if (points < 0 || points > most) refuse(`“${criterion.title}”请填0到${most}分`)
    return { ...criterion, rules_points: most, points }
  })
  if (before && before.manager_id !== staff.id)
    refuseOnce(shop, `${before.manager_name}已评过分，再次提交会覆盖`, [employee_id, month, before])
  const sum = scored.reduce((sum, { points }) => sum + Math.round(points * 100), 0)
  sql.run`
    insert into points_entries
      (store_id, employee_id, item, rules, points, remark, manager_id, month, content, create_time, time)
    values (${staff.store_id}, ${employee_id}, '月评分', '管理考核指标', ${sum}, ${note}, ${staff.id},
      ${month}, ${JSON.stringify(scored)}, ${now()}, ${time})
    on conflict (store_id, employee_id, month) where month is not null do update set
      points = excluded.points, remark = excluded.remark, manager_id = excluded.manager_id, content = excluded.content,
      create_time = excluded.create_time, time = excluded.time`
  return { month, points: toPoints(sum) }
}

export function assessmentOf({ sql, staff }: StaffedShop, employee_id: number, month: string) {
  const kept = sql.get<{ content: string; points: number; remark: string; manager_id: number; manager_name: string }>`
    select content, points, remark, manager_id, name as manager_name
    from points_entries join accounts on accounts.id = manager_id
    where store_id = ${staff.store_id} and employee_id = ${employee_id} and month = ${month}`
  return kept && { ...kept, points: toPoints(kept.points), content: JSON.parse(kept.content) as ScoredCriterion[] }
}

/**
 * The assessment of the month that a page shows, or of this one where that is long over. Before there is one, it says so;
 * where nothing is scored yet, to whoever may change that.
 */
export function openAssessment(shop: StaffedShop, employee_id: number, asked: string): PersonPoints['manager'] {
  const [current, last] = openMonths(shop)
  const { month } = asked === last.month ? last : current
  const made = assessmentOf(shop, employee_id, month)
  if (made) return { department_id: 1, month, points: made.points, content: made.content }
  const isExpected = settingsOf(shop).criteria.length > 0 || may(shop, 'edit points')
  return isExpected ? { department_id: 1, month, points: null, content: [] } : ''
}
