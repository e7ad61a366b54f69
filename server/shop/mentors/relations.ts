import dayjs from 'dayjs'
import { departmentLabels, departmentType, passed, type DepartmentType } from '#contract/codes.ts'
import type { MentorRelation } from '#contract/mentors.ts'
import { nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import type { Listener } from '../listener.ts'
import { hasSuperior } from '../people/staff.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'

export const relationType = { sales: 0, skills: 1 } as const
const department = { [relationType.sales]: departmentType.hall, [relationType.skills]: departmentType.kitchen }

/** As it is kept: sums in fen, the share in hundredths of a percent. */
export type Relation = MentorRelation & {
  store_id: number
  terminated: number
  create_time: number
  /** From when on recharges count for the graduation */
  counted_from: number
}

/** An apprenticeship may have begun before it was written down. Months that were over by then stay as they were paid. */
export const earnsFrom = ({ start_time, create_time }: Pick<Relation, 'start_time' | 'create_time'>) =>
  Math.max(start_time, dayjs.unix(create_time).startOf('month').unix())

/** All of a store, or those that are wanted, the latest first. */
export const relationsOf = ({ sql, staff }: ActingShop, wanted = sql.part`true`) =>
  sql.all<Relation>`
    select apprenticeships.*, coalesce(graduated, 0) as graduated, mentors.name as mentor_name,
      mentees.name as mentee_name,
      iif(mentees.phone like '-%', '', substr(mentees.phone, 1, 3) || '****' || substr(mentees.phone, -4)) as phone,
      iif(apprenticeships.type = ${relationType.sales}, ${departmentType.hall}, ${departmentType.kitchen})
        as department_type
    from apprenticeships
    join accounts as mentors on mentors.id = mentor_id
    join accounts as mentees on mentees.id = mentee_id
    where store_id = ${staff.store_id} and ${wanted} order by start_time desc, apprenticeships.id desc`

export function toReply(relation: Relation): MentorRelation {
  const { store_id: _, terminated: _ended, create_time: _written, counted_from: _from, ...shown } = relation
  const { achievement, bonus, ratio, ...terms } = shown
  return { ...terms, achievement: toYuan(achievement), bonus: toYuan(bonus), ratio: ratio / 100 }
}

export const findRelation = (shop: ActingShop, id: number) =>
  relationsOf(shop, shop.sql.part`apprenticeships.id = ${id}`)[0] ?? refuseGone('师徒关系', '不在本店')

interface Terms {
  type: 0 | 1
  mentor_id?: number
  mentee_id?: number
  start_time: string
  end_time: string
  achievement?: number
  dishes: number[]
  bonus?: number
  ratio?: number
  mentee_clause: string
  mentor_clause: string
}

export function makeRelation(shop: StaffedShop, terms: Terms) {
  const { sql, staff, now } = shop
  const { type, mentor_id, mentee_id, achievement = 0, bonus = 0, ratio = 0, mentee_clause, mentor_clause } = terms
  if (!mentor_id) return refuse('请选择师傅')
  if (!mentee_id) return refuse('请选择徒弟')
  if (mentor_id === mentee_id) refuse('师傅和徒弟不能是同一人')
  if (mentor_id === staff.id && hasSuperior(shop)) refuse('不能安排自己当师傅，请联系上级')
  const works = sql.get<{ people: number }>`
    select count(*) as people from staff join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} and departments.type = ${department[type]}
      and account_id in (${mentor_id}, ${mentee_id})`!
  if (works.people < 2) refuse(`师傅和徒弟都应是${departmentLabels[department[type]]}员工`)
  if (!terms.start_time || !terms.end_time) refuse('请选择开始时间和结束时间')
  const start = dayjs(terms.start_time).unix()
  const end = nextDay(dayjs(terms.end_time))
  if (end <= start) refuse('结束时间不能早于开始时间')
  if (ratio > 100_00) refuse('分红百分比不能超过100%')
  if (type === relationType.sales && !achievement) refuse('请输入业绩金额')
  if (type === relationType.sales && bonus >= achievement) refuse('出师补贴应低于业绩金额')
  const dishes = type === relationType.skills ? [...new Set(terms.dishes)] : []
  if (type === relationType.skills && !dishes.length) refuse('请选择菜品学习清单')
  const known = new Set(dishesOf(shop, mentor_id).map(({ id }) => id))
  if (dishes.some((dish) => !known.has(dish))) refuse('只能选择师傅所在档口的菜品')
  const [paid] = bonus ? paidDishes(shop, mentee_id, dishes) : []
  if (paid) refuse(`${paid}已发过出师补贴，请去掉`)
  if (Math.max(mentee_clause.length, mentor_clause.length) > 1000) refuse('条约最多1000个字')
  const running = relationsOf(shop).find(
    (other) => other.mentee_id === mentee_id && !other.terminated && !other.graduated && other.end_time > start,
  )
  if (running) refuse(`${running.mentee_name}已有师傅${running.mentor_name}`)

  const id = sql.run`
    insert into apprenticeships (store_id, type, mentor_id, mentee_id, start_time, end_time, achievement, bonus, ratio,
      mentee_clause, mentor_clause, create_time, counted_from)
    values (${staff.store_id}, ${type}, ${mentor_id}, ${mentee_id}, ${start}, ${end},
      ${type === relationType.sales ? achievement : 0}, ${bonus}, ${ratio}, ${mentee_clause}, ${mentor_clause}, ${now()},
      ${earnsFrom({ start_time: start, create_time: now() })})`.lastInsertRowid
  for (const dish of dishes) sql.run`insert into learnt_dishes (apprenticeship_id, dish_id) values (${id}, ${dish})`
  return id
}

/** The names of those dishes whose learning has brought a mentor of this apprentice a subsidy. */
export const paidDishes = ({ sql, staff }: StaffedShop, mentee_id: number, dishes: number[]) =>
  sql.all<{ name: string }>`
    select name from dishes
    where id in (select value from json_each(${JSON.stringify(dishes)})) and id in (
      select dish_id from apprenticeships join learnt_dishes on apprenticeship_id = apprenticeships.id
      where store_id = ${staff.store_id} and mentee_id = ${mentee_id} and graduated > 0 and bonus > 0)
    order by id`.map(({ name }) => name)

/** From now on the mentor earns nothing more by it. */
export function endRelation(shop: StaffedShop, id: number) {
  const { sql, now } = shop
  if (findRelation(shop, id).terminated) refuse('该师徒关系已解除')
  sql.run`update apprenticeships set terminated = 1, end_time = min(end_time, ${now()}) where id = ${id}`
}

/** Whoever leaves the store teaches and learns there no more. */
export const apprenticeships: Listener = {
  left: ({ sql, staff, now }, account_id) =>
    sql.run`
      update apprenticeships set terminated = 1, end_time = min(end_time, ${now()})
      where store_id = ${staff.store_id} and ${account_id} in (mentor_id, mentee_id) and terminated = 0`,
}

/** What a cook can teach: the dishes of their station. */
export const dishesOf = ({ sql, staff }: StaffedShop, employee_id: number) =>
  sql.all<{ id: number; name: string; photo: string }>`
    select id, name, photo from dishes
    where store_id = ${staff.store_id} and removed = 0 and is_product = 0 and stall_id = (
      select stall_id from staff where account_id = ${employee_id} and store_id = ${staff.store_id})
    order by id`

export const learntDishes = ({ sql }: ActingShop, relation_id: number) =>
  sql.all<{ id: number; dishes_id: number; dishes_name: string; dishes_pic: string; status: 0 | 1 }>`
    select learnt_dishes.id, dish_id as dishes_id, name as dishes_name, photo as dishes_pic, status
    from learnt_dishes join dishes on dishes.id = dish_id where apprenticeship_id = ${relation_id} order by learnt_dishes.id`

/** The relations that a department's people are in; without one, all that weren't ended. */
export const currentRelations = (shop: ActingShop, type?: DepartmentType) =>
  relationsOf(shop).filter(
    ({ terminated, department_type }) => !terminated && (type === undefined || department_type === type),
  )

/** Only the relation's own mentor says what has been learnt. */
export function passDish(shop: StaffedShop, id: number) {
  const { sql, staff } = shop
  const line = sql.get<{ mentor_id: number; terminated: number; status: number }>`
    select mentor_id, terminated, status from learnt_dishes join apprenticeships on apprenticeships.id = apprenticeship_id
    where learnt_dishes.id = ${id} and store_id = ${staff.store_id}`
  if (line?.mentor_id !== staff.id || line.terminated) return refuse('只有师傅本人可以考核')
  if (line.status === passed.yes) refuse('该菜品已通过考核')
  sql.run`update learnt_dishes set status = ${passed.yes} where id = ${id}`
}
