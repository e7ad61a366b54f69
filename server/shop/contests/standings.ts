import { departmentLabels, departmentType, raceType, type DepartmentType, type RaceType } from '#contract/codes.ts'
import { newMembersBy, rechargesBy } from '../figures/members.ts'
import type { Period } from '../figures/periods.ts'
import { salesBy } from '../figures/sales.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'

/** Somebody's place in a contest. */
export interface Standing {
  id: number
  name: string
  photo: string
  department_name: string
  type: string
  /** Yuan, members, or per cent */
  figure: number
  /** What the start line asks for: of a margin, the portions behind it */
  qualifies: number
  /** Has left the store or the department since the duel was arranged, and wins nothing */
  gone?: 1
}

interface Contestant extends Omit<Standing, 'type' | 'figure' | 'qualifies'> {
  department: DepartmentType
  stall_id: number | null
}

interface Race {
  id: number
  department: DepartmentType
  race_type: RaceType
}

/** All of the department but those who had a hand in the contest. */
export const contestants = ({ sql, staff }: ActingShop, { id, department }: Race) =>
  sql.all<Contestant>`
    select accounts.id, accounts.name, portrait as photo, departments.name as department_name, type as department, stall_id
    from staff join accounts on accounts.id = account_id and locked = 0 join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} and (type = ${department} or ${department} = ${departmentType.office})
      and accounts.id not in (select account_id from contest_makers where contest_id = ${id})
    order by accounts.id`

/** Those of its duels who are no longer among them. */
const leavers = ({ sql }: ActingShop, { id, department }: Race, present: Contestant[]) =>
  sql.all<Contestant>`
    select accounts.id, name, portrait as photo, '' as department_name, stall_id, 1 as gone,
      iif(stall_id is null, ${department}, ${departmentType.kitchen}) as department
    from (
      select first_id as person, first_stall_id as stall_id from duels where contest_id = ${id}
      union select second_id, second_stall_id from duels where contest_id = ${id})
    join accounts on accounts.id = person
    where person not in (select value from json_each(${JSON.stringify(present.map(({ id }) => id))}))
    group by person`

/** Everybody who takes part, the best first. */
export function standingsOf(shop: ActingShop, race: Race, period: Period): Standing[] {
  const figure = measure(shop, race.race_type, period)
  const present = contestants(shop, race)
  return [...present, ...leavers(shop, race, present)]
    .map(({ department, stall_id, ...person }) => ({
      ...person,
      type: departmentLabels[department],
      ...figure({ ...person, department, stall_id }),
    }))
    .sort((one, other) => other.figure - one.figure)
}

function measure(shop: ActingShop, race_type: RaceType, period: Period) {
  const simply = (figure: number) => ({ figure, qualifies: figure })
  if (race_type === raceType.business) {
    const sold = salesBy(shop, period, 'person')
    return ({ id }: Contestant) => simply(toYuan(sold.get(id)?.sum ?? 0))
  }
  if (race_type === raceType.members) {
    const members = newMembersBy(shop, period, { paying: true })
    return ({ id }: Contestant) => simply(members.get(id) ?? 0)
  }
  if (race_type === raceType.recharges) {
    const recharges = rechargesBy(shop, period)
    return ({ id }: Contestant) => simply(toYuan(recharges.get(id) ?? 0))
  }
  // Cooks stand by what their station made, all others by what they sold.
  const [sold, made] = [salesBy(shop, period, 'person'), salesBy(shop, period, 'stall')]
  return ({ id, department, stall_id }: Contestant) => {
    const sales = department === departmentType.kitchen ? stall_id && made.get(stall_id) : sold.get(id)
    return sales ? { figure: sales.margin, qualifies: sales.charged } : { figure: 0, qualifies: 0 }
  }
}

export interface Won {
  person: Standing
  place: number
  /** How many share that place */
  equals: number
  /** In fen */
  bonus: number
}

/**
 * Who gets what. Whoever is below the start line, or has done nothing, takes no place from others. Equals share theirs, and
 * what these bring: together never more than was promised.
 */
export function winners(standings: Standing[], bonuses: number[], start_line: number): Won[] {
  const able = standings.filter(({ figure, qualifies }) => figure > 0 && qualifies >= start_line)
  const won: Won[] = []
  for (let place = 0; place < Math.min(able.length, bonuses.length);) {
    const equals = able.filter(({ figure }) => figure === able[place]!.figure)
    const sum = bonuses.slice(place, place + equals.length).reduce((all, bonus) => all + bonus, 0)
    for (const person of equals)
      won.push({ person, place: place + 1, equals: equals.length, bonus: Math.floor(sum / equals.length) })
    place += equals.length
  }
  return won
}
