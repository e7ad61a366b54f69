/*
 * Callers for stores and for the groups above them.
 */
import { request } from './post.ts'

export const reqStoreList = request('manager/store/index/')
export const reqStoreView = request('admin/store/view/')
export const reqEditStore = request('manager/store/handle/')
export const reqAddStore = request('admin/store/handle/')

export const reqGroup = request('admin/group/index/')
export const reqAddChain = request('admin/group/handle/')
/**
 * Same path as `reqAddChain`; in one open form both would go out under one number until an answer
 * comes.
 */
export const reqEditChain = request('admin/group/handle/')
export const reqDelChain = request('admin/group/del/')
