/*
 * Saves the clause texts, binds mentors to mentees at past dates, and then builds the partner tree
 * with targets for the current month. Usernames turn into staff ids through personOf, so the
 * accounts and staff of the restaurant have to exist first, and so do the head chef's dishes. The
 * clauses and the partner steps run under the manager's present clock, while the relations are
 * made under a clock set back by some months.
 */
import dayjs from 'dayjs'
import { saveClause } from '../../shop/mentors/clauses.ts'
import { dishesOf, learntDishes, makeRelation, passDish } from '../../shop/mentors/relations.ts'
import { graduateBySkills, shareSoFar } from '../../shop/mentors/rewards.ts'
import { setTargets } from '../../shop/partners/targets.ts'
import { partnerTree, placePartner } from '../../shop/partners/tree.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/**
 * The place in the outer list is the type each clause is saved under: 0 for the mentee's duties, 1
 * for the mentor's. relate also relies on this order.
 */
const clauses = [
  ['尊敬师傅，虚心求教，按时完成每周的练习', '不外传本店的配方与做法', '出师后继续在店服务满一年'],
  ['倾囊相授，每周至少带教两次', '以身作则，关心徒弟的工作与生活'],
]

/** Who stands below whom. */
const partners: Record<string, string[]> = {
  laoban: ['dianzhang', 'chushizhang', 'caiwu'],
  dianzhang: ['jingli'],
  jingli: ['fuwuyuan', 'huangli', 'heting', 'shouyin'],
  chushizhang: ['chushi'],
}

/** Both kinds of apprentices, learning and graduated; and the partners with this month's targets. */
export function seedMentors(shop: Shop, { restaurant }: Demo) {
  const today = dayjs.unix(shop.now())
  // A negative count lies ahead: a relation begun 2 months ago ends at(2 - 6), four months from
  // now.
  const at = (monthsAgo: number) => today.subtract(monthsAgo, 'months')
  const idOf = (username: string) => personOf(shop, username, restaurant).staff.id
  const manager = personOf(shop, 'dianzhang', restaurant)
  clauses.forEach((texts, type) => texts.forEach((content) => saveClause(manager, { type: type as 0 | 1, content })))

  // The spread terms come after the empty dishes and replace it when a list is given; that same
  // list makes the type 1.
  function relate(mentor: string, mentee: string, from: number, terms: { achievement?: number; dishes?: number[] }) {
    const id = makeRelation(
      { ...manager, now: () => at(from).unix() },
      {
        type: terms.dishes ? 1 : 0,
        mentor_id: idOf(mentor),
        mentee_id: idOf(mentee),
        dishes: [],
        ...terms,
        bonus: 500_00,
        ratio: 2_00,
        start_time: at(from).format('YYYY-MM-DD'),
        end_time: at(from - 6).format('YYYY-MM-DD'),
        mentee_clause: clauses[0]!.join(';'),
        mentor_clause: clauses[1]!.join(';'),
      },
    )
    shareSoFar(manager, id)
    return id
  }
  relate('jingli', 'fuwuyuan', 2, { achievement: 20_000_00 })
  relate('jingli', 'huangli', 1, { achievement: 8_000_00 })

  const chef = personOf(shop, 'chushizhang', restaurant)
  // The two slices below don't overlap, so no dish is taught in both relations.
  const dishes = dishesOf(chef, chef.staff.id).map(({ id }) => id)
  for (const [list, from, graduates] of [
    [dishes.slice(0, 4), 11, true],
    [dishes.slice(4, 10), 3, false],
  ] as const) {
    const id = relate('chushizhang', 'chushi', from, { dishes: list })
    const learnt = learntDishes(chef, id)
    for (const dish of graduates ? learnt : learnt.slice(0, 4)) passDish(chef, dish.id)
    if (graduates)
      graduateBySkills(
        personOf(shop, 'chushizhang', restaurant, () => at(from - 5).unix()),
        id,
      )
  }

  const place = (username: string, parent_id?: number) => {
    // The new node's id is read back from the flattened tree, because those below need it as their
    // parent_id. Parents are therefore placed before their children.
    placePartner(manager, { employee_id: idOf(username), parent_id })
    const all = (nodes = partnerTree(manager)): typeof nodes => nodes.flatMap((node) => [node, ...all(node.children)])
    const { id } = all().find(({ employee_id }) => employee_id === idOf(username))!
    for (const below of partners[username] ?? []) place(below, id)
  }
  place('laoban')
  const month = today.format('YYYYMM')
  for (const [username, target_sum, target_num] of [
    ['fuwuyuan', 50_000_00, 500],
    ['huangli', 45_000_00, 450],
    ['heting', 45_000_00, 450],
    ['jingli', 20_000_00, 200],
    ['chushi', 60_000_00, 1500],
    ['chushizhang', 60_000_00, 1500],
  ] as const)
    setTargets(manager, idOf(username), [{ month, target_sum, target_num }])
}
