import type { AccessEntry } from '#contract/access.ts'
import { write } from '../bridge/storage.ts'
import { onShow, switchTab } from '../router/stack.ts'
import { loadAccess } from '../session.ts'
import { useStore } from '../store/index.ts'

/** For the tab pages: what a tap on the bottom bar does. */
export function indexMixins() {
  const store = useStore()

  async function getMyAccess() {
    // Without a menu there is no way on from here.
    if (!(await loadAccess()) && !store.cachedTiles?.length && store.userInfo.token) setTimeout(getMyAccess, 3000)
  }
  // Rights change while people work, and so do the names of their position and store.
  onShow(getMyAccess)

  return {
    defaultBottomClick(_index: number, { router }: Pick<AccessEntry, 'router'>) {
      const url = router.includes('pages:') ? router.split(':')[1]! : router
      write('switchParams', url)
      return switchTab(url)
    },
  }
}
