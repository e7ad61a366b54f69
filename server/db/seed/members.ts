import { grantCoupon } from '../../shop/marketing/granting.ts'
import { completeRecharge } from '../../shop/payments/recharge.ts'
import { newRecharge } from '../../shop/payments/selling-recharges.ts'
import { activityType, paymentType, shelf } from '#contract/codes.ts'
import { addPayment } from '../../shop/payments/ledger.ts'
import type { Shop, StaffedShop } from '../../shop/shop.ts'
import { coupons } from './coupons.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

const surnames = '王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗'
/** Women's and men's names in turn. */
const names = ['雅琴', '建华', '梦洁', '思远', '晓燕', '国强', '玉兰', '建国', '佳怡', '志明', '丽娟', '文博']

/** Yuan, except where `pay` counts meals and `off` percent. */
interface Offer {
  name: string
  pay: number
  gift?: number
  off?: number
  ofMeal?: boolean
  range?: number[]
  status?: number
  coupons?: { name: string }[]
  bonus?: number
  /** Percent for who sells it */
  ratio?: number
}

const offers: Offer[] = [
  { name: '充500送50', pay: 500, gift: 50, ratio: 1 },
  { name: '充1000送150', pay: 1000, gift: 150, coupons: [coupons.evening], ratio: 1.5 },
  { name: '充3000送600', pay: 3000, gift: 600, coupons: [coupons.family, coupons.birthday], bonus: 20, ratio: 2 },
  { name: '新会员首充礼', pay: 200, gift: 40, range: [0], coupons: [coupons.newcomer] },
  { name: '充2倍餐费减20%', pay: 2, off: 20, ofMeal: true, coupons: [coupons.nextVisit], ratio: 1 },
  { name: '充800当餐立减60', pay: 800, off: 60, ratio: 1 },
  { name: '去年店庆充值', pay: 888, gift: 188, status: 1 },
]

const memberCount = 120

/** Regular guests with the balances they paid in, and the offers that brought them to it. */
export function seedMembers(shop: Shop, { restaurant }: Demo) {
  addOffers(shop, restaurant)
  const { sql } = shop
  let clock = 0
  const at = () => clock
  const sellers = ['shouyin', 'fuwuyuan', 'jingli', 'huangli'].map((name) => personOf(shop, name, restaurant, at))
  const manager = personOf(shop, 'jingli', restaurant, at)
  const kinds = sql.all<{ id: number }>`
    select id from coupons where store_id = ${restaurant} and status = ${shelf.on} and not share order by id`

  for (let number = 0; number < memberCount; number++) {
    clock = shop.now() - Math.round((380 - number * 3.1) * 24 * 3600)
    const nickname = surnames[number % surnames.length]! + names[(number * 5) % names.length]!
    const { lastInsertRowid: id } = sql.run`
      insert into members (nickname, phone, sex, birthday, create_time, store_id, introducer_id, sharer_id)
      values (${nickname}, ${String(10000001001 + number)}, ${number % 2}, ${birthday(number)}, ${clock}, ${restaurant},
        ${number % 7 === 5 ? null : sellers[number % 4]!.staff.id}, ${number % 10 === 9 ? 1 : null})`
    // Two of three have stored value; every sixth came back for more.
    if (number % 3 !== 2) recharge(sellers[number % 4]!, id, number % 5)
    clock = shop.now() - (number % 20) * 24 * 3600
    if (number % 6 === 0) recharge(sellers[number % 4]!, id, (number / 6) % 3)
    if (number % 4 === 0) grantCoupon(manager, kinds[(number / 4) % kinds.length]!.id, id)
  }
  // One who holds them all, to try them out with.
  clock = shop.now() - 2 * 24 * 3600
  for (const { id } of kinds) grantCoupon(manager, id, 1)
}

const birthday = (number: number) => `${1962 + ((number * 11) % 42)}-${1 + (number % 12)}-${1 + ((number * 5) % 28)}`

function addOffers({ sql, now }: Shop, store: number) {
  for (const offer of offers) {
    const {
      name,
      pay,
      gift = 0,
      off = 0,
      ofMeal,
      range = [0, 1, 2, 3],
      status = shelf.on,
      bonus = 0,
      ratio = 0,
    } = offer
    const { lastInsertRowid: id } = sql.run`
      insert into activities (store_id, name, type, range, pay_sum, gift_sum, double_recharge, offset_sum, status,
        bonus_employee, ratio_employee, bonus_sharer, create_time)
      values (${store}, ${name}, ${off ? activityType.meal : activityType.gift}, ${JSON.stringify(range)}, ${pay * 100}, ${gift * 100},
        ${ofMeal ? 1 : 0}, ${off * 100}, ${status}, ${bonus * 100}, ${ratio * 100}, ${bonus * 50},
        ${now() - 390 * 24 * 3600})`
    for (const coupon of offer.coupons ?? [])
      sql.run`
        insert into activity_coupons (activity_id, coupon_id, num)
        select ${id}, id, 1 from coupons where store_id = ${store} and coupon_name = ${coupon.name}`
  }
}

/** The first three offers, or an amount of the member's own choice. */
function recharge(seller: StaffedShop, user_id: number, choice: number) {
  const offer = offers[choice]!.gift && choice < 3 ? offers[choice]! : undefined
  const { id: activity_id = 0 } = offer
    ? seller.sql.get<{ id: number }>`select id from activities where name = ${offer.name}`!
    : {}
  const sum = (offer?.pay ?? 300) * 100
  const order = newRecharge(seller, { user_id, activity_id, sum, remark: '', consume_sn: '', checkout: false })
  addPayment(seller, order, { type: paymentType.scan, amount: sum })
  completeRecharge(seller, order)
}
