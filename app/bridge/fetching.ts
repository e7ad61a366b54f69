import { splash } from '../router/known-pages.ts'
import { pause } from '../utils/pause.ts'
import { confirm } from './dialogs.ts'
import { top } from './layers.ts'

const script = document.querySelector('script[src]')?.getAttribute('src') ?? ''
const newestDocument = () =>
  fetch(import.meta.env.BASE_URL, { cache: 'no-store' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )

const askAgain = () => confirm('请检查网络后重试', { title: '页面加载失败', confirmText: '重试' })
const askToUpdate = () => confirm('重新加载后继续使用', { title: '应用已更新', confirmText: '重新加载' })

/**
 * A part of the app could not be fetched: the network is away, or the shop has a much newer app by now. Waits until it
 * answers, and tells whether to start afresh. The browser may have kept half of the part, so there is no other way to it.
 */
export async function mayRestart() {
  let newest = await newestDocument()
  do {
    // Where there is no page to stay on, the app tries by itself.
    if (!top.value || top.value.path === splash) await pause(2000)
    else if (!(await (newest && !newest.includes(script) ? askToUpdate : askAgain)())) return false
    newest = await newestDocument()
  } while (!newest)
  return true
}

/** Fetches what a page needs. Nothing once it isn't wanted any more, or where the user goes on without it. */
export async function fetchPart<Part>(fetch: () => Promise<Part>, isWanted: () => boolean) {
  const part = await fetch().catch(() => undefined)
  if (!isWanted()) return undefined
  if (!part && (await mayRestart())) location.reload()
  return part
}

let awaited: typeof top.value

/**
 * The same for what is to cover the page: nothing once the user has left it, and for a second tap meanwhile.
 * `const scanner = await fetchCover(() => import('./scanner/open.ts'))`
 */
export async function fetchCover<Cover>(fetch: () => Promise<Cover>) {
  const page = top.value
  if (page && awaited === page) return undefined
  awaited = page
  try {
    return await fetchPart(fetch, () => page === top.value)
  } finally {
    if (awaited === page) awaited = undefined
  }
}
