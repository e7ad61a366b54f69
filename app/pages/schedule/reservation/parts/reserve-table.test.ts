/*
 * Mounts one ReserveTable and opens it three times in a row, for free and reserved tables in
 * alternating order, so that whatever one opening leaves behind would show up in the next. The api
 * module is mocked and answers with a single standard.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import type { Table } from '#contract/tables.ts'
import ReserveTable from './reserve-table.vue'

vi.mock('#app/api/tables.ts', () => ({
  reqFrontDinnerIndex: async () => ({ code: 0, data: [{ id: 7, name: '喜宴', price: 888, unit: '桌' }] }),
}))

const shared = { name: '周女士', phone: '10000000123', date: '2027-01-15', time: '18:00', desc: '', book_type: 0 }
/**
 * Its standard, 寿宴, differs from the mocked 喜宴, so the row 餐标寿宴 can only come from the booking.
 */
const agreed = { ...shared, type: 1, standard_name: '寿宴', standard: 666, people: 3, prepare_number: 1 }
const sheets = { free: { name: 'V01' }, reserved: { name: 'V02', booked: agreed } }

test.for([
  ['free', 'reserved', 'free'],
  ['reserved', 'free', 'reserved'],
] as const)('the one sheet of a day reserves tables and shows what was agreed: %s, %s, %s', async (order) => {
  const sheet = mount(ReserveTable, { attachTo: document.body, global: { plugins: [createPinia()] } })
  const rows = () => sheet.findAll('.row').map((row) => row.text())
  for (const kind of order) {
    sheet.vm.open(sheets[kind] as unknown as Table, {}, kind === 'reserved')
    // The rows are read only once pending promises, such as the mocked reply, have settled.
    await flushPromises()
    if (kind === 'reserved') {
      expect(rows()).toContain('餐标寿宴')
      continue
    }
    expect(rows()).toContain('是否预点菜品是否')
    const [, banquet] = sheet.findAll('[role=radio]')
    await banquet!.trigger('click')
    expect(rows()).toContain('餐标选择')
  }
  sheet.unmount()
})
