import { shallowRef } from 'vue'
import type { UserInfo } from '#contract/session.ts'
import { setTimeZone } from '../utils/date.ts'

/** Who is logged in. */
export function sessionState() {
  /** Empty while nobody has entered a store. */
  const userInfo = shallowRef<Partial<UserInfo>>({})
  function setUserInfo(user: Partial<UserInfo>) {
    if (user.time_zone) setTimeZone(user.time_zone)
    userInfo.value = user
  }
  /** Whether this person was given the entry of a page. Nothing leads others there: the server would refuse them. */
  const mayOpen = (page: string) => Boolean(userInfo.value.access?.[page])
  return { userInfo, setUserInfo, mayOpen }
}
