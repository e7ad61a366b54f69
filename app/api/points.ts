/*
 * Callers for points: their categories, the rules they are given by, the points themselves, and
 * the manager's share of both. Reading the points and handling them are separate paths, so a page
 * that changes points has to ask for the list again.
 */
import { request } from './post.ts'

export const reqPointCategories = request('manager/pointscategory/index/')
export const reqEditPointCategory = request('manager/pointscategory/handle/')
export const reqDelPointCategory = request('manager/pointscategory/del/')

export const reqPointList = request('manager/pointsrules/index/')
export const reqEditPoint = request('manager/pointsrules/handle/')
export const reqDeleteRule = request('manager/pointsrules/del/')
export const reqRulesExplain = request('points/explain/')
/**
 * A different call from `reqRulesExplain`, though both paths end in `explain/`.
 */
export const reqSetRules = request('manager/pointsrules/explain/')

export const reqPointsList = request('points/index/')
export const reqPersonPoints = request('points/person/')
export const reqPoints = request('my/points/')
export const reqPointsHandle = request('manager/points/handle/')

export const reqManagerPointsView = request('manager/pointsrules/managerview/')
export const reqManagerPointsSet = request('manager/pointsrules/manager/')
export const reqManagerPoints = request('manager/points/manager/')
export const reqManagerPointsDetail = request('manager/points/getmanager/')
