import { tableStatus } from '#contract/codes.ts'
import type { Table } from '#contract/tables.ts'
import type { Look } from '#app/components/business/table-map/table-look.ts'

/** The status tabs of the table map, by their index. */
export const statusTabs = { all: 0, free: 1, dining: 2, clear: 3, reservations: 4 } as const

/** How a table looks on one of the status tabs; nothing where it doesn't belong. */
export function lookOf(
  { status, dishes, closable, unserved, booked }: Table,
  tab: number,
  now = Date.now(),
): Look | undefined {
  const { all, free, dining, clear, reservations } = statusTabs
  const on = (...tabs: number[]) => tabs.includes(tab)

  if (status === tableStatus.locked) return { picture: 'waiting', tone: 'locked', label: '锁台' }
  if (status === tableStatus.toClear)
    return on(all, clear) ? { picture: 'loading', tone: 'clear', label: '清台', acts: true } : undefined
  if (status === tableStatus.inUse) {
    if (!on(all, dining)) return undefined
    if (dishes) return { picture: 'using', tone: 'dining', label: '用餐中', acts: unserved > 0 }
    return { picture: 'using', tone: 'seated', label: '待下单', acts: closable || unserved > 0 }
  }
  if (booked)
    return on(all, reservations) ? { picture: 'using', ...clock(booked.appoint_time * 1000 - now) } : undefined
  if (!on(all, free, reservations)) return undefined
  return { picture: 'waiting', tone: 'free', label: on(reservations) ? '预约' : '空台' }
}

/** How long a reserved table still waits, or how late its guests are. */
function clock(left: number) {
  const minutes = `${Math.floor(Math.abs(left) / 60_000)}分`
  return left < 0
    ? ({ tone: 'late', label: `超时${minutes}` } as const)
    : ({ tone: 'booked', label: `预约${minutes}` } as const)
}
