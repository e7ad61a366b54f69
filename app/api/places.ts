/*
 * Callers for setting up areas, tables and stalls. For all three, adding and editing share one
 * `handle/` path.
 */
import { request } from './post.ts'

export const reqAreaList = request('manager/area/index/')
export const reqAddArea = request('manager/area/handle/')
/**
 * Unanswered calls are remembered one per path, so outside a form an edit sent after a lost
 * addition takes its place there, and the addition's number is forgotten.
 */
export const reqEditArea = request('manager/area/handle/')
export const reqDelArea = request('manager/area/del/')

/** The tables as they are set up; `api/tables.ts` has those of the table map. */
export const reqTableList = request('manager/table/index/')
export const reqAddTable = request('manager/table/handle/')
export const reqEditTable = request('manager/table/handle/')
export const reqDelTable = request('manager/table/del/')

export const reqStallsList = request('manager/stalls/index/')
export const reqAddStall = request('manager/stalls/handle/')
export const reqEditStall = request('manager/stalls/handle/')
export const reqDelStalls = request('manager/stalls/del/')
