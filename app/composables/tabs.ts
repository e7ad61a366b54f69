import type { AccessEntry } from '#contract/access.ts'
import { switchTab } from '../router/stack.ts'

/** For the tab pages: what a tap on the bottom bar does. */
export const indexMixins = () => ({
  defaultBottomClick: (_index: number, { router }: Pick<AccessEntry, 'router'>) =>
    switchTab(router.includes('pages:') ? router.split(':')[1]! : router),
})
