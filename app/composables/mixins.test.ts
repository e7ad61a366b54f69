/*
 * Checks lists, saving and `withToast` against a server whose answers are let go by hand, so that
 * they can come late or in the wrong order. Dialogs and the router stack are replaced, and the
 * replaced router reads the one `page` object that the tests change. Whoever changes its flags
 * sets them back, since the tests after it share them.
 */
import { effectScope, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import { showLoading, showToast } from '../bridge/dialogs.ts'
import { lookAgain } from '../router/stack.ts'
import { paginationMixins, type Paging } from './pagination.ts'
import { useAction, useSave, withToast } from './saving.ts'

vi.mock('../bridge/dialogs.ts', () => ({
  showToast: vi.fn(),
  showLoading: vi.fn(),
  hideLoading: vi.fn(),
  questions: { value: 0 },
}))
/**
 * `vi.mock` is hoisted above this line. That works because its factory reads `page` inside the
 * functions it returns, when they are called.
 */
const page = { isInFront: true, seen: ref(0), isOpen: true, close: vi.fn() }
vi.mock('../router/stack.ts', () => ({
  lookAgain: vi.fn(),
  // Runs the continuation while the page is in front; otherwise gives `false` and drops it.
  setOut: () => (goOn: () => unknown) => page.isInFront && goOn(),
  useThisPage: () => ({ isOpen: () => page.isOpen, close: page.close }),
  useInFront: () => () => page.isInFront,
  useSeen: () => page.seen,
}))

/** A server that answers when the test says so. */
function slowServer<Data>() {
  // The open questions, oldest first.
  const waiting: ((reply: ApiReply<Data>) => void)[] = []
  return {
    call: vi.fn((..._body: unknown[]) => new Promise<ApiReply<Data>>((resolve) => waiting.push(resolve))),
    // `which` counts among the questions still open: 0 is the oldest, and an answered one leaves
    // the queue, so the others move up. The wait lets the code act on the reply before the test
    // looks.
    async answer(reply: ApiReply<Data>, which = 0) {
      waiting.splice(which, 1)[0]!(reply)
      await vi.waitFor(() => {})
    },
  }
}

interface Row {
  id: string
}
/**
 * One row per letter: `rows('ab')` has the ids "a" and "b". `total` stays 4 unless given, however
 * many letters there are; a lower one than before makes the list ask for all its rows anew.
 */
const rows = (data: string, lastPage = false, total = 4): ApiReply<PagedList<Row>> => ({
  code: 0,
  data: { data: [...data].map((id) => ({ id })), lastPage, pageCount: 2, thisPage: 1, total },
})
const failure = { code: 1, data: '请求错误，请稍后重试' } as const

/**
 * The scope stands in for the component, so that stopping it ends the list as closing the page
 * would. The first page is asked for right here.
 */
function openList(options?: { pagesize: number }) {
  const server = slowServer<PagedList<Row>>()
  const scope = effectScope()
  const list = scope.run(() => paginationMixins<Row>(server.call, options))!
  const asked = () => server.call.mock.calls.map(([paging]) => paging as Paging)
  const shown = () => list.scrollData.value.map(({ id }) => id).join('')
  return { ...server, scope, list, asked, shown }
}

test('a list asks once, tries a failed page again, and ends with the last', async () => {
  const { list, answer, asked, shown } = openList()
  void list.loadmore()
  // The list sends `pagesize: undefined` for its usual ten rows, which `toEqual` passes over. The
  // `loadmore` above adds no second question, as the first is still on its way.
  expect([asked(), list.status.value]).toEqual([[{ page: 1 }], 'loading'])
  await answer(rows('ab'))
  void list.loadmore()
  void list.loadmore()
  await answer(failure)
  expect([list.status.value, shown()]).toEqual(['failed', 'ab'])
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(failure.data)
  void list.loadmore()
  // A new row has pushed "b" into this page.
  await answer(rows('bcd', true))
  void list.loadmore()
  // The page number grows when rows are put in, so page 2 is asked for again after its failure.
  // The call after the last page sends nothing.
  expect(asked().map(({ page }) => page)).toEqual([1, 2, 2])
  expect([list.status.value, shown()]).toEqual(['noMore', 'abcd'])
})

test('seen again, a list of any length has its rows as they are now, with those that are on their way', async () => {
  const { list, answer, asked, shown } = openList({ pagesize: 20 })
  const next = async (data: string) => {
    void list.loadmore()
    await answer(rows(data))
  }
  await answer(rows('ab'))
  for (const data of ['cd', 'ef']) await next(data)

  page.seen.value++
  await nextTick()
  // Three pages of 20 are there. Two of them fit into the limit of 50 rows, so two requests of 40
  // cover them.
  expect(asked().at(-1)).toEqual({ page: 1, pagesize: 40 })
  // Coming during the refresh, this starts it over with one page more: four pages, again two
  // requests of 40. The first refresh, answered with "old", is out of date by then.
  void list.loadmore()
  await answer(rows('old'))
  expect(shown()).toBe('abcdef')
  await answer(rows('Xab'))
  await answer(rows('cdfgh'))
  expect(asked().slice(-2)).toEqual([1, 2].map((page) => ({ page, pagesize: 40 })))
  // The answers take the place of all rows, so "e", which is in neither, is gone.
  expect([shown(), list.status.value]).toEqual(['Xabcdfgh', 'begin'])

  // A row that left has drawn one over from the page that comes next.
  void list.loadmore()
  // The total falls from 4 to 3, which tells of a gap: after adding "k" the list asks for its five
  // pages anew. That would be three requests of 40, but the second answer is the last page and
  // ends the loop.
  await answer(rows('k', true, 3))
  for (const data of ['Xbcd', 'fghik']) await answer(rows(data, data.endsWith('k'), 3))
  expect([shown(), list.status.value]).toEqual(['Xbcdfghik', 'noMore'])

  // "c" has moved up, into a page that was there already.
  const moved = openList()
  await moved.answer(rows('ab'))
  void moved.list.loadmore()
  await moved.answer(rows('d', true))
  await moved.answer(rows('acbd', true))
  // At the end three rows stand against a total of 4, so both pages are asked for once more, in
  // one request of 2 × 10 rows.
  expect([moved.asked().at(-1), moved.shown()]).toEqual([{ page: 1, pagesize: 20 }, 'acbd'])
})

test('an answer to an older question is dropped, also when the page has closed', async () => {
  const { list, answer, asked, shown, scope } = openList()
  void list.resetScrollData()
  // Index 1 is the question from the reset; the one from opening the list is still open and is
  // answered after it.
  await answer(rows('new', true, 3), 1)
  await answer(rows('old'))
  expect([asked(), shown(), list.status.value]).toEqual([[{ page: 1 }, { page: 1 }], 'new', 'noMore'])
  expect(list.answer.value?.data).toHaveLength(3)

  // Under another page it waits until it is seen.
  page.isInFront = false
  // The rows go at once, but no question is sent: two have been asked, as before.
  void list.resetScrollData()
  expect([asked().length, shown()]).toEqual([2, ''])
  page.isInFront = true
  page.seen.value++
  await nextTick()
  expect(asked()).toHaveLength(3)

  vi.mocked(showToast).mockClear()
  scope.stop()
  await answer(failure)
  expect(showToast).not.toHaveBeenCalled()
})

test('saving: one at a time, only a loaded form, and the page stays open until it has worked', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { call, answer } = slowServer<string>()
  const loaded = ref(false)
  const { save, saving } = useSave(call, { loaded })
  await save()
  expect(call).not.toHaveBeenCalled()

  loaded.value = true
  void save()
  void save()
  await answer({ code: 1, data: '名称已存在' })
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe('名称已存在')
  // Two calls in a row made one request. After the refusal `saving` is false and the page still
  // open, so that it can be tried again.
  expect([call.mock.calls.length, saving.value, page.close.mock.calls.length]).toEqual([1, false, 0])

  void save()
  await answer({ code: 0, data: '保存成功' })
  void save()
  // One refused and one accepted request; the call after the success adds none.
  expect(call).toHaveBeenCalledTimes(2)
  expect(page.close.mock.calls).toEqual([['保存成功']])

  const done = vi.fn()
  const left = useSave(call, { done })
  void left.save()
  page.isOpen = false
  // The save before this one may have counted here already.
  vi.mocked(lookAgain).mockClear()
  await answer({ code: 0, data: '保存成功' })
  expect(done).not.toHaveBeenCalled()
  // The list that they went back to may have been asked for before this was saved.
  expect(lookAgain).toHaveBeenCalledOnce()
  page.isOpen = true
})

test('what takes its time shows that it is under way, if not on a button then by the loading mark', async () => {
  vi.useFakeTimers()
  const { call } = slowServer<string>()
  // The counts add up over both rounds, so the one that expects no mark has to go first. `call` is
  // never answered, which keeps both under way.
  for (const [act, marks] of [[useSave(call).save, 0] as const, [useAction(call), 1] as const]) {
    void act()
    await vi.advanceTimersByTimeAsync(1000)
    expect(vi.mocked(showLoading)).toHaveBeenCalledTimes(marks)
  }
  vi.useRealTimers()
})

test('a sheet that opened for something else meanwhile stays, and is saved beside the first', async () => {
  const { call, answer } = slowServer<string>()
  const [shown, table] = [ref(true), ref('A09')]
  const [done, next] = [vi.fn(), vi.fn()]
  const { save, saving } = useSave(call, { about: () => table.value, done, next, closes: shown })
  // Closes and opens again without a tick between, as when another table is tapped.
  const reopen = (about: string) => {
    shown.value = false
    table.value = about
    shown.value = true
  }
  void save()
  reopen('A06')
  // `saving` speaks for the table that the sheet is about now, not for "A09", which is still on
  // its way.
  expect(saving.value).toBe(false)
  void save()
  await answer({ code: 0, data: '1' })
  // The answer for "A09" neither closes the sheet of "A06" nor ends its saving.
  expect([shown.value, saving.value]).toEqual([true, true])
  await answer({ code: 0, data: '2' })
  expect([shown.value, saving.value]).toEqual([false, false])
  // Each outcome comes with the table that its save was sent for, although `table` had moved on
  // before the first answer.
  expect(done.mock.calls).toEqual([
    ['1', 'A09'],
    ['2', 'A06'],
  ])
  expect(next.mock.calls).toEqual(done.mock.calls)
})

test('what a tap is about reaches the question and the call; the tap itself does not', async () => {
  // Gives `undefined`, which `?? true` below turns into a yes to the question.
  const heard = vi.fn()
  const { save } = useSave(
    async (id?: number) => {
      heard('work', id)
      return { code: 0, data: 'ok' } as const
    },
    { ask: (id) => heard('ask', id) ?? true, about: (id) => id, done: (_, id) => heard('done', id) },
  )
  await save(7)
  await (save as (tap: unknown) => Promise<void>)(new MouseEvent('click'))
  expect(heard.mock.calls).toEqual(
    [7, undefined].flatMap((id) => [
      ['ask', id],
      ['work', id],
      ['done', id],
    ]),
  )
})

test('withToast tells the outcome once, leaves the end of a session to others, and changes no page that has closed', async () => {
  const outcomes: [ApiReply<string>, string | undefined][] = [
    [{ code: 0, data: 'ok' }, '已通过'],
    [{ code: 1, data: '无权操作' }, '无权操作'],
    [{ code: -1, data: '登录失效' }, undefined],
  ]
  for (const [reply, told] of outcomes) {
    vi.mocked(showToast).mockClear()
    const [success, fail] = [vi.fn(), vi.fn()]
    await withToast(async (_body: { id: number }) => reply, { success, fail, successTitle: '已通过' })({ id: 1 })
    // Without a toast there is no first call, so the lookup gives `undefined`, as the row for -1
    // expects.
    expect(vi.mocked(showToast).mock.calls[0]?.[0]).toBe(told)
    // `fail` hears of the -1 too, although no toast tells of it.
    expect((reply.code === 0 ? success : fail).mock.calls).toEqual([[reply]])
  }

  const success = vi.fn()
  vi.mocked(lookAgain).mockClear()
  page.isOpen = false
  await withToast(async () => ({ code: 0, data: 'ok' }), { success })()
  page.isOpen = true
  // The work itself succeeded, so the page now in front looks again, while `success` of the closed
  // one is left out.
  expect([success.mock.calls.length, vi.mocked(lookAgain).mock.calls.length]).toEqual([0, 1])
})
