import { departmentLabels, departmentType, raceType, type DepartmentType, type RaceType } from '#contract/codes.ts'
import { newMembersBy, rechargesBy } from '../figures/members.ts'
import type { Period } from '../figures/periods.ts'
import { marginOf, salesBy, salesOfStations } from '../figures/sales.ts'
import { toYuan } from '../money.ts'
import { jobsWithin, type Stint } from '../people/jobs.ts'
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
  stints: Stint[]
}

interface Race {
  id: number
  department: DepartmentType
  race_type: RaceType
}

/**
 * All who belong to the department as the last day ends, but those who had a hand in the contest. Of its duels also who has
 * left it by then.
 */
export const contestants = (shop: ActingShop, { id, department }: Race, period: Period) =>
  shop.sql.all<Omit<Contestant, 'stints'> & { stints: string }>`
    with people as (
      select accounts.id, accounts.name, portrait as photo, coalesce(departments.name, '') as department_name, type, stints,
        stayed and locked = 0 and type is not null and ${department} in (type, ${departmentType.office}) as present
      from ${jobsWithin(shop, period)} join accounts on accounts.id = account_id
      left join departments on departments.id = department_id)
    select id, name, photo, department_name, iif(present, type, ${department}) as department, stints,
      iif(present, null, 1) as gone
    from people
    where (present or exists (select 1 from duels where contest_id = ${id} and people.id in (first_id, second_id)))
      and id not in (select account_id from contest_makers where contest_id = ${id})
    order by id`.map(({ gone, stints, ...person }): Contestant => ({
    ...person,
    stints: JSON.parse(stints),
    ...(gone && { gone }),
  }))

/** Everybody who takes part, the best first. */
export function standingsOf(shop: ActingShop, race: Race, period: Period): Standing[] {
  const figure = measures[race.race_type](shop, period)
  return contestants(shop, race, period)
    .map((person) => {
      const { department, stints: _, ...shown } = person
      return { ...shown, type: departmentLabels[department], ...figure(person) }
    })
    .sort((one, other) => other.figure - one.figure)
}

type Measure = (person: Contestant) => Pick<Standing, 'figure' | 'qualifies'>
const simply = (figure: number) => ({ figure, qualifies: figure })

/** By what they compete */
const measures: Record<RaceType, (shop: ActingShop, period: Period) => Measure> = {
  [raceType.business](shop, period) {
    const sold = salesBy(shop, period, 'person')
    return ({ id }) => simply(toYuan(sold.get(id)?.sum ?? 0))
  },
  [raceType.members](shop, period) {
    const members = newMembersBy(shop, period, { paying: true })
    return ({ id }) => simply(members.get(id) ?? 0)
  },
  [raceType.recharges](shop, period) {
    const recharges = rechargesBy(shop, period)
    return ({ id }) => simply(toYuan(recharges.get(id) ?? 0))
  },
  // Cooks stand by what their station made while they worked there, all others by what they sold.
  [raceType.margin](shop, period) {
    const [sold, made] = [salesBy(shop, period, 'person'), salesOfStations(shop)]
    return ({ id, department, stints }) => {
      const sales = department === departmentType.kitchen ? made(stints) : sold.get(id)
      return sales ? { figure: marginOf(sales), qualifies: sales.costed.num } : { figure: 0, qualifies: 0 }
    }
  },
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
