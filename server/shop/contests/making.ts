import dayjs from 'dayjs'
import {
  contestType,
  departmentType,
  raceType,
  type ContestType,
  type DepartmentType,
  type RaceType,
} from '#contract/codes.ts'
import type { Award } from '#contract/contests.ts'
import { mostGift } from '#contract/schema.ts'
import { daysBetween, nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { bonusesOf, findFuture, stepAside } from './contests.ts'

/** In fen: what all places of a board may bring together, or a duel */
const mostMoney = mostGift * 100
/** Portions a day that a margin takes to win, where nobody said */
const leastPortions = 10

/** A contest as its form would send all of it. */
export function contestForm(shop: StaffedShop, id: number) {
  const { start_time, end_time, ...contest } = findFuture(shop, id)
  const dayOf = (time: number) => dayjs.unix(time).format('YYYY-MM-DD')
  return { ...contest, start_date: dayOf(start_time), end_date: dayOf(end_time - 1) }
}

interface Written {
  id?: number
  activity_type: ContestType
  department?: DepartmentType
  race_type?: RaceType
  award: Award[]
  start_line?: number
  start_date: string
  end_date: string
  remark: string
}

/** Makes a contest, or changes one. What it says names the sum of its prizes: a slip can be mended until it begins. */
export function saveContest(shop: StaffedShop, written: Written) {
  const { sql, staff } = shop
  const { activity_type, department, race_type, remark } = written
  if (department === undefined) return refuse('请选择参与部门')
  if (race_type === undefined) return refuse('请选择活动内容')
  if ((department === departmentType.hall) === (race_type === raceType.margin)) refuse('该部门不能比拼这项内容')
  const { start, end } = daysOf(shop, written)
  const award = awardOf(written)
  const money = bonusesOf({ award }).reduce((all, bonus) => all + bonus, 0)
  if (money > mostMoney) refuse(`奖金共${toYuan(money)}元，不能超过${toYuan(mostMoney)}元`)
  if (remark.length > 50) refuse('规则最多50个字')
  // Of two managers who create it at once, one does: its prize would be paid twice.
  const twin = sql.get`
    select 1 from contests
    where store_id = ${staff.store_id} and activity_type = ${activity_type} and department = ${department}
      and race_type = ${race_type} and start_time = ${start} and end_time = ${end} and id <> ${written.id ?? 0}`
  if (twin) refuse('已有相同的活动，请勿重复创建')

  // Else one dish of a high margin would be worth more than a month of work.
  const unsaid = race_type === raceType.margin && !written.start_line
  const start_line = unsaid ? leastPortions * daysBetween(start, end) : (written.start_line ?? 0) / 100
  const before = written.id ? findFuture(shop, written.id) : undefined
  const { lastInsertRowid } = sql.run`
    insert into contests
      (id, store_id, activity_type, department, race_type, award, start_line, start_time, end_time, remark)
    values (${written.id ?? null}, ${staff.store_id}, ${activity_type}, ${department}, ${race_type},
      ${JSON.stringify(award)}, ${start_line}, ${start}, ${end}, ${remark})
    on conflict do update set activity_type = excluded.activity_type, department = excluded.department,
      race_type = excluded.race_type, award = excluded.award, start_line = excluded.start_line,
      start_time = excluded.start_time, end_time = excluded.end_time, remark = excluded.remark`
  const id = before?.id ?? lastInsertRowid
  if (before?.department !== department || activity_type === contestType.board)
    sql.run`delete from duels where contest_id = ${id}`
  stepAside(shop, id)

  const said = [
    before ? '修改成功' : '创建成功',
    money && `${activity_type === contestType.board ? '奖金共' : '每组奖金'}${toYuan(money)}元`,
    unsaid && `最低出菜量${start_line}例`,
  ]
  return { id, said: said.filter(Boolean).join('，') }
}

function daysOf({ now }: StaffedShop, { start_date, end_date }: Written) {
  if (!start_date) refuse('请选择开始日期')
  if (!end_date) refuse('请选择结束日期')
  const start = dayjs(start_date).unix()
  const end = nextDay(dayjs(end_date))
  if (end <= start) refuse('结束日期不能早于开始日期')
  // Nobody wins by what they have done already, and pairs are formed before a duel begins.
  if (start <= now()) refuse('活动最早明天开始')
  return { start, end }
}

function awardOf({ activity_type, award }: Written): Award[] {
  const places = (activity_type === contestType.duels ? award.slice(0, 1) : award).map(({ bonus, prize }, index) => {
    if (!/^(\d+(\.\d{1,2})?)?$/.test(bonus.trim())) refuse(`第${index + 1}名的奖金请填金额`)
    return { bonus: bonus.trim(), prize: prize.trim() }
  })
  return places.some(({ bonus, prize }) => Number(bonus) || prize) ? places : refuse('请输入奖金或奖品')
}

export function deleteContest(shop: StaffedShop, id: number) {
  findFuture(shop, id)
  shop.sql.run`delete from contests where id = ${id}`
}
