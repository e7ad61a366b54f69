/*
 * Fills a fresh test shop with members and settled orders by SQL, then times six calls that one
 * user sends to the server, and returns the milliseconds as table rows.
 */
import { testShop } from '../../server/testing.ts'
import { cpuTime } from './cpu-time.ts'

const count = 100_000

/** How long the server looks for members among a hundred thousand, who have been here half a million times. */
export async function members() {
  const { shop, phone } = testShop()
  const { sql, now } = shop
  shop.transaction(() => {
    sql.run`
      with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${count})
      insert into members (nickname, phone, create_time)
      select substr('王李张刘陈杨黄赵吴周徐孙', 1 + n % 12, 1) || substr('雅琴建华梦洁思远晓燕国强', 1 + n % 11, 2),
        13000000000 + n * 7919, ${now()} - n % 700 * 86400 from numbers`
    // Since 104729 shares no factor with 100,000, the member numbers run through 1 to 100,000 five
    // times: n = 1 gives 4730, and so does n = 100001. Such repeats lie 100 days apart, modulo
    // 300, so a member's latest order is at most 99 days old.
    sql.run`
      with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${count * 5})
      insert into orders (order_sn, store_id, type, employee_id, member_id, create_time, settle_time)
      select 'M' || n, 1, 2, 1, 1 + n * 104729 % ${count}, 0, ${now()} - n * 37 % 300 * 86400 from numbers`
  })
  const { call } = phone('laoban')
  // One after another, because cpuTime counts the work of the whole process.
  const table = {
    'first page': await cpuTime(() => call('member/', {})),
    'found by phone': await cpuTime(() => call('member/', { phone: '4321' })),
    'found by name': await cpuTime(() => call('member/', { phone: '雅琴' })),
    'idle for 10 days': await cpuTime(() => call('member/last/', { min: 10, max: 29 })),
    'idle for 60 days': await cpuTime(() => call('member/last/', { min: 60 })),
    'one file': await cpuTime(() => call('member/view/', { id: 4711 })),
  }
  shop.close()
  return Object.fromEntries(Object.entries(table).map(([what, ms]) => [what, { ms }]))
}
