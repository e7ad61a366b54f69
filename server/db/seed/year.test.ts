import { expect, test, vi } from 'vitest'
import { listeners } from '../../listeners.ts'
import { openShop } from '../../shop/shop.ts'
import { seed } from './index.ts'

test('a shop that starts at night knows nothing of the morning', () => {
  vi.setSystemTime('2027-07-01 00:05')
  const shop = openShop(':memory:', listeners)
  seed(shop, '')
  expect(shop.sql.all`select * from stock_changes where create_time > ${shop.now()}`).toEqual([])
  shop.close()
})

test('a shop starts on a day whose year has a member pay at two tables at once', () => {
  vi.setSystemTime('2027-07-01 09:30')
  const shop = openShop(':memory:', listeners)
  seed(shop, '')
  const broke = shop.sql.all`
    select member_id from (
      select member_id, sum(principal + gift) over (partition by member_id order by create_time, id) as balance
      from balance_entries
    ) where balance < 0`
  expect(broke).toEqual([])
  shop.close()
})
