import type { members } from '#contract/members.ts'
import { allow, type Handlers } from '../call.ts'
import { refuse } from '../shop/refusal.ts'
import { findByPhone, memberRecord } from '../shop/members/members.ts'

export const memberCalls: Handlers<typeof members> = {
  'member/find/': allow('find members', ({ phone }, shop) => {
    if (!phone.trim()) refuse('请输入会员手机号')
    return memberRecord(shop, (findByPhone(shop, phone) ?? refuse('没有找到该会员')).id)
  }),
  'member/view/': allow('find members', ({ id }, shop) => memberRecord(shop, id)),
}
