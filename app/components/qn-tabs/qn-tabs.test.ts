/*
 * Checks what the tabs report: `change` carries the new index and the one before, `tabsTap` the
 * index and its item. Index -1 stands for "全部" or for no tab yet.
 */
import { mount } from '@vue/test-utils'
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import QnTabs from './qn-tabs.vue'

const list = [{ name: '大厅' }, { name: '包间' }, { name: '露台' }]

// Each row gives the props, the tab selected at first and the changes emitted. Beginning at "全部"
// emits none, as the index is -1 before and after; a `current` given as text comes back as a
// number.
test.each([
  [{}, '大厅', [[0, -1]]],
  [{ hasAll: true }, '全部', undefined],
  [{ current: '2' }, '露台', [[2, -1]]],
  [{ hasAll: true, current: 1 }, '包间', [[1, -1]]],
])('with %j the page learns which tab it begins with', async (props, name, changes) => {
  const tabs = mount(QnTabs, { props: { list, ...props } })
  await nextTick()
  expect(tabs.get('[aria-selected=true]').text()).toBe(name)
  expect(tabs.emitted('change')).toEqual(changes)
})

test('every tap is told, a change only when there is one', async () => {
  const tabs = mount(QnTabs, { props: { list, hasAllEdit: true } })
  const tap = (selector: string) => tabs.get(selector).trigger('click')
  await tap('[role=tab]:last-child')
  await tap('[role=tab]:last-child')
  await tap('[aria-label=编辑]')
  expect(tabs.emitted('tabsTap')).toEqual([
    [2, list[2]],
    [2, list[2]],
    [-1, undefined],
  ])
  expect(tabs.emitted('change')).toEqual([
    [2, -1],
    [-1, 2],
  ])

  await tabs.setProps({ disabled: true })
  await tap('[aria-label=编辑]')
  // While disabled, the edit button still reports `tabsEdit`, but no further tap.
  expect(tabs.emitted('tabsEdit')).toHaveLength(2)
  expect(tabs.emitted('tabsTap')).toHaveLength(3)
})
