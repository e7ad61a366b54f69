import dayjs from 'dayjs'

/** From so many yuan or dishes on: percent of what lies above, yuan for each dish, or a sum at once */
export interface Step {
  from: number
  brings: number
  as: 'percent' | 'each' | 'sum'
}

export interface Agreement {
  /** Counts what they served themselves, what the house sold, or what a station made */
  of: 'own' | 'house' | { station: number }
  by: 'money' | 'dishes'
  /** For a position, for somebody alone, or for a station's people with their percent */
  whom: { position: number } | { person: number } | { shares: Record<number, number> }
  steps: Step[]
  start: number
  end?: number
}

interface Job {
  person: number
  position: number
  station: number | null
  start: number
  end: number
}

export interface Meal {
  sat: number
  paid: boolean
  /** Whose table it was when it was paid, unless they left before */
  server?: number
  dishes: { name: string; station: number; price: number; portions: number; returned: boolean }[]
}

interface Item {
  meal: Meal
  /** All of its dishes, where it isn't a station's */
  dish?: Meal['dishes'][number]
  by: Agreement['by']
  earners: Map<number, Agreement>
  worth: number
  /** The month whose wages it is part of */
  month: string
}

/**
 * What people earn beyond their base pay, as they reckon it on paper: by who they were and what was agreed when the
 * guests sat down. A month is counted on whatever is agreed later, and whoever joins in begins where the others are.
 */
export function payroll() {
  const jobs: Job[] = []
  const agreements: Agreement[] = []
  const piles = new Map<string, Item[]>()
  const wages = new Map<string, number>()

  const jobOf = (person: number, time: number) =>
    jobs.find((job) => job.person === person && job.start <= time && time < job.end)

  function inForce(time: number) {
    const begun = agreements
      .filter(({ start, end = Infinity }) => start <= time && start < end)
      .sort((one, other) => one.start - other.start)
    const last = new Map(begun.map((agreement) => [placeOf(agreement), agreement]))
    return [...last.values()].filter(({ end = Infinity }) => time < end)
  }

  /** Whoever has terms of their own has no part in those of their position. */
  function earnersAt(time: number, working = jobs.filter(({ start, end }) => start <= time && time < end)) {
    const terms = inForce(time)
    const alone = new Set(terms.flatMap(({ whom }) => ('person' in whom ? whom.person : [])))
    return terms.flatMap((agreement) => {
      const { whom, of } = agreement
      const earns = ({ person, position, station }: Job) => {
        if (typeof of === 'object') return station === of.station && 'shares' in whom && person in whom.shares
        if ('person' in whom) return whom.person === person
        return 'position' in whom && whom.position === position && (of === 'house' || !alone.has(person))
      }
      return working.filter(earns).map(({ person }) => ({ person, agreement }))
    })
  }

  /**
   * Who took the table over, and only began since to do something that is paid by the table, is paid as
   * what they are there.
   */
  function earnersOf({ sat, server }: Meal) {
    const isOwn = ({ agreement }: ReturnType<typeof earnersAt>[number]) => agreement.of === 'own'
    const earners = earnersAt(sat).filter((earner) => !isOwn(earner) || earner.person === server)
    if (earners.some(isOwn)) return earners
    const later = jobs.filter(({ person, start }) => person === server && start > sat).reverse()
    const began = later.map((job) => earnersAt(sat, [job]).filter(isOwn))
    return [...earners, ...(began.find(({ length }) => length) ?? [])]
  }

  /** A meal was paid, or a dish of it came back: everybody gets the difference. */
  function follow(meal: Meal, now: number, isNew: boolean) {
    const month = monthOf(meal.sat)
    // Wages are paid once the first day after their month is over; whatever comes later is part of the next ones.
    const openMonth = (month: string) =>
      now < dayjs(month).add(1, 'month').add(1, 'day').unix() ? month : monthOf(now)
    if (isNew)
      for (const { person, agreement } of earnersOf(meal)) {
        const { of, by } = agreement
        const pile = `${month} ${by} ${of === 'own' ? person : JSON.stringify(of)}`
        const items = piles.get(pile) ?? []
        piles.set(pile, items)
        const dishes =
          typeof of === 'object' ? meal.dishes.filter(({ station }) => station === of.station) : [undefined]
        for (const dish of dishes) {
          const item = items.find((item) => item.meal === meal && item.dish === dish)
          if (item) item.earners.set(person, agreement)
          else
            items.push({ meal, dish, by, earners: new Map([[person, agreement]]), worth: 0, month: openMonth(month) })
        }
      }
    for (const items of piles.values()) {
      const before = payFor(items)
      for (const item of items) if (item.meal === meal) item.worth = worthOf(item)
      const after = payFor(items)
      for (const [person, pay] of after) {
        const theirs = items.filter(({ earners }) => earners.has(person))
        const changed = theirs.find((item) => item.meal === meal) ?? theirs[0]!
        const key = `${openMonth(changed.month)} ${person}`
        wages.set(key, (wages.get(key) ?? 0) + pay - (before.get(person) ?? 0))
      }
    }
  }

  return {
    jobs,
    agreements,
    jobOf,
    follow,
    /** In fen */
    wage: (month: string, person: number) => wages.get(`${month} ${person}`) ?? 0,
  }
}

const monthOf = (time: number) => dayjs.unix(time).format('YYYY-MM')
const placeOf = ({ of, whom }: Agreement) => JSON.stringify([of, 'shares' in whom ? 'station' : whom])

/** In fen, or in hundredths of a dish */
function worthOf({ meal, dish, by }: Item) {
  const left = (dish ? [dish] : meal.dishes).filter(({ returned }) => !returned)
  return left.reduce((sum, { price, portions }) => sum + portions * (by === 'money' ? price : 1) * 100, 0)
}

function payFor(items: Item[]) {
  const pay = new Map<number, number>()
  let total = 0
  for (const { earners, worth } of items) {
    for (const [person, agreement] of earners) {
      const more = earned(agreement, person, total + worth) - earned(agreement, person, total)
      pay.set(person, (pay.get(person) ?? 0) + more)
    }
    total += worth
  }
  return pay
}

function earned({ steps, whom }: Agreement, person: number, total: number) {
  const sum = steps.reduce((all, { from, brings, as }, place) => {
    const above = Math.max(Math.min(total, (steps[place + 1]?.from ?? Infinity) * 100) - from * 100, 0)
    if (as === 'percent') return all + (above * Math.round(brings * 100)) / 100_00
    if (as === 'each') return all + above * brings
    return all + (total > 0 && total >= from * 100 ? brings * 100 : 0)
  }, 0)
  return Math.round('shares' in whom ? (sum * whom.shares[person]!) / 100 : sum)
}
