/*
 * Callers for the store's people and their accounts. `request` knows a reply by its path alone, so
 * the two lists are cast to an interface that also looks at the filter: with `nopage: 1` an array,
 * otherwise a page.
 */
import type { BodyOf, Calls } from '#contract/index.ts'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import type { Account } from '#contract/staff.ts'
import { request } from './post.ts'

type StaffFilter = BodyOf<Calls['account/index/']>

/** A page of the store's people; with `nopage` all of them at once. */
interface ListPeople {
  /**
   * The narrower filter comes first, because the general overload would accept it too and promise
   * a page.
   */
  (filter: StaffFilter & { nopage: 1 }): Promise<ApiReply<Account[]>>
  (filter: StaffFilter): Promise<ApiReply<PagedList<Account>>>
}

export const reqUserListEmployee = request('account/index/') as ListPeople
export const reqUserList = request('manager/account/index/') as ListPeople
export const reqUserDetail = request('manager/account/view/')
export const reqUserDetailEmployee = request('account/view/')
export const reqAddUser = request('manager/account/handle/')
export const reqDelUser = request('manager/account/del/')
export const reqStorePermission = request('manager/account/charge/')
export const reqAllocateTable = request('manager/account/table/')
/**
 * Has no closing slash; the path is sent and signed exactly as written here.
 */
export const reqSetAllocateTable = request('manager/account/allot')
