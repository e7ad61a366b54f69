import { shelf } from '#contract/codes.ts'
import { reqCouponStatus, reqCouponsDetail } from '#app/api/coupons.ts'
import { confirm, withLoading } from '#app/bridge/dialogs.ts'
import { useSave } from '#app/composables/saving.ts'
import { reopen, setOut } from '#app/router/stack.ts'
import { toastReply } from '#app/utils/toast.ts'

/**
 * Takes a coupon off the shelf, for good, and shows the list as it is then. The question names the activities that give it:
 * they will no more.
 */
export function useTakingOff(question: string, options?: Parameters<typeof confirm>[1]) {
  async function ask(id: number) {
    const lead = setOut()
    const coupon = await withLoading(reqCouponsDetail({ id, pagesize: 1 }))
    if (coupon.code !== 0) return toastReply(coupon)
    const names = coupon.data.activities.map((name) => `“${name}”`).join('、')
    return lead(() => confirm(names ? `${names}将不再送这张券。${question}` : question, options))
  }
  const { save: takeOff, saving } = useSave((id: number) => reqCouponStatus({ id, status: shelf.off }), {
    ask,
    next: () => reopen(['/pages/schedule/coupon/index']),
  })
  return { takeOff, saving }
}
