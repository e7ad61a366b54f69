import type { Shop, Staff } from './shop/shop.ts'

/**
 * Who may make a call. Most calls belong to a page or a button that the owner grants to positions,
 * so what is ticked in the app is what the server allows.
 */
const granted = {
  'front hall': ['/pages/schedule/reservation/table'],
} satisfies Record<string, string[]>

export type Right = 'staff' | 'manager' | 'owner' | keyof typeof granted

export function may({ level, department_id }: Staff, right: Right, { sql }: Shop) {
  if (right === 'staff') return true
  if (right === 'manager') return level >= 1
  if (right === 'owner') return level >= 3
  return granted[right].some(
    (router) => sql.get`select 1 from grants where department_id = ${department_id} and router = ${router}`,
  )
}
