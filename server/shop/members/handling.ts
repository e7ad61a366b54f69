import { card, level } from '#contract/codes.ts'
import type { CheckedOf } from '#contract/index.ts'
import type { members } from '#contract/members.ts'
import { nameFrom } from '../names.ts'
import { phoneFrom } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { balanceOf } from './balance.ts'
import { findTag } from './groups.ts'
import { findByPhone } from './members.ts'

/** What the form of a member sends, but for whose it is and their password. */
type MemberForm = Omit<CheckedOf<(typeof members)['member/handle/']>, 'id' | 'pwd'>

interface Held {
  nickname: string
  phone: string
  sex: number
  birthday: string
  level: number
  group_id: number
}
const nobody: Held = { nickname: '', phone: '', sex: 0, birthday: '', level: card.plain, group_id: 0 }

/** Adds a member, or writes what was sent of one. `password` is hashed, and empty if it stays as it is. */
export function saveMember(shop: StaffedShop, id: number, form: MemberForm, password: string) {
  const { sql, staff, now } = shop
  const held = id ? findHeld(shop, id) : nobody
  const nickname = nameFrom(form.nickname ?? held.nickname, '会员姓名')
  const phone = phoneFrom(form.phone ?? held.phone)
  if (phone !== held.phone) ensureMayHave(shop, id, phone)
  if (form.grouping) findTag(shop, form.grouping)
  const { sex = held.sex, level = held.level, grouping = held.group_id } = form
  const birthday = (form.birthday ?? held.birthday).replaceAll('-0', '-')

  if (id)
    sql.run`
      update members
      set nickname = ${nickname}, phone = ${phone}, sex = ${sex}, birthday = ${birthday}, level = ${level},
        group_id = ${grouping}, password = iif(${password} = '', password, ${password})
      where id = ${id}`
  else
    sql.run`
      insert into members
        (nickname, phone, sex, birthday, level, group_id, password, introducer_id, create_time)
      values (${nickname}, ${phone}, ${sex}, ${birthday}, ${level}, ${grouping}, ${password}, ${staff.id}, ${now()})`
}

const findHeld = ({ sql }: Shop, id: number) =>
  sql.get<Held>`select nickname, phone, sex, birthday, level, group_id from members where id = ${id}` ??
  refuse('没有找到该会员')

/** Whoever holds the phone gets the codes that open the balance. */
function ensureMayHave(shop: StaffedShop, id: number, phone: string) {
  const other = findByPhone(shop, phone)
  if (other) refuse(`该手机号已属于会员${other.nickname}`)
  if (id && shop.staff.level < level.manager && balanceOf(shop, id).total > 0)
    refuse('该会员还有余额，手机号只能由管理人员修改')
}
