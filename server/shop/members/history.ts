import { balanceType, type BalanceType } from '#contract/codes.ts'
import type { BalanceHistory } from '#contract/members.ts'
import { between } from '../days.ts'
import { toYuan } from '../money.ts'
import { paged, type Paging } from '../paging.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { balanceOf } from './balance.ts'

interface Filter extends Paging {
  id: number
  start: string
  end: string
  type?: BalanceType
}

interface EntryRow {
  id: number
  create_time: number
  type: BalanceType
  change: number
  order_sn: string
  /** Where it happened, if that was in another store */
  elsewhere: string | null
  /** Paid in by a recharge; nothing for a meal */
  recharged: number | null
  coupons: string
}

const words = { [balanceType.recharge]: '充值', [balanceType.consumption]: '消费' }

const wordOf = ({ type, recharged }: EntryRow) =>
  type === balanceType.refund ? `${recharged === null ? '消费' : '充值'}退款` : words[type]

/** All that changed a member's balance, the latest first. */
export function balanceHistory(shop: StaffedShop, { id, start, end, type, ...paging }: Filter): BalanceHistory {
  const { sql, staff } = shop
  const { from, to } = between(start, end)
  const types = JSON.stringify(type ? [type] : Object.values(balanceType))
  const wanted = sql.part`
    entries.member_id = ${id} and entries.create_time >= ${from} and entries.create_time < ${to}
      and entries.type in (select value from json_each(${types}))`
  const { total } = sql.get<{
    total: number
  }>`select count(*) as total from balance_entries as entries where ${wanted}`!
  const rows = (limit: number, offset: number) =>
    sql.all<EntryRow>`
      select entries.id, entries.create_time, entries.type, entries.principal + entries.gift as change, order_sn,
        iif(stores.id = ${staff.store_id}, null, store_name) as elsewhere, recharges.amount as recharged,
        coalesce((select group_concat(distinct coupon_name) from held_coupons join coupons on coupons.id = coupon_id
          where recharge_id = entries.order_id), '') as coupons
      from balance_entries as entries
      join orders on orders.id = entries.order_id
      join stores on stores.id = entries.store_id
      left join recharges on recharges.order_id = entries.order_id
      where ${wanted}
      order by entries.create_time desc, entries.id desc limit ${limit} offset ${offset}`
  const page = paged(paging, total, rows)
  return {
    ...page,
    data: page.data.map((row) => ({
      id: row.id,
      text: row.elsewhere ? `${wordOf(row)}（${row.elsewhere}）` : wordOf(row),
      create_time: row.create_time,
      matters: row.change < 0 ? 2 : 1,
      change_val: toYuan(Math.abs(row.change)),
      type: row.type,
      order_sn: row.order_sn,
      amount: toYuan(row.recharged ?? Math.abs(row.change)),
      coupons: row.coupons,
    })),
    info: infoOf(shop, id),
  }
}

/** A recharge that was taken back counts as if it had never been. */
function infoOf(shop: Shop, id: number) {
  const { total, gift } = shop.sql.get<{ total: number; gift: number }>`
    select coalesce(sum(principal), 0) as total, coalesce(sum(balance_entries.gift), 0) as gift
    from balance_entries join recharges using (order_id) where member_id = ${id}`!
  const text = (fen: number) => toYuan(fen).toFixed(2)
  return { balance: text(balanceOf(shop, id).total), total: text(total), gift_money: text(gift) }
}
