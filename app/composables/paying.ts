import { ref } from 'vue'
import { paymentType } from '#contract/codes.ts'
import type { PayReply } from '#contract/payments.ts'
import { sendAs, type Sent } from '../api/form.ts'
import { reqSums } from '../api/payments.ts'
import { Refusal } from '../api/refusal.ts'
import { confirm, hideLoading, showLoading, withLoading } from '../bridge/dialogs.ts'
import { setOut, top } from '../router/stack.ts'
import { toastReply } from '../utils/toast.ts'

/** Grows with each payment that this phone has asked for: what bills came to before is no longer shown. */
export const payments = ref(0)

/** What stands there until the sums tell more. */
export const unsure = '结果未知，请先核对是否已付款'

/**
 * To be asked before whatever closes a bill, also a payment: coupons that a manager has not agreed to by then take nothing
 * off it any more, and no page opens it again. The manager may have answered since the page was loaded.
 */
export async function mayClose(order_sn: string, pay_type: number | string = paymentType.scan) {
  const page = top.value
  // Tapped twice
  if (asking === page) return
  asking = page
  try {
    const lead = setOut()
    const reply = await withLoading(reqSums({ order_sn, pay_type }), '处理中...')
    if (reply.code !== 0) return toastReply(reply)
    const { waiting } = reply.data
    // Whoever has left meanwhile closes nothing.
    return await lead(() => !waiting || confirm(`${waiting}还在等待授权，结账后不再抵扣`))
  } finally {
    if (asking === page) asking = undefined
  }
}
let asking: typeof top.value

/** Takes the payments of a page, and says why the last one did not come in until the next one is asked for. */
export function usePaying() {
  const trouble = ref('')

  /**
   * Makes a payment, or closes what was paid. A refusal counts: whoever has paid by then, it wasn't this way. Where the
   * answer is lost, `isPaid` asks whether this very payment came in. Sent again, however late, it keeps its number and
   * is made once. Gives nothing where it did not come in, or nobody knows.
   */
  async function payOnce(
    pay: () => Promise<PayReply>,
    isPaid: () => Promise<boolean | undefined>,
    failed = '支付失败',
    done = '收款成功',
  ): Promise<PayReply | undefined> {
    const sent: Sent = new Map()
    trouble.value = ''
    do {
      void showLoading('处理中...')
      try {
        return await sendAs(sent, pay)
      } catch (error) {
        if (error instanceof Refusal) return void (trouble.value = `${failed}：${error.message}`)
        if (await isPaid()) return done
      } finally {
        hideLoading()
        payments.value++
      }
    } while (await confirm('结果未知，重试不会重复扣款。', { title: '网络异常', confirmText: '重试' }))
    trouble.value = unsure
  }

  /** Whoever changes the bill has read the refusal, and its sum is old. What nobody knows yet stays. */
  const goOn = () => void (trouble.value !== unsure && (trouble.value = ''))

  return { trouble, payOnce, goOn }
}
