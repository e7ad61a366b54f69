/*
 * Scrolls a list of pretended size and counts how often it asks for more, depending on its
 * position and status.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import QnScrollview from './qn-scrollview.vue'

type Props = InstanceType<typeof QnScrollview>['$props']

/** A list of 1000 px in a window of 200. */
function list(props: Props) {
  const view = mount(QnScrollview, { props })
  const box = view.element as HTMLElement
  // Heights are set by hand, so that no layout is needed; `scrollHeight` stays writable for
  // `grow`.
  Object.defineProperties(box, { scrollHeight: { value: 1000, writable: true }, clientHeight: { value: 200 } })
  return {
    view,
    grow: () => Object.assign(box, { scrollHeight: 2000 }),
    async scrollTo(top: number) {
      box.scrollTop = top
      await view.trigger('scroll')
    },
    asked: () => [view.emitted('loadmore')?.length ?? 0, view.emitted('scrollToLower')?.length ?? 0],
  }
}

test('the end of the list asks for the next page once, however long the finger goes on', async () => {
  const { view, grow, scrollTo, asked } = list({ loadMore: true })
  await scrollTo(500)
  expect(asked()).toEqual([0, 0])
  // 790 + 200 is 10 px short of the end and already counts as reaching it; going on to 800 must
  // not ask again.
  await scrollTo(790)
  await scrollTo(800)
  expect(asked()).toEqual([1, 1])
  expect(view.text()).toBe('正在加载...')

  // New rows push the end away.
  grow()
  await scrollTo(810)
  expect(view.text()).toBe('加载更多')
  await scrollTo(1790)
  expect(asked()).toEqual([2, 2])

  // Setting the status to 'begin' allows another request without leaving the end first.
  view.vm.setStatus('begin')
  await scrollTo(1800)
  expect(asked()).toEqual([3, 3])
})

test('a failed page is asked for again by a tap only', async () => {
  const { view, scrollTo, asked } = list({ loadMore: true, status: 'failed' })
  await scrollTo(800)
  expect(asked()).toEqual([0, 0])
  await view.get('button').trigger('click')
  // The tap asks for the page, but is no scrolling to the end, so the second count stays 0.
  expect(asked()).toEqual([1, 0])
})

// Each of these is enough to silence both events, even at the very end.
test.each<Props>([{}, { loadMore: true, lastPage: true }, { loadMore: true, status: 'noMore' }])(
  'nothing more to ask for with %j',
  async (props) => {
    const { scrollTo, asked } = list(props)
    await scrollTo(800)
    expect(asked()).toEqual([0, 0])
  },
)
