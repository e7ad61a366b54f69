import { level } from '#contract/codes.ts'
import { catalogue, levels, offers, opening, type Right } from '../../rights/index.ts'
import { positionLevels } from '../../rights/area.ts'
import { firstFew } from '../names.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { findStaff } from './staff.ts'

/**
 * Hands out what this shop hasn't heard of yet, and never again: the owner may have taken it back. It goes by what a
 * position was called at first, if it stands as high as that name says; an owner is one by any name.
 */
export function handOut({ sql }: Shop, news = offers) {
  for (const { router, who } of news) {
    const { changes } = sql.run`insert or ignore into offered_entries values (${router})`
    if (!changes) continue
    const meant = who.map((name) => ({ name, level: positionLevels[name] }))
    sql.run`
      insert or ignore into grants select departments.id, ${router}
      from departments join json_each(${JSON.stringify(meant)}) on level >= value ->> 'level'
      where began_as = value ->> 'name' or value ->> 'level' = ${level.owner}`
  }
}

/** Whoever has no position yet finds the way to their own page and the house rules. */
const newcomers = new Set([
  'pages:/pages/index/index',
  'pages:/pages/property/property_index',
  '/pages/policy/policy',
  '/pages/teach/teachInfo',
])

export function grantsOf({ sql }: Shop, department_id: number | null): Set<string> {
  if (!department_id) return newcomers
  const grants = sql.all<{ router: string }>`select router from grants where department_id = ${department_id}`
  return new Set(grants.map(({ router }) => router))
}

const isGranted = ({ sql }: Shop, department_id: number | null, router: string) =>
  department_id
    ? sql.get`select 1 from grants where department_id = ${department_id} and router = ${router}` !== undefined
    : newcomers.has(router)

export const accessOf = (shop: Shop, department_id: number | null) => {
  const grants = grantsOf(shop, department_id)
  return catalogue.filter(({ router }) => grants.has(router))
}

/** Whether somebody may make a call that asks for this right. */
export function may(shop: StaffedShop, right: Right) {
  const { staff } = shop
  if (right === 'position') return staff.department_id !== null
  if (right in levels) return staff.level >= levels[right as keyof typeof levels]
  return opening[right]!.some((router) => isGranted(shop, staff.department_id, router))
}

/** Who works here and has one of the entries that open this. */
export const holdersOf = ({ sql, staff }: StaffedShop, right: keyof typeof opening) => sql.part`
  select account_id from staff join grants using (department_id)
  where store_id = ${staff.store_id} and router in (select value from json_each(${JSON.stringify(opening[right])}))`

export const noRight = '您没有此权限，请找店长开通'
export const refuseRight = (message = noRight) => refuse(message)

/** What only some may do of those who may make a call: `if (id) ensureMay(shop, 'edit dishes')`. */
export function ensureMay(shop: StaffedShop, right: Right, message?: string) {
  if (!may(shop, right)) refuseRight(message)
}

/** The same person at work in another of their stores, if they have this right there. Without a store, in this one. */
export function inStore(shop: StaffedShop, store_id: number, right: Right): StaffedShop | undefined {
  const staff = store_id ? findStaff(shop, shop.staff.id, store_id) : shop.staff
  const there = staff && { ...shop, staff }
  return there && may(there, right) ? there : undefined
}

/** The page on which rights are given. */
const rightsEditor = '/pages/permission/permission'

/** Replaces what a position may see and do; it counts at once, for those who are logged in too. */
export function grant(shop: StaffedShop, position: { id: number; level: number }, routers: string[]) {
  const { sql, staff } = shop
  const { id: department_id } = position
  if (position.level > staff.level) refuse('不能修改比自己更高的职位')
  const known = new Set(catalogue.map(({ router }) => router))
  for (const router of routers) if (!known.has(router) || !isGrantable(router)) refuse('有应用已停用，请刷新后重试')
  const [before, own] = [grantsOf(shop, department_id), grantsOf(shop, staff.department_id)]
  if (staff.level < level.owner && routers.some((router) => !before.has(router) && !own.has(router)))
    refuse('您自己没有的权限，不能授予他人')
  warnOfLoss(shop, department_id, routers)
  sql.run`delete from grants where department_id = ${department_id}`
  for (const router of new Set(routers)) sql.run`insert into grants values (${department_id}, ${router})`

  // Whoever stands highest has to keep it: nobody could give it back to them.
  const { kept } = sql.get<{ kept: number }>`
    select exists (select 1 from grants where department_id = departments.id and router = ${rightsEditor}) as kept
    from staff join accounts on accounts.id = account_id and locked = 0 join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} order by level desc, kept desc limit 1`!
  if (!kept) refuse('请给最高职位保留“常用应用”')
}

/** What somebody takes away and couldn't give back is asked about; also what leaves their own position. */
function warnOfLoss(shop: StaffedShop, department_id: number, routers: string[]) {
  const { staff } = shop
  if (staff.level >= level.owner) return
  const isOwn = department_id === staff.department_id
  const able = isOwn ? new Set(routers) : grantsOf(shop, staff.department_id)
  const lost = accessOf(shop, department_id).filter(({ router }) => !routers.includes(router) && !able.has(router))
  if (!lost.length) return
  refuseOnce(shop, `${firstFew(lost)}收回后只有老板能再开通，确定请再次保存`, ['rights', department_id, lost])
}

const isGrantable = (router: string) => router !== '' && !router.includes('undeveloped')
