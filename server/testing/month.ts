import dayjs from 'dayjs'
import { vi } from 'vitest'
import type { BodyOf, Calls } from '#contract/index.ts'
import { checkoutTable, customer } from './checkout.ts'
import { testShop } from '../testing.ts'

/** The middle of a month in which nothing was sold yet, and nobody has any terms */
export function quietMonth(begins = '2027-04-15 12:00') {
  vi.setSystemTime(begins)
  const base = testShop()
  const { shop, phone } = base
  const { sql } = shop
  let clock = shop.now()
  shop.now = () => clock++
  sql.run`delete from performance_terms`
  sql.run`delete from earnings`
  sql.run`delete from served_tables`
  const owner = phone('laoban')
  const idOf = (table: 'departments' | 'stalls', name: string) =>
    (table === 'stalls'
      ? sql.get<{ id: number }>`select id from stalls where name = ${name} and store_id = 1`
      : sql.get<{ id: number }>`select id from departments where name = ${name} and store_id = 1`)!.id
  /** At once, or from a later moment on */
  const agree = async (rule: Partial<BodyOf<Calls['admin/performance/handle/']>>, start_time: 0 | string = 0) => {
    await owner.call('admin/performance/handle/', { is_global: 0, type: 0, rules: {}, ...rule })
    const { id } = sql.get<{ id: number }>`select max(id) as id from performance_rules`!
    const start = () => owner.call('admin/performance/enable/', { id, start_time })
    // Whoever is asked whether they mean it does.
    return { id, said: await start().catch(start) }
  }
  const tables = sql.all<{ name: string }>`select name from tables where store_id = 1 and order_id is null`
  const serve = async (dishes: Record<string, number>, seller = 'fuwuyuan') => {
    const meal = await checkoutTable({ base, seller, table: tables.pop()!.name })
    await meal.order(dishes)
    await meal.pay(customer.pays)
    await meal.checkout()
    return meal
  }
  /** The first of its dishes is returned, and a manager agrees. */
  const sendBack = async ({ cashier, view }: Pick<Awaited<ReturnType<typeof serve>>, 'cashier' | 'view'>) => {
    await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
    const [request] = (await owner.call('manager/authorization/index/', {})).data
    await owner.call('manager/authorization/approve/', { id: request!.id })
  }
  const earned = async (name: string) => (await phone(name).call('my/salary/', { type: 2 })).bar.bonus
  /** Time goes on from there. */
  const comes = (moment: string) => void (clock = dayjs(moment).unix())
  return { ...base, owner, idOf, agree, serve, sendBack, earned, comes }
}
export const percent = (bonus: number) => ({ bonus, ratio: 1 }) as const
export const yuan = (bonus: number) => ({ bonus, ratio: 0 }) as const
