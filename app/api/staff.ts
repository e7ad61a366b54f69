import { request } from './post.ts'

export const reqUserListEmployee = request('account/index/')
export const reqUserList = request('manager/account/index/')
export const reqUserDetail = request('manager/account/view/')
export const reqAddUser = request('manager/account/handle/')
export const reqDelUser = request('manager/account/del/')
export const reqStorePermission = request('manager/account/charge/')
export const reqAllocateTable = request('manager/account/table/')
export const reqSetAllocateTable = request('manager/account/allot')
