import { onScopeDispose, ref, watch } from 'vue'
import type { Order } from '#contract/orders.ts'
import type { Failure } from '#contract/reply.ts'
import { reqOrderDetail } from '../api/orders.ts'
import { reqPayQuery } from '../api/payments.ts'
import { alert } from '../bridge/dialogs.ts'
import { lookAgain, useInFront, useSeen } from '../router/stack.ts'

/**
 * Waits for a customer who still has to confirm a payment: asks after one second, and two seconds after each answer.
 * It ends when the payment is made or refused, when the wait is cancelled, and when the page closes.
 */
export function usePaymentWaiting() {
  const waits = ref(false)
  /** The last question was not answered, and the user decides whether there is a next one. What closes keeps its words. */
  const stuck = ref(false)
  let current = 0
  let closed = false
  let wake = () => {}

  const pause = (ms?: number) =>
    new Promise<void>((resolve) => {
      const timer = ms === undefined ? undefined : setTimeout(resolve, ms)
      wake = () => {
        clearTimeout(timer)
        resolve()
      }
    })

  /** Whether it was paid. A payment that was made counts, also when the wait for it was cancelled meanwhile. */
  async function waitForPayment(payment: { order_sn: string; pay_no: string }) {
    cancel()
    const wait = current
    waits.value = true
    stuck.value = false
    await pause(1000)
    while (wait === current) {
      const reply = await reqPayQuery(payment)
      if (closed) return false
      if (reply.code === 0 && reply.data.result) {
        cancel()
        return true
      }
      if (wait !== current) return false
      if (reply.code === 0) await pause(2000)
      else if (reply.unanswered) {
        stuck.value = true
        await pause()
      } else refused(reply)
    }
    return false
  }

  /** The reason stays until it was read. A colleague may have collected: the page asks for its sums anew. */
  function refused({ code, data }: Failure) {
    cancel()
    lookAgain()
    if (code !== -1) void alert(data, '未收到付款')
  }

  function cancel() {
    current++
    waits.value = false
    wake()
  }

  /** Asks again after a question that was not answered. */
  function goOn() {
    if (!waits.value || !stuck.value) return
    stuck.value = false
    wake()
  }

  // The phone has slept, or has its network again.
  watch(useSeen(), goOn)
  onScopeDispose(() => {
    closed = true
    cancel()
  })
  return { waits, stuck, waitForPayment, cancel, goOn }
}

interface CodeWatch {
  order_sn: string
  /** The payment behind the code on the screen, once there is one: what came of others tells nothing of it. */
  shown: () => number | undefined
  /** `own`: with this very code */
  paid: (own: boolean, order: Order) => void
  /** It can't be paid any more: the customer said no, let it run out, or a colleague asks them for another payment. */
  over: (why: string) => void
}

/**
 * While the customer scans a code that this page shows: asks every two seconds what came of it, for the two
 * minutes that it is good. Ten seconds later the shop knows how it ended; until the phone does too, it goes on
 * asking every ten. It also asks whenever the page is seen again; under another page it waits for that. The code
 * may be paid while the order has more to pay.
 */
export function watchOrder({ order_sn, shown, paid, over }: CodeWatch) {
  const isInFront = useInFront()
  let isOver = false
  let timer = setInterval(ask, 2000)
  const limit = setTimeout(() => {
    clearInterval(timer)
    timer = setInterval(() => shown() && ask(), 10_000)
  }, 120_000)

  async function ask() {
    if (isOver || !isInFront()) return
    const code = shown()
    const reply = await reqOrderDetail({ order_sn, code })
    if (isOver || !isInFront() || reply.code !== 0) return
    const { pay_status, paylist, code: why } = reply.data
    const own = paylist.some(({ id }) => id === code)
    const isPaid = pay_status === 1 || own
    if (!isPaid && !why) return
    stop()
    if (isPaid) paid(own, reply.data)
    else over(why)
  }

  function stop() {
    isOver = true
    clearInterval(timer)
    clearTimeout(limit)
  }
  watch(useSeen(), ask)
  onScopeDispose(stop)
}
