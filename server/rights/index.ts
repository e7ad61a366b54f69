import { joinAreas } from '#contract/join-areas.ts'
import type { AccessEntry } from '#contract/access.ts'
import { level } from '#contract/codes.ts'
import { authorizations } from './authorizations.ts'
import type { Area, Position, Tile } from './area.ts'
import { books } from './books.ts'
import { contests } from './contests.ts'
import { dining } from './dining.ts'
import { figures } from './figures.ts'
import { handbook } from './handbook.ts'
import { home } from './home.ts'
import { marketing } from './marketing.ts'
import { members } from './members.ts'
import { mentors } from './mentors.ts'
import { menu } from './menu.ts'
import { pay } from './pay.ts'
import { payments } from './payments.ts'
import { people } from './people.ts'
import { places } from './places.ts'
import { points } from './points.ts'
import { warehouse } from './warehouse.ts'

/**
 * Who may make a call is decided in one of two ways, named by `allow(…)` before its handler:
 * - by an entry, for what belongs to a page or a button: the owner grants those to positions. Areas name them under `calls`.
 * - by a level, for what comes with the position itself, whatever it was granted: 'staff', 'manager', 'owner'.
 *
 * Where the same call does more for some than for others, a condition asks for another right, of either kind: `ensureMay(…)`
 * refuses the rest, `may(…)` leaves out what they don't see. What depends on who stands above whom is `decidesOn(…)`.
 */

/** In the order in which the workbench shows their tiles. */
const areas = {
  dining,
  payments,
  figures,
  places,
  people,
  authorizations,
  contests,
  pay,
  handbook,
  points,
  mentors,
  books,
  members,
  marketing,
  menu,
  warehouse,
  home,
}

type CallsOf<Each> = Each extends { calls: infer Calls } ? keyof Calls : never
/** What `allow(…)` asks for: any position, a level, or one of the entries that an area names. */
export type Right = 'position' | keyof typeof levels | CallsOf<(typeof areas)[keyof typeof areas]>
export const levels = { staff: level.staff, manager: level.manager, owner: level.owner }

const brought: [string, Area][] = Object.entries(areas)
export const opening: Record<string, string[]> = joinAreas(
  Object.fromEntries(brought.map(([area, { calls = {} }]) => [area, calls])),
)

/** What there is to grant, and who is given it when a shop first hears of it. */
export interface Offer extends AccessEntry {
  who: Position[]
}

const groups = ['营业', '人事', '财务', '营销', '菜品', '底部导航', '操作权限']

const plain = { uri: '', icon: '', is_button: 0, dashboard: 0, is_direct: 1, sort: 0 }

const tileOffer = (group: string, [name, route, icon, who = [], options]: Tile): Offer => ({
  ...plain,
  name,
  group,
  who,
  router: `/pages/${route}`,
  icon: `/app/static/icon/${icon}.png`,
  ...options,
})

function offersOf({ tiles = {}, tabs = [], operations = [] }: Area): Offer[] {
  return [
    ...Object.entries(tiles).flatMap(([group, list]) => list.map((tile) => tileOffer(group, tile))),
    ...tabs.map(([uri, route, icon, who, version = ''], sort) => {
      const name = `${uri}${version}（底部导航）`
      return { ...plain, name, uri, icon, who, router: `pages:/pages/${route}`, group: '底部导航', is_button: 2, sort }
    }),
    ...operations.map(([name, router, who]) => ({ ...plain, name, router, who, group: '操作权限', is_button: 1 })),
  ]
}

const samplesOf = ({ samples = {} }: Area): Offer[] =>
  Object.entries(samples).flatMap(([group, list]) =>
    list.map(([name, ...tile]) => tileOffer(group, [`示例·${name}`, ...tile])),
  )

/** Tiles of the workbench's own card come first, then those that most people are given. */
const place = ({ group, dashboard, is_button, who }: Offer) =>
  groups.indexOf(group) * 100 - (is_button ? 0 : dashboard ? 50 : who.length)

export const offers = [offersOf, samplesOf]
  .flatMap((part) => brought.flatMap(([, area]) => part(area)))
  .sort((a, b) => place(a) - place(b))
export const catalogue: AccessEntry[] = offers.map(({ who: _, ...entry }) => entry)
