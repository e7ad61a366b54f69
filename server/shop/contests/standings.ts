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
}

interface Contestant extends Omit<Standing, 'type' | 'figure' | 'qualifies'> {
  department: DepartmentType
  stall_id: number | null
}

export const contestants = ({ sql, staff }: ActingShop, department: DepartmentType) =>
  sql.all<Contestant>`
    select accounts.id, accounts.name, portrait as photo, departments.name as department_name, type as department, stall_id
    from staff join accounts on accounts.id = account_id and locked = 0 join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} and (type = ${department} or ${department} = ${departmentType.office})
    order by accounts.id`

interface Race {
  department: DepartmentType
  race_type: RaceType
}

/** Everybody who takes part, the best first. */
export function standingsOf(shop: ActingShop, { department, race_type }: Race, period: Period): Standing[] {
  const figure = measure(shop, race_type, period)
  return contestants(shop, department)
    .map(({ department, stall_id, ...person }) => ({
      ...{ ...person, type: departmentLabels[department] },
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
    const members = newMembersBy(shop, period)
    return ({ id }: Contestant) => simply(members.get(id) ?? 0)
  }
  if (race_type === raceType.recharges) {
    const recharges = rechargesBy(shop, period)
    return ({ id }: Contestant) => simply(toYuan(recharges.get(id) ?? 0))
  }
  // Cooks stand by what their station made, all others by what they sold.
  const [sold, made] = [salesBy(shop, period, 'person'), salesBy(shop, period, 'stall')]
  return ({ id, department, stall_id }: Contestant) => {
    const sales = department === departmentType.kitchen ? made.get(stall_id ?? 0) : sold.get(id)
    return { figure: sales?.margin ?? 0, qualifies: sales?.num ?? 0 }
  }
}

export interface Won {
  person: Standing
  place: number
  /** In fen */
  bonus: number
}

/** Who gets what. Equals share their places, and what these bring; nobody is paid below the start line, or for nothing. */
export function winners(standings: Standing[], bonuses: number[], start_line: number): Won[] {
  const won: Won[] = []
  for (let place = 0; place < Math.min(standings.length, bonuses.length);) {
    const equals = standings.filter(({ figure }) => figure === standings[place]!.figure)
    const sum = bonuses.slice(place, place + equals.length).reduce((all, bonus) => all + bonus, 0)
    for (const person of equals)
      if (person.figure > 0 && person.qualifies >= start_line)
        won.push({ person, place: place + 1, bonus: Math.round(sum / equals.length) })
    place += equals.length
  }
  return won
}
