/*
 * Answers the calls about members, their balance history and the groups they are put into. Finding
 * and viewing both build their reply with memberRecord, but under different rights, and viewing
 * may blank the figures. Groups are changed under 'edit groups', while putting a member into one
 * takes only 'group members'.
 */
import type { members } from '#contract/members.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { deleteTag, findTag, putInGroup, saveTag, tagsOf } from '../shop/members/groups.ts'
import { memberForm, saveMember } from '../shop/members/handling.ts'
import { balanceHistory } from '../shop/members/history.ts'
import { idlePage } from '../shop/members/idle.ts'
import { findMember, memberPage, memberRecord } from '../shop/members/members.ts'
import { pageOf } from '../shop/paging.ts'
import { hashPassword } from '../shop/passwords.ts'
import { may } from '../shop/people/access.ts'
import { refuse } from '../shop/refusal.ts'
import { saved } from '../shop/said.ts'

/** For those who put members into groups, and see no more of them than who they are. */
const nothingSpent = { balance: 0, discount: 0, consume: { num: 0, sum: 0, average: 0 }, coupon_list: [] }

export const memberCalls: Handlers<typeof members> = {
  'member/': allow('list members', (search, shop) => memberPage(shop, search)),
  'member/last/': allow('members', (search, shop) => idlePage(shop, search)),
  'member/find/': allow('find members', ({ phone }, shop) => {
    // Only the check trims: findMember gets the text as typed, and it accepts a full name as well
    // as a phone number.
    if (!phone.trim()) refuse('请输入会员手机号')
    return memberRecord(shop, findMember(shop, phone).id)
  }),
  'member/view/': allow('member files', ({ id }, shop) => {
    const member = memberRecord(shop, id)
    // The zeros are spread last so that they replace the real figures: a balance of 1112.2 is sent
    // as 0, and the name and phone stay.
    return may(shop, 'member balances') ? member : { ...member, ...nothingSpent }
  }),
  'member/handle/': saves(
    memberForm,
    allow(
      'members',
      async ({ pwd }) => (pwd ? hashPassword(pwd) : ''),
      ({ id, pwd: _, ...form }, shop, password) => {
        // The step before has already hashed pwd, and its result arrives as password. The plain
        // pwd is taken out of the form, so it does not reach saveMember.
        saveMember(shop, id, form, password)
        return saved({ id })
      },
    ),
  ),
  'member/history/': allow('members', (filter, shop) => balanceHistory(shop, filter)),

  'manager/tags/index/': allow('group members', (_, shop) =>
    pageOf(tagsOf(shop), { page: 1, pagesize: 10, nopage: true }),
  ),
  'manager/tags/handle/': saves(
    findTag,
    allow('edit groups', (tag, shop) => {
      saveTag(shop, tag)
      return saved(tag)
    }),
  ),
  'manager/tags/del/': allow('edit groups', ({ id }, shop) => {
    // A group that still has members is refused here.
    deleteTag(shop, id)
    return '删除成功'
  }),
  'tags/handle/': allow('group members', ({ user_id, tag_id }, shop) => {
    // A member is in one group at a time, so this replaces the group they were in.
    putInGroup(shop, user_id, tag_id)
    return '添加成功'
  }),
}
