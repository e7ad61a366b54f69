import { back, onShow, openForResult } from '#app/router/stack.ts'

/** Opens the choice of who gets a coupon. Once it is granted, the page that asked has done its work too. */
export function useMemberChoice() {
  let granted = false
  onShow(() => granted && back())
  return async (couponId: number) => {
    granted = Boolean(await openForResult('/pages/schedule/coupon/change_member', { couponId }))
  }
}
