import type { AccessEntry } from '#contract/access.ts'
import { write } from '../bridge/storage.ts'
import { switchTab } from '../router/stack.ts'

/** For the tab pages: what a tap on the bottom bar does. */
export const indexMixins = () => ({
  defaultBottomClick(_index: number, { router }: Pick<AccessEntry, 'router'>) {
    const url = router.includes('pages:') ? router.split(':')[1]! : router
    write('switchParams', url)
    return switchTab(url)
  },
})
