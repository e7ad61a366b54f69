import dayjs from 'dayjs'
import { card } from '#contract/codes.ts'
import type { CheckedOf } from '#contract/index.ts'
import type { members } from '#contract/members.ts'
import { nameFrom } from '../names.ts'
import { may } from '../people/access.ts'
import { phoneFrom } from '../people/accounts.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { balanceOf } from './balance.ts'
import { goodCoupons } from './held-coupons.ts'
import { findTag } from './groups.ts'
import { findByPhone } from './members.ts'
import { isNewcomer } from './recharge-offers.ts'

/** What the form of a member sends, but for whose it is and their password. */
type MemberForm = Omit<CheckedOf<(typeof members)['member/handle/']>, 'id' | 'pwd'>

/** A member as their form would send them. */
export const memberForm = ({ sql }: Shop, id: number) =>
  sql.get<{
    id: number
    nickname: string
    phone: string
    sex: number
    birthday: string
    level: number
    grouping: number
    pwd: string
  }>`
    select id, nickname, phone, sex, birthday, level, group_id as grouping, '' as pwd
    from members where id = ${id}` ?? refuseGone('会员', '不在本店')

/** Adds a member, or changes one. `password` is hashed, and empty if it stays as it is. */
export function saveMember(shop: StaffedShop, id: number, form: MemberForm, password: string) {
  const { sql, staff, now } = shop
  const { sex = 1, level = card.plain, grouping = 0 } = form
  const nickname = nameFrom(form.nickname, '会员姓名')
  const phone = phoneFrom(form.phone)
  const held = id ? memberForm(shop, id) : undefined
  if (phone !== held?.phone) ensureMayHave(shop, id, phone)
  if (grouping) findTag(shop, grouping)
  const birthday = form.birthday.replaceAll('-0', '-')
  if (birthday && birthday !== held?.birthday && dayjs(birthday).unix() > now()) refuse('生日不能晚于今天')

  if (id)
    sql.run`
      update members
      set nickname = ${nickname}, phone = ${phone}, sex = ${sex}, birthday = ${birthday}, level = ${level},
        group_id = ${grouping}, password = iif(${password} = '', password, ${password})
      where id = ${id}`
  else
    sql.run`
      insert into members
        (nickname, phone, sex, birthday, level, group_id, password, introducer_id, store_id, create_time)
      values (${nickname}, ${phone}, ${sex}, ${birthday}, ${level}, ${grouping}, ${password}, ${staff.id},
        ${staff.store_id}, ${now()})`
}

/**
 * Whoever holds the phone gets the codes that open the balance, and the coupons. A regular whose file had another
 * number could be entered anew, and would get the gifts for newcomers once more.
 */
function ensureMayHave(shop: StaffedShop, id: number, phone: string) {
  const other = findByPhone(shop, phone)
  if (other) refuse(`该手机号已属于会员${other.nickname}`)
  if (!id || may(shop, 'manager')) return
  if (balanceOf(shop, id).total > 0) refuse('该会员有余额，请管理人员改手机号')
  if (goodCoupons(shop, id).length) refuse('该会员有优惠券，请管理人员改手机号')
  if (!isNewcomer(shop, id)) refuse('该会员消费过，请管理人员改手机号')
}
