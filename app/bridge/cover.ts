import { inject, onScopeDispose, watch, type Ref } from 'vue'
import { addPanel, pageKey, top, type Page } from './layers.ts'

/**
 * Lays something over the page, which the phone's own back closes before the page itself. Returns what closes it from
 * within; `closed` runs either way.
 */
export const coverPage = addPanel

let awaited: Page | undefined

/**
 * Fetches what is to cover the page. Nothing once the user has left that page, and for a second tap meanwhile:
 * `const scanner = await fetchCover(() => import('./scanner/open.ts'))`.
 */
export async function fetchCover<Cover>(fetch: () => Promise<Cover>) {
  const page = top.value
  if (page && awaited === page) return undefined
  awaited = page
  try {
    const cover = await fetch()
    return page === top.value ? cover : undefined
  } finally {
    if (awaited === page) awaited = undefined
  }
}

/**
 * A panel of this page, as long as it is shown: the phone's back closes it. Returns where to draw it, so that it lies
 * over the whole page, whatever it belongs to: `<van-popup :teleport="over">`.
 */
export function coverWhile(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = inject(pageKey, undefined)
  let uncover = () => {}
  watch(
    // What opens while the page lies under another one waits there.
    () => shown.value && top.value === page,
    (open) => {
      if (open) uncover = coverPage(() => void (shown.value && close()))
      else uncover()
    },
    { immediate: true },
  )
  onScopeDispose(() => uncover())
  return page?.panels
}
