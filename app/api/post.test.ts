/*
 * Checks the call layer against a stubbed `fetch`: which request number goes out, what counts as a
 * reply, and how a session ends. The clock is faked, so the two-minute window and the delays pass
 * by advancing it. Numbers are read back from the recorded `fetch` arguments.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { read, write } from '../bridge/storage.ts'
import { useSave } from '../composables/saving.ts'
import { watchSessionEnd } from '../session.ts'
import { restart, useInFront } from '../router/stack.ts'
import { useStore } from '../store/index.ts'
import { post } from './post.ts'

vi.mock('../router/stack.ts')

const server = vi.fn<typeof fetch>()
const answer =
  (reply: unknown, headers = {}) =>
  () =>
    Promise.resolve(new Response(JSON.stringify(reply), { headers }))
const silence = () => Promise.reject(new TypeError('network'))
/**
 * Negative indexes count from the latest call: -1 is the last one sent, -2 the one before it.
 */
const sentId = (call: number) => new Headers(server.mock.calls.at(call)![1]!.headers).get('Request-Id')

beforeEach(() => {
  setActivePinia(createPinia())
  server.mockReset()
  vi.stubGlobal('fetch', server)
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

const done = answer({ code: 0, data: 'ok' })
const changed = answer({ code: 0, data: 'ok' }, { Changed: 'yes' })

test.for([
  ['goes again under the same number', true, () => {}],
  ['means something new after two minutes', false, () => vi.advanceTimersByTime(120_000)],
  ['means something new once another call has changed the shop', false, () => post('table/close')],
  ['and a question in between changes nothing', true, () => post('table/')],
] as const)('a call whose reply was lost %s', async ([, isSame, meanwhile]) => {
  const order = { order_sn: '1', dishes: [] }
  server.mockImplementation(silence)
  expect(await post('order/order/', order)).toMatchObject({ code: 1, unanswered: true })
  const lost = sentId(-1)
  // A broken connection is tried twice within one `post`, and both attempts must carry the same
  // number.
  expect(sentId(-2)).toBe(lost)

  server.mockImplementation((url) => (String(url).endsWith('close') ? changed() : done()))
  await meanwhile()
  await post('order/order/', order)
  expect(sentId(-1) === lost).toBe(isSame)
  // The call before was answered, which forgets its number, so even the same body is now a new
  // order.
  await post('order/order/', order)
  expect(sentId(-1)).not.toBe(lost)
})

test('a form that stays open keeps its number until an answer comes, also late, changed, and after other changes', async () => {
  vi.mocked(useInFront).mockReturnValue(() => true)
  const bill = { sum: 88 }
  const shown = ref(true)
  const page = useSave(() => post('finance/bills/handle/', bill), { ask: async () => true })
  const sheet = useSave(() => post('finance/bills/handle/', bill), { closes: shown, done: () => {} })
  for (const { save } of [page, sheet]) {
    server.mockImplementation(silence)
    await save()
    const lost = sentId(-1)
    // Ten minutes, well past the 120,000 ms window. With the changed shop and the raised sum
    // below, only the open form can still keep the number.
    vi.advanceTimersByTime(600_000)
    server.mockImplementation(changed)
    await post('table/close')
    server.mockImplementation(silence)
    bill.sum++
    await save()
    expect(sentId(-1)).toBe(lost)

    // A refusal is an answer too: this save still goes out under the old number, the next one does
    // not.
    server.mockImplementation(answer({ code: 1, data: '上次已提交成功，刚改的没有保存' }))
    await save()
    expect(sentId(-1)).toBe(lost)
    await save()
    expect(sentId(-1)).not.toBe(lost)
  }

  server.mockImplementation(silence)
  await sheet.save()
  const lost = sentId(-1)
  shown.value = false
  await nextTick()
  // An unchanged bill would keep its number anyway, being sent again within two minutes; the new
  // sum leaves it to the closed form alone.
  bill.sum++
  await sheet.save()
  expect(sentId(-1)).not.toBe(lost)
})

test('what a proxy says in place of the shop is a failure like any other', async () => {
  // The first and third do not parse; `null` and `[]` do, but have no numeric `code`.
  for (const body of ['<h1>Bad Gateway</h1>', 'null', '', '[]']) {
    server.mockImplementation(async () => new Response(body))
    expect(await post('table/')).toMatchObject({ code: 1, unanswered: true })
  }
})

test('the end of a session is dealt with once, and never ends the session that came after it', async () => {
  watchSessionEnd()
  const store = useStore()
  const begin = (token: string) => {
    write('token', token)
    store.setUserInfo({ token })
  }
  const ended = answer({ code: -1, data: '' })

  begin('old')
  let arrive = () => {}
  server.mockImplementation(() => new Promise<void>((resolve) => (arrive = resolve)).then(ended))
  // The token is read before the first wait, so this call belongs to the old session although its
  // reply arrives in the new one.
  const late = post('table/')
  begin('new')
  arrive()
  await late
  // Goes past the 1000 ms delay that `post` sends along with `session-ended`.
  await vi.advanceTimersByTimeAsync(2000)
  expect(store.userInfo.token).toBe('new')

  server.mockImplementation(ended)
  await Promise.all([post('table/'), post('order/')])
  await vi.advanceTimersByTimeAsync(2000)
  expect([read('token'), store.userInfo.token]).toEqual([undefined, undefined])
  expect(restart).toHaveBeenCalledTimes(1)
})
