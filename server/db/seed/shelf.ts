import { shelf } from '#contract/codes.ts'
import { setShelf } from '../../shop/menu/shelf.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/** Days ago that the head chef changed what is on sale, and why. */
const changes = [
  [34, '辣炒花蛤', shelf.off, '缺货'],
  [33, '辣炒花蛤', shelf.on, ''],
  [21, '上汤豌豆尖', shelf.off, '过季'],
  [9, '老酸奶', shelf.off, '供货商缺货'],
  [6, '老酸奶', shelf.on, ''],
] as const

export function seedShelf(shop: Shop, { restaurant }: Demo) {
  for (const [days, name, status, remark] of changes) {
    const { id } = shop.sql.get<{
      id: number
    }>`select id from dishes where store_id = ${restaurant} and name = ${name}`!
    const chef = personOf(shop, 'chushizhang', restaurant, () => shop.now() - days * 24 * 3600)
    setShelf(chef, [id], status, remark)
  }
}
