/*
 * Keeps a store's partners as rows that point to their parent, and nests them into a tree for
 * reading. Changes load the store's nodes first, check against them and then write a single row.
 * Replacing or removing somebody passes two guards in order: the right to change that person, then
 * whether a colleague has changed the node since it was read.
 */
import dayjs from 'dayjs'
import type { PartnerTreeNode } from '#contract/partners.ts'
import { findEmployeeToChange } from '../people/files.ts'
import { findStaff } from '../people/staff.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse, refuseChoice, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Node extends Omit<PartnerTreeNode, 'aim' | 'children'> {
  target_sum: number | null
}

/**
 * A root's null parent becomes 0, and the left joins keep partners who have no staff row here or
 * no target this month.
 */
const nodesOf = ({ sql, staff, now }: StaffedShop) =>
  sql.all<Node>`
    select partners.id, coalesce(parent_id, 0) as parent_id, partners.employee_id, accounts.name, portrait, target_sum,
      coalesce(departments.name, '') as department_name, coalesce(departments.type, '') as department_type
    from partners
    join accounts on accounts.id = partners.employee_id
    left join staff on account_id = accounts.id and staff.store_id = partners.store_id
    left join departments on departments.id = department_id
    left join targets on targets.employee_id = partners.employee_id and targets.store_id = partners.store_id
      and month = ${dayjs.unix(now()).format('YYYYMM')}
    where partners.store_id = ${staff.store_id} order by partners.id`

/** Short enough for a circle on the phone. */
function inAWord(fen: number | null) {
  if (!fen) return ''
  const yuan = Math.round(fen / 100)
  // From 10,000 yuan on it counts in 万 with one decimal: 1,234,500 fen are 12,345 yuan and read
  // 目标1.2万.
  return `目标${yuan < 10_000 ? yuan : `${Math.round(yuan / 1000) / 10}万`}`
}

export function partnerTree(shop: StaffedShop) {
  const below = Map.groupBy(nodesOf(shop), ({ parent_id }) => parent_id)
  const under = (parent: number): PartnerTreeNode[] =>
    (below.get(parent) ?? []).map(({ target_sum, ...node }) => ({
      ...node,
      aim: inAWord(target_sum),
      children: under(node.id),
    }))
  return under(0)
}

interface Place {
  id?: number
  parent_id?: number
  employee_id?: number
  /** Who stood there when it was read */
  seen?: number
}

/** Puts somebody on a node, or on a new one below another. The first one is the root. */
export function placePartner(shop: StaffedShop, { id, parent_id, employee_id, seen }: Place) {
  const { sql, staff } = shop
  if (!employee_id) return refuse('请选择员工')
  const person = findStaff(shop, employee_id, staff.store_id) ?? refuseChoice('员工', '已离职')
  const nodes = nodesOf(shop)
  if (nodes.some((node) => node.employee_id === employee_id && node.id !== id)) refuse(`${person.name}已是合伙人`)
  if (id) {
    const node = ensureMayMove(shop, nodes, id)
    // Saving the same person again undoes nobody's work, so only a real replacement is compared
    // with `seen`.
    if (node.employee_id !== employee_id) ensureSeen(shop, node, seen)
    sql.run`update partners set employee_id = ${employee_id} where id = ${id}`
    return
  }
  if (nodes.length && !nodes.some((node) => node.id === parent_id)) refuse('请选择上级节点')
  sql.run`
    insert into partners (store_id, parent_id, employee_id)
    values (${staff.store_id}, ${parent_id || null}, ${employee_id})`
}

/** Who stands above somebody is not theirs to replace; who has left the store can be. */
function ensureMayMove(shop: StaffedShop, nodes: Node[], id?: number) {
  // A missing id, or one of another store, finds no node and ends here; removePartner relies on
  // that for `id!`.
  const node = nodes.find((node) => node.id === id) ?? refuseGone('节点')
  const { employee_id } = node
  if (findStaff(shop, employee_id, shop.staff.store_id)) findEmployeeToChange(shop, employee_id, '不能更换上级')
  return node
}

/** A colleague may have put somebody else there meanwhile. */
function ensureSeen(shop: StaffedShop, { id, employee_id, name }: Node, seen = employee_id) {
  // Without `seen` the default equals the current employee, so nothing is asked. If 7 was read and
  // 9 stands there now, the first try is refused and a new request soon after passes; a change to
  // 12 in between asks again, since employee_id is part of what is hashed.
  if (employee_id !== seen) refuseOnce(shop, `该节点刚改为${name}，确定请再操作一次`, ['partner', id, employee_id])
}

export function removePartner(shop: StaffedShop, { id, seen }: Place) {
  const nodes = nodesOf(shop)
  ensureSeen(shop, ensureMayMove(shop, nodes, id), seen)
  // Children left behind would point to a missing parent, and partnerTree would not reach them.
  if (nodes.some((node) => node.parent_id === id)) refuse('请先删除下级节点')
  shop.sql.run`delete from partners where id = ${id!}`
}
