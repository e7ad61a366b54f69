/*
 * Ticks boxes in a small tree and compares which are ticked and what each `change` reports.
 * Headings have no box, so the indexes count people only: 0 to 2 under 前厅, 3 and 4 under 后厨. 甲
 * stands at both 0 and 4.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import QnTree from './qn-tree.vue'
import type { TreeItem } from './tree.ts'

/** Two headings with people under them; one name holds the sign that values are split at. */
function tree(props: { multi: boolean; maxSize?: number }) {
  const person = (id: number, name: string) => ({ id, name, value: `${name}:${id}` })
  const list = reactive<TreeItem[]>([
    { id: 'a', name: '前厅', value: '', hidden: true, child: [person(1, '甲'), person(2, '乙:2'), person(12, '丙')] },
    { id: 'b', name: '后厨', value: '', hidden: true, child: [person(3, '丁'), person(1, '甲')] },
  ])
  const wrapper = mount(QnTree, { props: { list, ...props } })
  const boxes = () => wrapper.findAll('[role=checkbox]')
  return {
    tap: (index: number) => boxes()[index]!.trigger('click'),
    // Turns the boxes into the indexes of those ticked, so that one comparison covers the whole
    // tree.
    ticked: () => boxes().flatMap((box, index) => (box.attributes('aria-checked') === 'true' ? [index] : [])),
    reports: () => wrapper.emitted<[string[]]>('change')?.map(([values]) => values),
  }
}

test('a single choice is the only tick, on every level, and wherever the same person stands', async () => {
  const { tap, ticked, reports } = tree({ multi: false })
  await tap(1)
  await tap(3)
  expect(ticked()).toEqual([3])
  await tap(0)
  // 甲 is tapped under 前厅, and box 4 follows because it has the same id. 丁 loses its tick although
  // it is on another level.
  expect(ticked()).toEqual([0, 4])
  await tap(0)
  expect(ticked()).toEqual([])
  expect(reports()).toEqual([['乙:2:2'], ['丁:3'], ['甲:1'], []])
})

test('each level has its own limit, and a tick taken away makes room', async () => {
  const { tap, ticked, reports } = tree({ multi: true, maxSize: 2 })
  await tap(2)
  await tap(0)
  // 丙 and 甲 already fill the limit of 2, so this tap changes and reports nothing. The next one
  // counts under 后厨, which has its own limit.
  await tap(1)
  await tap(3)
  expect(ticked()).toEqual([0, 2, 3])
  await tap(2)
  await tap(1)
  expect(ticked()).toEqual([0, 1, 3])
  // A report holds the values of the tapped level alone, in the order of the list and not of the
  // taps: 丙 was first, yet 甲 leads.
  expect(reports()).toEqual([['丙:12'], ['甲:1', '丙:12'], ['丁:3'], ['甲:1'], ['甲:1', '乙:2:2']])
})
