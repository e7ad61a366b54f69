/*
 * Ties the access paths to typed functions; making them sends nothing, calling one does.
 */
import { request } from './post.ts'

export const reqAccessAddress = request('super/access/index/')
export const reqAccessAll = request('admin/access/index/')
export const reqMyAccess = request('user/access/')
export const reqAccess = request('admin/access/view/')
export const reqAllocateAccess = request('admin/access/handle/')
