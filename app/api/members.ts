/*
 * Callers for members and their tags; two of the names are aliases of another function here.
 */
import { request } from './post.ts'

export const reqMemberList = request('member/')
export const reqMemberLast = request('member/last/')
export const reqFindMember = request('member/find/')
export const reqMemberInfo = request('member/view/')
export const reqMemberDetail = reqMemberInfo
export const reqAddMember = request('member/handle/')
/**
 * Adding and editing are one function, so within one open form they also share a request number
 * until an answer comes.
 */
export const reqEditMember = reqAddMember
export const reqMemberRechargeHistory = request('member/history/')
export const reqMemberTags = request('manager/tags/index/')
export const reqAddTags = request('tags/handle/')
export const reqTagHandle = request('manager/tags/handle/')
export const reqDelTag = request('manager/tags/del/')
