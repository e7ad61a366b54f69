import { shelf } from '#contract/codes.ts'
import { reqCouponStatus } from '#app/api/coupons.ts'
import { confirm } from '#app/bridge/dialogs.ts'
import { useSave } from '#app/composables/saving.ts'
import { reopen } from '#app/router/stack.ts'

/** Takes a coupon off the shelf, for good, and shows the list as it is then. */
export function useTakingOff(...question: Parameters<typeof confirm>) {
  let id = 0
  const { save, saving } = useSave(() => reqCouponStatus({ id, status: shelf.off }), {
    ask: () => confirm(...question),
    done: () => reopen(['/pages/schedule/coupon/index']),
  })
  const takeOff = (coupon: number) => {
    id = coupon
    return save()
  }
  return { takeOff, saving }
}
