import { departmentType } from '#contract/codes.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { findFuture, stepAside } from './contests.ts'
import { contestants, type Standing } from './standings.ts'

interface Pair {
  id: number
  first_id: number
  second_id: number
}

export const duelsOf = ({ sql }: Shop, contest_id: number) =>
  sql.all<Pair>`select id, first_id, second_id from duels where contest_id = ${contest_id} order by id`

export const contestOfDuel = ({ sql }: Shop, id: number) =>
  sql.get<{ contest_id: number }>`select contest_id from duels where id = ${id}`?.contest_id ?? refuseGone('PK组')

/** Those of a pair who can still win, the better one first. */
export const opponents = ({ first_id, second_id }: Pair, standings: Standing[]) =>
  standings.filter(({ id, gone }) => !gone && (id === first_id || id === second_id))

export function pairUp(shop: StaffedShop, contest_id: number, people: number[]) {
  const contest = findFuture(shop, contest_id)
  const [first, second] = people
  if (people.length !== 2 || first === second) refuse('请选择两个对象')
  stepAside(shop, contest.id)
  const makers = shop.sql.all<{ id: number; name: string }>`
    select id, name from contest_makers join accounts on id = account_id where contest_id = ${contest.id}`
  const maker = makers.find(({ id }) => people.includes(id))
  if (maker) refuse(`${maker.name}管理此活动，不能参加`)
  const period = { from: contest.start_time, to: contest.end_time }
  const able = contestants(shop, contest, period).filter(({ gone }) => !gone)
  const both = able.filter(({ id }) => people.includes(id))
  if (both.length < 2) refuse('只能选择参与部门的员工')
  // Cooks stand by what their station makes.
  const [one, other] = both.map(
    ({ department, stints }) => department === departmentType.kitchen && stints.at(-1)?.stall_id,
  )
  if (one && one === other) refuse('同一档口成绩相同，请选择其他档口的员工')
  if (duelsOf(shop, contest.id).some((pair) => people.includes(pair.first_id) && people.includes(pair.second_id)))
    refuse('这两人已在同一组')
  shop.sql.run`insert into duels (contest_id, first_id, second_id) values (${contest.id}, ${first!}, ${second!})`
}

export function separate(shop: StaffedShop, id: number) {
  const contest = findFuture(shop, contestOfDuel(shop, id))
  shop.sql.run`delete from duels where id = ${id}`
  stepAside(shop, contest.id)
}
