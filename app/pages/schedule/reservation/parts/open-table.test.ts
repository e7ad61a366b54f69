/*
 * Mounts the sheet once and opens it for several tables in a row, to show that its inputs follow
 * the banquet's order_sn and not the table.
 */
import { mount } from '@vue/test-utils'
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import type { Table } from '#contract/tables.ts'
import OpenTable from './open-table.vue'

test('what is noted for a banquet goes with it to another table, and to no other banquet', async () => {
  const sheet = mount(OpenTable, { attachTo: document.body })
  const at = (name: string, order_sn: string) =>
    ({ name, booked: { order_sn, type: 1, people: 3, standard: 888 } }) as unknown as Table
  const noted = async (table: Table) => {
    sheet.vm.open(table)
    await nextTick()
    return sheet.findAll('input').map(({ element }) => element.value)
  }
  await noted(at('V01', '1'))
  const [tables, remark] = sheet.findAll('input')
  await tables!.setValue('12')
  await remark!.setValue('花生过敏')
  // The same order at V02 keeps both notes; order 2 at that same table starts with blank inputs.
  expect([await noted(at('V02', '1')), await noted(at('V02', '2'))]).toEqual([
    ['12', '花生过敏'],
    ['', ''],
  ])
})
