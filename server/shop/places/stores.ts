import { level as levels, type PaymentScheme } from '#contract/codes.ts'
import type { Store } from '#contract/stores.ts'
import { nameFrom } from '../names.ts'
import { storesOf } from '../people/accounts.ts'
import { inStore } from '../people/access.ts'
import { keepJobs } from '../people/jobs.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Settings {
  store_name: string
  store_person: string
  store_phone: string
  store_addre: string
  payment_scheme?: PaymentScheme
  subscribe_set: boolean
  vip_mode: boolean
  discount_mode: boolean
}

/** The store in which this person is at work. */
export const storeOf = ({ sql, staff }: StaffedShop) =>
  sql.get<Store>`
    select id, store_name, store_person, store_phone, store_addre, payment_scheme, subscribe_set, vip_mode,
      discount_mode, status
    from stores where id = ${staff.store_id}`!

/** The stores that somebody may set up. */
export const managedStores = (shop: StaffedShop) =>
  storesOf(shop, shop.staff.id).flatMap(({ store_id }) => {
    const there = inStore(shop, store_id, 'edit stores')
    return there ? storeOf(there) : []
  })

export function saveStore(shop: StaffedShop, settings: Settings) {
  const { sql, staff } = shop
  const { store_person, store_phone, store_addre, payment_scheme, subscribe_set, vip_mode, discount_mode } = settings
  const name = nameFrom(settings.store_name, '店铺名称')
  const { store_name } = storeOf(shop)
  if (name !== store_name && sql.get`select 1 from stores where store_name = ${name}`) refuse('已有同名的店铺')
  if (payment_scheme === undefined) refuse('请选择支付顺序')
  sql.run`
    update stores set store_name = ${name}, store_person = ${store_person.trim()}, store_phone = ${store_phone.trim()},
      store_addre = ${store_addre.trim()}, payment_scheme = ${payment_scheme}, subscribe_set = ${Number(subscribe_set)},
      vip_mode = ${Number(vip_mode)}, discount_mode = ${Number(discount_mode)}
    where id = ${staff.store_id}`
}

/**
 * A new store of the same chain. Positions and rights are those of the store that its founder is in, and all who own
 * that one own this one too: each can help the others with a forgotten password.
 */
export function foundStore(shop: StaffedShop, settings: Settings) {
  const { sql, staff, now } = shop
  const { lastInsertRowid: store_id } = sql.run`
    insert into stores (group_id, store_name) select group_id, '' from stores where id = ${staff.store_id}`
  saveStore({ ...shop, staff: { ...staff, store_id } }, settings)

  const models = sql.all<{ id: number }>`
    select id from departments where store_id = ${staff.store_id} and removed = 0 order by id`
  for (const { id: model } of models) {
    const { lastInsertRowid: id } = sql.run`
      insert into departments (store_id, name, type, level, began_as)
      select ${store_id}, name, type, level, began_as from departments where id = ${model}`
    sql.run`insert into grants select ${id}, router from grants where department_id = ${model}`
    sql.run`
      insert into staff (account_id, store_id, department_id, entry_time)
      select account_id, ${store_id}, ${id}, ${now()}
      from staff join accounts on accounts.id = account_id and locked = 0 join departments on departments.id = department_id
      where department_id = ${model} and level >= ${levels.owner}`
  }
  keepJobs(shop)
  return store_id
}
