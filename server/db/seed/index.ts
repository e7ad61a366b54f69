import type { Shop } from '../../shop/shop.ts'

import { seedPeople } from './people.ts'
import { seedTables } from './tables.ts'

/** What the parts of the demo shop need of each other. */
export interface Demo {
  /** One password for all demo accounts, already hashed. */
  password: string
  /** The two stores of the same owner: a restaurant, and a noodle bar that takes payment first. */
  restaurant: number
  noodleBar: number
}

/** Makes a believable shop out of an empty database. Each part adds to what the earlier ones made. */
const parts: ((shop: Shop, demo: Demo) => void)[] = [seedPeople, seedTables]

export function seed(shop: Shop, password: string) {
  const demo: Demo = { password, restaurant: 1, noodleBar: 2 }
  shop.transaction(() => parts.forEach((part) => part(shop, demo)))
}

export const isEmpty = ({ sql }: Shop) => !sql.get`select 1 from stores limit 1`
