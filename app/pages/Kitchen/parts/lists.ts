import type { ItemType } from '#contract/codes.ts'
import { reopen } from '#app/router/stack.ts'
import { useStore } from '#app/store/index.ts'

/**
 * After a change: the list that led here opens anew where such items stand, and the waiters' menu on
 * this phone follows.
 */
export function showList(type: ItemType) {
  void useStore().saveDishes()
  return reopen(['/pages/Kitchen/dishes/dishes', '/pages/Kitchen/dishes/chef-variety'], { type })
}
