import dayjs from 'dayjs'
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

test('the year of a new shop is told as it was: cards that hold enough, what was left on them, and prizes in their month', () => {
  // Of this year, a member pays at two tables at once.
  vi.setSystemTime('2027-07-01 09:30')
  const shop = openShop(':memory:', listeners)
  seed(shop, '')
  const broke = shop.sql.all`
    select member_id from (
      select member_id, sum(principal + gift) over (partition by member_id order by create_time, id) as balance
      from balance_entries
    ) where balance < 0`
  expect(broke).toEqual([])

  const notices = shop.sql.all<{ content: string; left: number }>`
    select content, (
      select sum(principal + gift) / 100 from balance_entries
      where member_id = members.id and balance_entries.create_time <= sms_records.create_time) as left
    from sms_records join members on members.phone = sms_records.phone where content like '%成功充值%'`
  expect(notices.length).toBeGreaterThan(80)
  for (const { content, left } of notices) expect(content).toMatch(new RegExp(`当前余额${left}(\\.\\d+)?元`))

  const prizes = shop.sql.all<{ time: number }>`
    select distinct time from earnings where ranking is not null order by time`
  expect(prizes.map(({ time }) => dayjs.unix(time).format('YYYY-MM-DD'))).toEqual(['2027-05-31', '2027-06-30'])
  shop.close()
})
