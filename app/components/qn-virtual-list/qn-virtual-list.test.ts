/*
 * Tests the list that draws only the rows near its window: that the scroll position follows rows
 * added or removed above, that few rows are drawn, and that a change redraws only the row that
 * reads it. Heights are given in rpx and scroll positions in px, at two to one here.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, reactive } from 'vue'
import QnVirtualList from './qn-virtual-list.vue'

document.documentElement.style.fontSize = '15px'
// Every third row is a heading of half the height. With text of this size 1 rpx is 0.5 px.
const rows = Array.from({ length: 2000 }, (_row, id) => ({ id }))
const height = ({ id }: { id: number }) => (id % 3 ? 200 : 100)

test('a row that is being read stays where it is, whatever comes or goes above it', async () => {
  const list = mount(
    QnVirtualList as never,
    { props: { rows, height: 200 }, slots: { default: () => h('p') } } as never,
  )
  const scroller = list.find('.list')
  // Rows of 200 rpx are 100 px high, so this is 30 px into row 10. One more row above moves it to
  // 1130. Without that one and rows 0 to 3, row 10 is the seventh, at 600 + 30.
  scroller.element.scrollTop = 1030
  await scroller.trigger('scroll')
  await list.setProps({ rows: [{ id: -1 }, ...rows] } as never)
  expect(scroller.element.scrollTop).toBe(1130)
  await list.setProps({ rows: rows.slice(4) } as never)
  expect(scroller.element.scrollTop).toBe(630)
})

test('of 2,000 rows only those around the window are drawn, and each redraws alone', async () => {
  const cart = reactive<Record<number, number>>({})
  // The quantity is read while the row is drawn, which ties `cart[id]` to that row alone.
  const draw = vi.fn(({ row: { id } }: { row: { id: number } }) => h('p', { id: `row${id}` }, cart[id] ?? '-'))
  const reachedBottom = vi.fn()
  const page = mount(
    defineComponent(
      () => () => h(QnVirtualList as never, { rows, height, onBottom: reachedBottom }, { default: draw }),
    ),
    { attachTo: document.body },
  )
  const shown = () => page.findAll('p').map(({ element }) => Number(element.id.slice(3)))
  const list = page.findComponent(QnVirtualList as never) as unknown as { vm: { scrollTo(id: number): void } }
  const scroller = page.find('.list')
  expect(shown()[0]).toBe(0)
  expect(shown().length).toBeLessThan(30)

  // Forgets the first drawing, so that the single call counted below is the one for row 2.
  draw.mockClear()
  cart[2] = 5
  await nextTick()
  expect(draw).toHaveBeenCalledOnce()
  expect(page.find('#row2').text()).toBe('5')

  const before = shown()
  list.vm.scrollTo(3)
  draw.mockClear()
  await scroller.trigger('scroll')
  // Rows that stay in sight are left as they are.
  expect(draw.mock.calls.map(([{ row }]) => row.id).filter((id) => before.includes(id))).toEqual([])

  list.vm.scrollTo(1500)
  await scroller.trigger('scroll')
  // Before row 1500 lie 500 groups of three rows, each 100 + 200 + 200 = 500 rpx, and half of that
  // in px: 125000.
  expect(scroller.element.scrollTop).toBe((500 * 500) / 2)
  expect(shown()).toContain(1500)
  expect(reachedBottom).not.toHaveBeenCalled()
  list.vm.scrollTo(1999)
  await scroller.trigger('scroll')
  expect(shown().at(-1)).toBe(1999)
  expect(reachedBottom).toHaveBeenCalledOnce()
})
