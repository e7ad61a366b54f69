import { effectScope, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import { showToast } from '../bridge/dialogs.ts'
import { back } from '../router/stack.ts'
import { paginationMixins } from './pagination.ts'
import { useSave, withToast } from './saving.ts'

vi.mock('../bridge/dialogs.ts', () => ({ showToast: vi.fn() }))
vi.mock('../router/stack.ts', () => ({ back: vi.fn(), useInFront: () => () => true }))

/** A server that answers when the test says so. */
function slowServer<Data>() {
  const waiting: ((reply: ApiReply<Data>) => void)[] = []
  return {
    call: vi.fn((..._body: unknown[]) => new Promise<ApiReply<Data>>((resolve) => waiting.push(resolve))),
    async answer(reply: ApiReply<Data>, which = 0) {
      waiting.splice(which, 1)[0]!(reply)
      await vi.waitFor(() => {})
    },
  }
}

const rows = (data: string[], lastPage = false): ApiReply<PagedList<string>> => ({
  code: 0,
  data: { data, lastPage, pageCount: 2, thisPage: 1, total: 4 },
})
const failure = { code: 1, data: '请求错误，请稍后重试' } as const

function openList() {
  const server = slowServer<PagedList<string>>()
  const scope = effectScope()
  const list = scope.run(() => paginationMixins(server.call))!
  return { ...server, scope, list, asked: () => server.call.mock.calls.map(([page]) => page) }
}

test('a list asks once, tries a failed page again, and ends with the last', async () => {
  const { list, answer, asked } = openList()
  void list.loadmore()
  expect([asked(), list.status.value]).toEqual([[1], 'loading'])
  await answer(rows(['a', 'b']))
  void list.loadmore()
  void list.loadmore()
  await answer(failure)
  expect([list.status.value, list.scrollData.value]).toEqual(['failed', ['a', 'b']])
  expect(showToast).toHaveBeenCalledWith(failure.data)
  void list.loadmore()
  await answer(rows(['c', 'd'], true))
  void list.loadmore()
  expect(asked()).toEqual([1, 2, 2])
  expect([list.status.value, list.scrollData.value]).toEqual(['noMore', ['a', 'b', 'c', 'd']])
})

test('back from another page a list keeps its length, and has its rows as they are now', async () => {
  const { list, answer, call } = openList()
  await answer(rows(['a', 'b']))
  void list.loadmore()
  await answer(rows(['c', 'd']))
  void list.refresh()
  await answer(rows(['A', 'b', 'c', 'd'], true))
  expect(call).toHaveBeenLastCalledWith(1, 20)
  expect([list.status.value, list.scrollData.value]).toEqual(['noMore', ['A', 'b', 'c', 'd']])
})

test('an answer to an older question is dropped, also when the page has closed', async () => {
  const { list, answer, asked, scope } = openList()
  void list.resetScrollData()
  await answer(rows(['new'], true), 1)
  await answer(rows(['old']))
  expect([asked(), list.scrollData.value, list.status.value]).toEqual([[1, 1], ['new'], 'noMore'])
  expect(list.answer.value?.data).toEqual(['new'])

  vi.mocked(showToast).mockClear()
  void list.resetScrollData()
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
  expect(showToast).toHaveBeenLastCalledWith('名称已存在')
  expect([call.mock.calls.length, saving.value, vi.mocked(back).mock.calls.length]).toEqual([1, false, 0])

  void save()
  await answer({ code: 0, data: '保存成功' })
  void save()
  expect(call).toHaveBeenCalledTimes(2)
  expect(vi.mocked(back).mock.calls).toEqual([['保存成功']])
})

test('withToast tells the outcome once, and leaves the end of a session to others', async () => {
  const outcomes: [ApiReply<string>, string | undefined][] = [
    [{ code: 0, data: 'ok' }, '已通过'],
    [{ code: 1, data: '无权操作' }, '无权操作'],
    [{ code: -1, data: '登录失效' }, undefined],
  ]
  for (const [reply, told] of outcomes) {
    vi.mocked(showToast).mockClear()
    const [success, fail] = [vi.fn(), vi.fn()]
    await withToast(async (_body: { id: number }) => reply, { success, fail, successTitle: '已通过' })({ id: 1 })
    expect(vi.mocked(showToast).mock.calls[0]?.[0]).toBe(told)
    expect((reply.code === 0 ? success : fail).mock.calls).toEqual([[reply]])
  }
})
