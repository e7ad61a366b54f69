import dayjs from 'dayjs'
import {
  contestType,
  departmentType,
  raceType,
  rewardKind,
  type ContestType,
  type DepartmentType,
  type RaceType,
} from '#contract/codes.ts'
import type { Award } from '#contract/contests.ts'
import { addReward } from '../pay/rewards.ts'
import { refuse } from '../refusal.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { duelsOf, resultOf } from './duels.ts'
import { standingsOf, winners, type Standing } from './standings.ts'

export interface Contest {
  id: number
  store_id: number
  activity_type: ContestType
  department: DepartmentType
  race_type: RaceType
  award: Award[]
  start_line: number
  start_time: number
  end_time: number
  remark: string
  /** How it ended */
  standings?: Standing[]
}

interface Row extends Omit<Contest, 'award' | 'standings'> {
  award: string
  standings: string | null
}

const read = ({ award, standings, ...contest }: Row): Contest => ({
  ...contest,
  award: JSON.parse(award) as Award[],
  ...(standings && { standings: JSON.parse(standings) as Standing[] }),
})

/** All of a store, the latest to end first. */
export const contestsOf = ({ sql, staff }: ActingShop) =>
  sql.all<Row>`select * from contests where store_id = ${staff.store_id} order by end_time desc, id desc`.map(read)

export const findContest = (shop: ActingShop, id: number) =>
  contestsOf(shop).find((contest) => contest.id === id) ?? refuse('该活动已删除')

export type Stage = 'current' | 'future' | 'history'
export const stageOf = ({ now }: Shop, { start_time, end_time }: Contest): Stage =>
  now() < start_time ? 'future' : now() < end_time ? 'current' : 'history'

/** A contest that has begun stays as it is. */
export function findFuture(shop: StaffedShop, id: number) {
  const contest = findContest(shop, id)
  return stageOf(shop, contest) === 'future' ? contest : refuse('活动已开始，不能修改')
}

export const standingsIn = (shop: ActingShop, contest: Contest) =>
  contest.standings ?? standingsOf(shop, contest, { from: contest.start_time, to: contest.end_time })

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

export function saveContest(shop: StaffedShop, { id, ...contest }: Written) {
  const { sql, staff, now } = shop
  const { activity_type, department, race_type, start_line = 0, remark } = contest
  if (department === undefined) return refuse('请选择参与部门')
  if (race_type === undefined) return refuse('请选择活动内容')
  if ((department === departmentType.hall) === (race_type === raceType.margin)) refuse('该部门不能比拼这项内容')
  if (!contest.start_date || !contest.end_date) refuse('请选择活动日期')
  const start = dayjs(contest.start_date).unix()
  const end = dayjs(contest.end_date).endOf('day').unix() + 1
  if (end <= start) refuse('结束日期不能早于开始日期')
  const today = dayjs.unix(now()).startOf('day').unix()
  if (start < today) refuse('开始日期不能早于今天')
  // Its pairs are formed before it begins.
  if (activity_type === contestType.duels && start <= now()) refuse('PK活动最早明天开始')
  const award = contest.award.map(({ bonus, prize }, index) => {
    if (!/^(\d{1,7}(\.\d{1,2})?)?$/.test(bonus.trim())) refuse(`第${index + 1}名的奖金应为数字`)
    return { bonus: bonus.trim(), prize: prize.trim() }
  })
  if (!award.some(({ bonus, prize }) => Number(bonus) || prize)) refuse('请输入奖金或奖品')
  if (remark.length > 50) refuse('规则最多50个字')
  // Of two managers who create it at once, one does: its prize would be paid twice.
  const twin = sql.get`
    select 1 from contests
    where store_id = ${staff.store_id} and activity_type = ${activity_type} and department = ${department}
      and race_type = ${race_type} and start_time = ${start} and end_time = ${end} and id <> ${id ?? 0}`
  if (twin) refuse('已有相同的活动，请勿重复创建')
  if (id) {
    const before = findFuture(shop, id)
    if (before.department !== department) sql.run`delete from duels where contest_id = ${id}`
    sql.run`
      update contests set activity_type = ${activity_type}, department = ${department}, race_type = ${race_type},
        award = ${JSON.stringify(award)}, start_line = ${start_line / 100}, start_time = ${start}, end_time = ${end},
        remark = ${remark}
      where id = ${id}`
    return id
  }
  return sql.run`
    insert into contests
      (store_id, activity_type, department, race_type, award, start_line, start_time, end_time, remark)
    values (${staff.store_id}, ${activity_type}, ${department}, ${race_type}, ${JSON.stringify(award)},
      ${start_line / 100}, ${start}, ${end}, ${remark})`.lastInsertRowid
}

export function deleteContest(shop: StaffedShop, id: number) {
  findFuture(shop, id)
  shop.sql.run`delete from contests where id = ${id}`
}

/** Contests end once the last guests of their last day have paid or gone: then the places hold, and prizes are paid. */
export function endContests(shop: Shop) {
  const over = shop.sql.all<Row>`
    select * from contests
    where standings is null and end_time <= ${shop.now()} and not exists (
      select 1 from meals
      where meals.store_id = contests.store_id and counted_time >= contests.start_time
        and counted_time < contests.end_time and settle_time is null and exists (
          select 1 from orders where orders.id = meals.id and close_time is null))`.map(read)
  for (const contest of over) {
    // Nobody's doing: it is booked in the name of whoever gets it.
    const acting = { ...shop, staff: { id: 0, store_id: contest.store_id } }
    const standings = standingsIn(acting, contest)
    shop.sql.run`update contests set standings = ${JSON.stringify(standings)} where id = ${contest.id}`
    for (const { person, place, bonus } of prizesOf(shop, { ...contest, standings }))
      if (bonus)
        addReward(acting, {
          kind: contest.activity_type === contestType.board ? rewardKind.ranking : rewardKind.duel,
          ...{ employee_id: person.id, sum: bonus, source_id: contest.id },
          ...{ race_type: contest.race_type, ranking: place, time: contest.end_time - 1 },
        })
  }
}

/** Who has won what of a contest that is over. */
export function prizesOf(shop: Shop, contest: Contest) {
  const bonuses = contest.award.map(({ bonus }) => Math.round(Number(bonus) * 100))
  if (contest.activity_type === contestType.board) return winners(contest.standings!, bonuses, contest.start_line)
  return duelsOf(shop, contest.id).flatMap((duel) => {
    const both = resultOf(duel, contest.standings!)
    return winners(both, [bonuses[0] ?? 0], contest.start_line)
  })
}
