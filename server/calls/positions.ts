/*
 * Lists the positions of a shop for staff, optionally by type, and lets those who may edit staff
 * save and delete them. Whatever `deletePosition` returns is joined to the success message.
 */
import type { positions } from '#contract/positions.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { deletePosition, findPosition, positionsOf, savePosition } from '../shop/people/positions.ts'
import { saved, sentence } from '../shop/said.ts'

export const positionCalls: Handlers<typeof positions> = {
  'manager/department/index/': allow('staff', ({ type }, shop) => positionsOf(shop, type)),
  'manager/department/handle/': saves(
    findPosition,
    allow('edit staff', (position, shop) => {
      savePosition(shop, position)
      return saved(position)
    }),
  ),
  'manager/department/del/': allow('edit staff', ({ id }, shop) => sentence('删除成功', deletePosition(shop, id))),
}
