/*
 * Pins down `lookOf` for each state of a table on all five tabs, then the rounding of its clock.
 * The time is always passed in, so the results don't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import type { Table } from '#contract/tables.ts'
import { lookOf } from './status-tabs.ts'

const table = (given: object = {}) => ({ status: 0, dishes: 0, ...given }) as Table
const appointed = Date.parse('2027-01-15T14:00:00+08:00')
/**
 * In seconds, as `lookOf` multiplies it by 1000 before it subtracts `now`.
 */
const booked = { appoint_time: appointed / 1000 }
const at = (time: string) => Date.parse(`2027-01-15T${time}+08:00`)

test.for([
  // On the tabs 全部, 空台, 使用中, 待清理 and 预约
  ['free', table(), ['空台', '空台', , , '预约']],
  ['in use', table({ status: 1, dishes: 2 }), ['用餐中', , '用餐中', , ,]],
  ['without an order', table({ status: 1 }), ['待下单', , '待下单', , ,]],
  ['settled', table({ status: 2, dishes: 2 }), ['清台', , , '清台', ,]],
  ['locked', table({ status: 4, booked }), ['锁台', '锁台', '锁台', '锁台', '锁台']],
  ['reserved', table({ booked }), ['预约30分', , , , '预约30分']],
] as const)('a table that is %s shows its state on the tabs where it belongs', ([, shown, labels]) => {
  // `Array.from` turns the holes above into undefined, the answer for a tab where the table
  // doesn't belong. At 13:29:30, 30.5 minutes are left, which floors to 30分.
  expect([0, 1, 2, 3, 4].map((tab) => lookOf(shown, tab, at('13:29:30'))?.label)).toEqual(Array.from(labels))
})

// Exactly on time nothing is left, which is not below zero and so still counts as 预约; 5 minutes 59
// seconds late floors to 5.
test.for([
  ['14:00:00', '预约0分'],
  ['14:05:59', '超时5分'],
] as const)('at %s the clock of a table reserved for 14:00 reads %s', ([time, label]) => {
  expect(lookOf(table({ booked }), 0, at(time))?.label).toBe(label)
})
