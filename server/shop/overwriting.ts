import { hash } from 'node:crypto'
import { ask } from './refusal.ts'
import type { StaffedShop } from './shop.ts'

/**
 * Says once that a colleague's work would be undone: `work` is what they did. Whoever was told and
 * saves again means it, and keeps what else they have typed. The same request sent once more, because
 * its answer was lost, has told nobody yet.
 */
export function refuseOnce({ limits, session, request }: StaffedShop, message: string, work: unknown) {
  const told = `${session} is told ${hash('sha256', JSON.stringify(work))}`
  const toldNow = `${told} ${request}`
  if (!limits.allows(told, 1, 3600) && limits.allows(toldNow, 1, 3600)) return
  for (const name of [told, toldNow]) limits.count(name)
  ask(message)
}
