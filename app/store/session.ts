import { shallowRef } from 'vue'
import type { UserInfo } from '#contract/session.ts'

/** Who is logged in. */
export function sessionState() {
  /** Empty while nobody has entered a store. */
  const userInfo = shallowRef<Partial<UserInfo>>({})
  return { userInfo, setUserInfo: (user: Partial<UserInfo>) => void (userInfo.value = user) }
}
