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
  /**
   * Whether this person was given an entry of a page: a tile, or a tab at the bottom. Nothing leads others there: the server
   * would refuse them.
   */
  const mayOpen = (page: string) =>
    Object.keys(userInfo.value.access ?? {}).some((entry) => entry.replace(/^pages:|\?.*/g, '') === page)
  /** Whoever serves tables collects for them, too. */
  const mayCollect = () => mayOpen('/pages/schedule/reservation/table')
  return { userInfo, setUserInfo, mayOpen, mayCollect }
}
