import dayjs from 'dayjs'
import { couponType, shelf, stackable, type Stackable } from '#contract/codes.ts'
import { endOfDay } from '../../shop/days.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'

interface Definition {
  name: string
  /** Yuan off, or the dish or category that it gives */
  gives: number | { dish: string } | { category: string }
  from?: number
  superposition?: Stackable
  /** Days after the grant */
  validity?: number
  /** Good for the calendar year, and in its first hours for the guests who came in the one before */
  thisYear?: boolean
  use_interval?: number
  status?: number
  /** May be shared, so nobody has a quota */
  share?: boolean
  /** How many were issued; 0 without limit */
  issued?: number
}

export const coupons = {
  newcomer: { name: '新客满100减10', gives: 10, from: 100, superposition: stackable.together, validity: 30 },
  evening: { name: '晚市满200减30', gives: 30, from: 200, superposition: stackable.together, validity: 60 },
  family: { name: '家宴满500减80', gives: 80, from: 500, superposition: stackable.alone, validity: 90 },
  birthday: { name: '生日减50', gives: 50, superposition: stackable.always, validity: 30 },
  /** Worth so much that a manager has to agree. */
  banquet: { name: '宴会满1000减150', gives: 150, from: 1000, superposition: stackable.alone, validity: 180 },
  cucumber: { name: '拍黄瓜一份', gives: { dish: '蒜香拍黄瓜' }, superposition: stackable.together, validity: 30 },
  coldDish: { name: '凉菜任选一份', gives: { category: '凉菜' }, superposition: stackable.always, thisYear: true },
  nextVisit: {
    name: '下次再来减20',
    gives: 20,
    from: 80,
    superposition: stackable.together,
    validity: 30,
    use_interval: 1,
  },
  summer: {
    name: '去年夏日满减',
    gives: 15,
    from: 100,
    superposition: stackable.together,
    validity: 30,
    status: shelf.off,
  },
  friends: { name: '老带新满150减25', gives: 25, from: 150, validity: 30, share: true, issued: 200 },
} satisfies Record<string, Definition>

/** How many of each the people of the front hall may hand out. */
const quotas: [username: string, each: number][] = [
  ['fuwuyuan', 20],
  ['huangli', 20],
  ['shouyin', 40],
  ['jingli', 100],
  ['laoban', 20],
]

export function seedCoupons(shop: Shop, { restaurant }: Demo) {
  const { sql, now } = shop
  const first = dayjs.unix(now()).subtract(1, 'day').startOf('year').unix()
  const last = endOfDay(dayjs.unix(now()).endOf('year'))
  const idOf = (gives: Definition['gives'], kind: 'dish' | 'category') => {
    const name = typeof gives === 'object' && kind in gives ? Object.values(gives)[0]! : undefined
    if (!name) return null
    const row =
      kind === 'dish'
        ? sql.get<{ id: number }>`select id from dishes where store_id = ${restaurant} and name = ${name}`
        : sql.get<{ id: number }>`select id from categories where store_id = ${restaurant} and name = ${name}`
    return row!.id
  }

  for (const coupon of Object.values<Definition>(coupons)) {
    const {
      name,
      gives,
      from = 0,
      superposition = stackable.alone,
      validity = 0,
      use_interval = 0,
      status = shelf.on,
      share = false,
      issued = 500,
    } = coupon
    const amount = typeof gives === 'number' ? gives * 100 : 0
    const { lastInsertRowid: id } = sql.run`
      insert into coupons (store_id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size,
        use_interval, validity_type, validity, use_start_time, use_end_time, status, dishes_id, class_id, share,
        create_time)
      values (${restaurant}, ${name}, ${amount ? couponType.amount : couponType.dish}, ${amount}, ${from * 100}, ${superposition}, ${issued},
        ${use_interval}, ${coupon.thisYear ? 1 : 0}, ${validity}, ${coupon.thisYear ? first : 0},
        ${coupon.thisYear ? last : 0}, ${status}, ${idOf(gives, 'dish')}, ${idOf(gives, 'category')}, ${Number(share)},
        ${now() - 400 * 24 * 3600})`
    for (const [username, each] of share ? [] : quotas)
      sql.run`
        insert into coupon_quotas (coupon_id, employee_id, num)
        select ${id}, id, ${each} from accounts where username = ${username}`
  }
}
