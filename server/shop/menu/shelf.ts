import { shelf, type Shelf } from '#contract/codes.ts'
import type { ShelfChange } from '#contract/dishes.ts'
import { between } from '../days.ts'
import { paged, type Paging } from '../paging.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { giftsOf } from './promised.ts'

/** Puts dishes on the shelf or takes them off, all or none, and keeps who did it and why. */
export function setShelf(shop: StaffedShop, ids: number[], status: Shelf, remark = '') {
  const { sql, staff, now } = shop
  if (!ids.length) refuse('请选择菜品')
  if (remark.trim().length > 20) refuse('原因最多20个字')
  if (status === shelf.off) askAboutGifts(shop, ids)
  for (const id of new Set(ids)) {
    const dish =
      sql.get<{ is_show: Shelf }>`
        select is_show from dishes where id = ${id} and store_id = ${staff.store_id} and removed = 0` ??
      refuseGone('菜品')
    if (dish.is_show === status) continue
    sql.run`update dishes set is_show = ${status} where id = ${id}`
    sql.run`
      insert into shelf_changes (dish_id, status, remark, employee_id, create_time)
      values (${id}, ${status}, ${remark.trim()}, ${staff.id}, ${now()})`
  }
  return status === shelf.off ? '下架成功' : '上架成功'
}

/** Recharges go on selling what they promise: whoever takes it off is told once. */
function askAboutGifts(shop: StaffedShop, ids: number[]) {
  const gifts = giftsOf(shop, ids)
  const [activities, dishes] = (['activity', 'dish'] as const).map((name) => [
    ...new Set(gifts.map((gift) => gift[name])),
  ]) as [string[], string[]]
  if (!gifts.length) return
  refuseOnce(shop, `“${activities.join('”“')}”赠送${dishes.join('、')}，确定请再下架`, ['shelf', gifts])
}

interface LogFilter {
  id: number
  start?: string
  end?: string
  status?: Shelf | null
}

export function shelfLog({ sql, staff }: StaffedShop, { id, start, end, status = null }: LogFilter, paging: Paging) {
  const { from, to } = between(start, end)
  const wanted = sql.part`
    dish_id = ${id} and shelf_changes.create_time >= ${from} and shelf_changes.create_time < ${to}
      and status = coalesce(${status}, status) and dish_id in (select id from dishes where store_id = ${staff.store_id})`
  return paged(
    paging,
    sql.get<{ total: number }>`select count(*) as total from shelf_changes where ${wanted}`!.total,
    (limit, offset) => sql.all<ShelfChange>`
      select shelf_changes.id, status, shelf_changes.create_time, accounts.name as employee_name, remark
      from shelf_changes join accounts on accounts.id = employee_id
      where ${wanted}
      order by shelf_changes.create_time desc, shelf_changes.id desc limit ${limit} offset ${offset}`,
  )
}
