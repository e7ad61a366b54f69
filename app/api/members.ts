import { request } from './post.ts'

export const reqFindMember = request('member/find/')
export const reqMemberInfo = request('member/view/')
