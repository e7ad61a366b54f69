/*
 * Drives the two ways of learning about a payment, asking the server about it and watching its
 * order, on a fake clock with mocked requests. A test moves the clock until a request goes out,
 * settles that request, and then checks what was reported, how many requests were made and
 * sometimes which timers are left. Replies of `reqPayQuery` wait in a queue until the test sends
 * them, while `reqOrderDetail` answers at once with what was set last. The shared `seen` counter
 * plays the part of a page coming back into view.
 */
import { effectScope, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Failure } from '#contract/reply.ts'
import { reqOrderDetail } from '../api/orders.ts'
import { reqPayQuery } from '../api/payments.ts'
import { alert } from '../bridge/dialogs.ts'
import { lookAgain } from '../router/stack.ts'
import { usePaymentWaiting, watchOrder } from './waiting.ts'

vi.mock('../api/payments.ts', () => ({ reqPayQuery: vi.fn() }))
vi.mock('../api/orders.ts', () => ({ reqOrderDetail: vi.fn() }))
const seen = ref(0)
// Vitest lifts these mocks above the imports, so `seen` may only be read inside a function that is
// called later. The page counts as in front throughout. Being plain functions, `useInFront` and
// `useSeen` outlast the reset after each test.
vi.mock('../router/stack.ts', () => ({ useInFront: () => () => true, useSeen: () => seen, lookAgain: vi.fn() }))
vi.mock('../bridge/dialogs.ts', () => ({ alert: vi.fn() }))
const query = vi.mocked(reqPayQuery)

beforeEach(() => void vi.useFakeTimers())
// Call counts start at zero for each test, which the exact numbers below rely on. Implementations
// go too, so `wait` sets that of `query` again.
afterEach(() => vi.resetAllMocks())

/** A page that waits, and a server whose answers the test sends. */
function wait() {
  // The scope stands for the page: stopping it runs what `onScopeDispose` registered.
  const scope = effectScope()
  const waiting = scope.run(usePaymentWaiting)!
  // Oldest first: `answer` settles the request that has waited longest, even if its wait was
  // cancelled.
  const answers: ((reply: Awaited<ReturnType<typeof query>>) => void)[] = []
  query.mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const start = () => {
    const outcome = vi.fn()
    void waiting.waitForPayment({ order_sn: '1', pay_no: 'a' }).then(outcome)
    return outcome
  }
  /** Paid, not yet, or why not */
  const answer = async (result: boolean | Failure) => {
    answers.shift()!(typeof result === 'boolean' ? { code: 0, data: { result } } : result)
    // Moving the clock by nothing still lets pending promises run, so the loop has handled the
    // answer and set its next timer before the test goes on.
    await vi.advanceTimersByTimeAsync(0)
  }
  // The first wait has begun by the time `wait` returns. Calling `start` again begins another on
  // the same `waiting`.
  return { scope, ...waiting, start, answer, outcome: start() }
}

/** Nothing is asked before the time has come, then once. */
async function nextQueryAfter(ms: number) {
  const asked = query.mock.calls.length
  await vi.advanceTimersByTimeAsync(ms - 1)
  // One millisecond early there must be no new request, so a pause that is too short fails as well
  // as one that is too long.
  expect(query).toHaveBeenCalledTimes(asked)
  await vi.advanceTimersByTimeAsync(1)
  expect(query).toHaveBeenCalledTimes(asked + 1)
}

test('asks after one second, then two seconds after each answer, until it is paid', async () => {
  const { answer, outcome, waits } = wait()
  await nextQueryAfter(1000)
  // The request stays open for nine seconds and no second one follows, since the two seconds count
  // from the answer.
  await vi.advanceTimersByTimeAsync(9000)
  await answer(false)
  await nextQueryAfter(2000)
  await answer(true)
  // `lastCall` is a list of arguments, hence `[true]`. No timer may be left once the wait has
  // ended.
  expect([outcome.mock.lastCall, waits.value, vi.getTimerCount()]).toEqual([[true], false, 0])
})

test('after a question without an answer, the user decides about the next', async () => {
  const { answer, goOn, outcome, stuck } = wait()
  await vi.advanceTimersByTimeAsync(1000)
  await answer({ code: 1, data: '请求错误，请稍后重试', unanswered: true })
  await vi.advanceTimersByTimeAsync(60_000)
  // The pause after a lost answer has no timer, so a minute passes with the one request, until
  // `goOn` ends it.
  expect([query.mock.calls.length, stuck.value]).toEqual([1, true])
  goOn()
  await vi.advanceTimersByTimeAsync(0)
  await answer(true)
  expect(outcome).toHaveBeenCalledWith(true)
})

test('why the customer has not paid is told until it was read, and the page looks at its sums again', async () => {
  const { answer, outcome, waits } = wait()
  await vi.advanceTimersByTimeAsync(1000)
  await answer({ code: 1, data: '同事已发起新的收款' })
  expect([outcome.mock.lastCall, waits.value, vi.getTimerCount()]).toEqual([[false], false, 0])
  expect([vi.mocked(alert).mock.lastCall?.[0], vi.mocked(lookAgain).mock.calls.length]).toEqual([
    '同事已发起新的收款',
    1,
  ])
})

test('cancelled, it asks no more; but what was paid meanwhile counts, and a new wait starts afresh', async () => {
  const { answer, cancel, outcome, start } = wait()
  await vi.advanceTimersByTimeAsync(1000)
  cancel()
  const second = start()
  await nextQueryAfter(1000)
  // This goes to the first, cancelled wait, which still reports true. Its success also calls
  // `cancel`, which ends the second wait, so the `false` sent next makes that one return false
  // without a third request.
  await answer(true)
  await answer(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([outcome.mock.lastCall, second.mock.lastCall, query.mock.calls.length]).toEqual([[true], [false], 2])
})

test('a page that has closed hears nothing more', async () => {
  const { scope, answer, outcome } = wait()
  await vi.advanceTimersByTimeAsync(1000)
  scope.stop()
  // The same late success that counts after a cancel is dropped here, because the closed page is
  // checked before the result.
  await answer(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([outcome.mock.lastCall, query.mock.calls.length]).toEqual([[false], 1])
})

test('a shown code is watched while it is good, and then until the shop has said how it ended', async () => {
  const [paid, over] = [vi.fn(), vi.fn()]
  const order = vi.mocked(reqOrderDetail)
  // By default nothing is paid and no reason is given. The payment id 0 matches neither the shown
  // 7 nor `undefined`.
  const reply = ({ pay_status = 0, paid = 0, code = '' }) =>
    ({ code: 0, data: { pay_status, paylist: [{ id: paid }], code } }) as unknown as Awaited<ReturnType<typeof order>>
  const scope = effectScope()
  let shown: number | undefined = 7
  const watch = () => scope.run(() => watchOrder({ order_sn: '1', shown: () => shown, paid, over }))
  const told = () => [order.mock.calls.length, paid.mock.calls.length, over.mock.calls.flat()]

  order.mockResolvedValue(reply({}))
  watch()
  await vi.advanceTimersByTimeAsync(129_000)
  // Requests at 2, 4 and so on up to 118 seconds make 59. At 120 seconds the slower interval takes
  // over, and its first request is due at 130.
  expect(told()).toEqual([59, 0, []])
  // An answer that is lost by then tells nothing.
  order.mockResolvedValueOnce({ code: 1, data: '', unanswered: true })
  order.mockResolvedValue(reply({ code: '超时未付款' }))
  await vi.advanceTimersByTimeAsync(60_000)
  // The request at 130 seconds is the lost one, the 60th. The 61st at 140 brings the reason and
  // stops the watch, so nothing more is asked up to 189 seconds.
  expect(told()).toEqual([61, 0, ['超时未付款']])

  // Paid while the phone slept: it tells so on waking. What came of other payments counts as little as what is left to pay.
  order.mockResolvedValue(reply({ paid: 6 }))
  watch()
  await vi.advanceTimersByTimeAsync(2000)
  expect(told()).toEqual([62, 0, ['超时未付款']])
  order.mockResolvedValue(reply({ paid: 7 }))
  seen.value++
  await vi.advanceTimersByTimeAsync(0)
  // Payment 7 is the one shown, so the watch ends as paid. The earlier watch also sees `seen`
  // change, but it is over and asks nothing, so the count rises by one.
  expect(told()).toEqual([63, 1, ['超时未付款']])

  // Without a code there is nothing to wait for after those two minutes; an order that is paid leads on all the same.
  shown = undefined
  order.mockResolvedValue(reply({}))
  watch()
  await vi.advanceTimersByTimeAsync(200_000)
  // Again 59 requests in the first two minutes, from 63 to 122. After that the interval still
  // runs, but without a shown code it sends nothing.
  expect(told()).toEqual([122, 1, ['超时未付款']])
  order.mockResolvedValue(reply({ pay_status: 1 }))
  seen.value++
  await vi.advanceTimersByTimeAsync(0)
  expect(told()).toEqual([123, 2, ['超时未付款']])
})
