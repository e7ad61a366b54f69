import { creditStatus, paymentType, type CreditStatus } from '#contract/codes.ts'
import type { OnAccountCustomer, OnAccountOrder } from '#contract/credit.ts'
import { checkDiscount } from '../discount.ts'
import type { Period } from '../figures/periods.ts'
import { digits, toYuan, yuanText } from '../money.ts'
import { nameFrom } from '../names.ts'
import type { OrderRow } from '../orders/orders.ts'
import { paged, type Paging } from '../paging.ts'
import { phoneFrom } from '../people/accounts.ts'
import { due } from '../payments/due.ts'
import { addPayment } from '../payments/ledger.ts'
import { settle } from '../payments/settlement.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Customer {
  id: number
  name: string
  mobile: string
  limits: number
  discount: number
  status: CreditStatus
  create_time: number
}

const findCustomer = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Customer>`
    select id, name, mobile, limits, discount, status, create_time from credit_customers
    where id = ${id} and store_id = ${staff.store_id} and removed = 0` ?? refuseGone('挂账人')

interface Wanted {
  id?: number | null
  name: string
  mobile: string
  /** fen */
  limits?: number
  /** percent */
  discount?: number
  status: CreditStatus
}

export function customerForm(shop: StaffedShop, id: number) {
  const { limits, discount, ...customer } = findCustomer(shop, id)
  return { ...customer, limits: toYuan(limits), discount: discount / 100 || '' }
}

/** Somebody who is entered again, by the same name and number, is the customer they were. Tells whether they are new. */
export function saveCustomer(shop: StaffedShop, { status, ...wanted }: Wanted) {
  const { sql, now, staff } = shop
  const name = nameFrom(wanted.name, '挂账人姓名')
  const mobile = phoneFrom(wanted.mobile)
  const limits = wanted.limits ?? refuse('请输入额度')
  const known = sql.get<Pick<Customer, 'id' | 'name' | 'discount'>>`
    select id, name, discount from credit_customers
    where store_id = ${staff.store_id} and mobile = ${mobile} and removed = 0 and id <> ${wanted.id ?? 0}`
  if (known && (wanted.id || known.name !== name)) refuse(`该手机号已登记过挂账人${known.name}`)
  const discount = wanted.discount === undefined ? (known?.discount ?? 10_000) : Math.round(wanted.discount * 100)
  checkDiscount(discount)
  const id = wanted.id || known?.id
  if (id)
    sql.run`
      update credit_customers
      set name = ${name}, mobile = ${mobile}, limits = ${limits}, discount = ${discount}, status = ${status}
      where id = ${id}`
  else
    sql.run`
      insert into credit_customers (store_id, name, mobile, limits, discount, status, create_time)
      values (${staff.store_id}, ${name}, ${mobile}, ${limits}, ${discount}, ${status}, ${now()})`
  return !id
}

export function removeCustomer(shop: StaffedShop, id: number) {
  findCustomer(shop, id)
  const { sum } = owedBy(shop, id)
  if (sum > 0) refuse(`该挂账人还有${yuanText(sum)}未结清，可先关闭挂账权限`)
  shop.sql.run`update credit_customers set removed = 1 where id = ${id}`
}

/**
 * Closes an order that its guests pay later, if their customer may still owe so much. No page asks for
 * it: such orders are in the demo alone.
 */
export function putOnAccount(shop: StaffedShop, order: OrderRow, customer_id: number) {
  const { sql } = shop
  const { status, limits, discount } = findCustomer(shop, customer_id)
  if (status !== creditStatus.enabled) refuse('该挂账人的挂账权限已关闭')
  const { due: bill } = due(shop, order.id)
  const sum = Math.round((bill * discount) / 10_000)
  if (owedBy(shop, customer_id).sum + sum > limits) refuse('超出该挂账人的额度')
  sql.run`insert into credit_orders (order_id, customer_id) values (${order.id}, ${customer_id})`
  addPayment(shop, order, { type: paymentType.account, amount: sum })
  if (bill > sum) addPayment(shop, order, { type: paymentType.rounding, amount: bill - sum })
  settle(shop, order)
}

const ever: Period = { from: 0, to: Number.MAX_SAFE_INTEGER }

/** Orders on account, and what is owed of them in fen: by one customer, or with 0 by all. */
export const owedBy = ({ sql, staff }: StaffedShop, customer_id: number, { from, to } = ever) =>
  sql.get<{ count: number; sum: number }>`
    select count(distinct orders.id) as count, coalesce(sum(amount), 0) as sum
    from credit_orders
    join orders on orders.id = credit_orders.order_id
    join received_and_rounded as payments on payments.order_id = orders.id and payments.type = ${paymentType.account}
    where store_id = ${staff.store_id} and ${customer_id} in (0, customer_id)
      and counted_time >= ${from} and counted_time < ${to}`!

export function customersOf(shop: StaffedShop, period: Period, paging: Paging) {
  const { sql, staff } = shop
  const known = sql.part`credit_customers where store_id = ${staff.store_id} and removed = 0`
  const { people } = sql.get<{ people: number }>`select count(*) as people from ${known}`!
  const { count, sum } = owedBy(shop, 0, period)
  const list = paged(paging, people, (limit, offset) =>
    sql.all<Customer>`
      select id, name, mobile, limits, discount, status, create_time from ${known}
      order by create_time desc, id desc limit ${limit} offset ${offset}`.map(
      ({ limits, discount, ...customer }): OnAccountCustomer => ({
        ...customer,
        limits: digits(limits),
        discount: digits(discount),
      }),
    ),
  )
  return { ...list, num: { count, sum: toYuan(sum), people } }
}

export function ordersOnAccount(shop: StaffedShop, customer_id: number, period: Period, paging: Paging) {
  const { id } = findCustomer(shop, customer_id)
  const { count, sum } = owedBy(shop, id, period)
  const list = paged(paging, count, (limit, offset) =>
    shop.sql.all<Omit<OnAccountOrder, 'sum'> & { sum: number }>`
      select orders.id, order_sn, coalesce(tables.name, '') as "table", coalesce(table_id, 0) as room_id,
        accounts.name as employee_name, counted_time as create_time,
        (select sum(amount) from received_and_rounded as payments
          where payments.order_id = orders.id and payments.type = ${paymentType.account}) as sum
      from credit_orders
      join orders on orders.id = credit_orders.order_id
      join accounts on accounts.id = orders.employee_id
      left join tables on tables.id = table_id
      where customer_id = ${id} and counted_time >= ${period.from} and counted_time < ${period.to}
      order by counted_time desc, orders.id desc limit ${limit} offset ${offset}`.map((order) => ({
      ...order,
      sum: digits(order.sum),
    })),
  )
  return { ...list, num: { count, sum: toYuan(sum) } }
}
