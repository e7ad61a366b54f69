import type { CodeOf, Labels } from './types.ts'

/** Part of the house that a position belongs to. */
export const departmentType = { hall: 0, kitchen: 1, office: 2 } as const
export type DepartmentType = CodeOf<typeof departmentType>
export const departmentLabels: Labels<DepartmentType> = { 0: '前厅', 1: '后厨', 2: '后勤' }

/** Whether a store is in business. */
export const storeStatus = { closed: 0, open: 1 } as const

/** When guests pay: after eating, or with each order. */
export const paymentScheme = { after: 0, first: 1 } as const
export type PaymentScheme = CodeOf<typeof paymentScheme>
export const paymentSchemeLabels: Labels<PaymentScheme> = { 0: '先吃后付', 1: '先付后吃' }

/** Whether a station's people have a base pay. */
export const salaryModel = { without: 0, with: 1 } as const
export type SalaryModel = CodeOf<typeof salaryModel>
export const salaryModelLabels: Labels<SalaryModel> = { 1: '有底薪', 0: '无底薪' }

/** How far somebody's word reaches: staff, a manager, and the owner, who may also add stores. */
export const level = { staff: 0, manager: 1, owner: 3 } as const

/** What a colleague needs a manager's authorization for, and how that was answered. */
export const authorizationType = { dishReturn: 0, reverseCheckout: 1, rechargeRefund: 2, discount: 3 } as const
export type AuthorizationType = CodeOf<typeof authorizationType>
export const authorizationStatus = { waiting: 0, approved: 1, failed: 2, rejected: 3 } as const
export type AuthorizationStatus = CodeOf<typeof authorizationStatus>

/** How far somebody has read a document of the handbook. */
export const progress = { unread: 0, begun: 1, finished: 100 } as const
export type Progress = CodeOf<typeof progress>
export const progressLabels: Labels<Progress> = { 0: '未浏览', 1: '进行中', 100: '已完成' }

/** Which way points of staff go. */
export const pointsType = { deduct: 0, add: 1 } as const
export type PointsType = CodeOf<typeof pointsType>

/** Whether an apprentice has learnt a dish. */
export const passed = { no: 0, yes: 1 } as const
export type Passed = CodeOf<typeof passed>
