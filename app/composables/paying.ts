import type { PayReply } from '#contract/payments.ts'
import { sendAs, type Sent } from '../api/form.ts'
import { confirm, hideLoading, showLoading } from '../bridge/dialogs.ts'

/**
 * Makes a payment. Whatever goes wrong, the order itself tells whether the money came in: the answer may be lost,
 * or the customer has paid before. Asked for again, however late, the payment keeps its number and is made once.
 * Gives nothing when the user leaves it open.
 */
export async function payOnce(
  pay: () => Promise<PayReply>,
  isPaid: () => Promise<boolean | undefined>,
): Promise<PayReply | undefined> {
  const sent: Sent = new Map()
  do {
    void showLoading('处理中...')
    try {
      return await sendAs(sent, pay)
    } catch (lost) {
      if (await isPaid()) return '收款成功'
      // A refusal has been told already; it comes without an error.
      if (!lost) throw lost
    } finally {
      hideLoading()
    }
  } while (await confirm('结果未知，重试不会重复扣款。', { title: '网络异常', confirmText: '重试' }))
}
