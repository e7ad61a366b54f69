import type { CodeOf, Labels } from './types.ts'

/** Where a line of an order stands. Returned, refunded and exchanged lines have come to their end. */
export const lineStatus = {
  ordered: 0,
  reserved: 1,
  making: 2,
  served: 3,
  refunded: 4,
  returned: 5,
  waiting: 6,
  urged: 7,
  exchanged: 8,
  gift: 9,
} as const
export type LineStatus = CodeOf<typeof lineStatus>
export const lineStatusLabels: Labels<LineStatus> = {
  0: '已下单',
  1: '已预约',
  2: '制作中',
  3: '已上菜',
  4: '已退款',
  5: '已退菜',
  6: '待起',
  7: '催菜',
  8: '已换菜',
  9: '赠菜',
}

/** What is asked of the kitchen for all dishes of a kind. */
export const kitchenCall = { callUp: 1, urge: 2 } as const

/** What a table of the dining room is doing. */
export const tableStatus = { empty: 0, inUse: 1, toClear: 2, locked: 4 } as const
export type TableStatus = CodeOf<typeof tableStatus>

/** What an order is about. */
export const orderType = { recharge: 1, table: 2, reservation: 4, banquet: 5 } as const
export type OrderType = CodeOf<typeof orderType>

/** What was reserved: a table for some guests, or tables for a banquet. */
export const reservationType = { table: 0, banquet: 1 } as const
export type ReservationType = CodeOf<typeof reservationType>
