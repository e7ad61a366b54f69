import { DatabaseSync } from 'node:sqlite'

/** What a large restaurant has behind it after five years. */
const years = 5
const lines = 1_000_000
const members = 100_000
const messages = 150_000

/** The ledgers that grow with every guest, and which of their rows belong to an order that is over. */
const ledgers = {
  orders: 'id in past',
  order_lines: 'order_id in past',
  payments: 'order_id in past',
  discounts: 'order_id in past',
  abnormal_lines: 'line_id in (select id from order_lines where order_id in past)',
  recharges: 'order_id in past',
  balance_entries: 'order_id in past',
  rewards: 'order_id in past',
  earnings: 'order_id in past',
}

/** The year of the demo shop again and again, on the same weekdays, until there are enough order lines. */
export function repeatHistory(file: string) {
  const db = new DatabaseSync(file, { enableForeignKeyConstraints: false })
  const { count } = db.prepare('select count(*) as count from order_lines').get() as { count: number }
  db.exec(`
    pragma cache_size = -262144;
    begin;
    create temp table numbers as
      with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${messages}) select n from numbers;
    create temp table copies as
      select n, n * 1000000 as ahead, n % ${years} * 364 * 86400 + n * 60 as ago from numbers where n <= ${lines / count};
    create temp table past as
      select id from orders where settle_time is not null and (close_time is not null or type = 1);
  `)
  addMembers(db)
  for (const [ledger, isOver] of Object.entries(ledgers)) copy(db, ledger, isOver)
  addReservations(db)
  addContests(db)
  db.exec(`
    insert into sms_records (store_id, phone, type, content, create_time)
      select store_id, 13000000000 + n * 7919, type, content, create_time - n * 1009 % (${years} * 364 * 86400)
      from numbers join sms_records on id = 1 + n % 100 order by 5;
    commit;
    pragma wal_checkpoint(truncate);
  `)
  db.close()
}

/** Each copy keeps its rows together: their numbers move on by the same, and their times back. */
function copy(db: DatabaseSync, ledger: string, isOver: string) {
  const columns = db
    .prepare(`select name from pragma_table_info('${ledger}')`)
    .all()
    .map(({ name }) => String(name))
  const copied = (name: string) => {
    if (/^(id|order_id|line_id|part_of|refund_of|recharge_id|meal_id)$/.test(name)) return `${name} + ahead`
    if (/time$/.test(name)) return `${name} - ago`
    if (name === 'order_sn') return 'order_sn || ahead'
    // "1 202604 0 store": each year counts anew.
    if (name === 'tally')
      return `substr(tally, 1, instr(tally, ' ')) || (substr(tally, instr(tally, ' ') + 1, 6) - n % ${years} * 100)
        || substr(tally, instr(tally, ' ') + 7)`
    // The members of a copy are others; and more guests show their card than in the demo.
    if (name === 'member_id') return `coalesce(member_id + n * 5000, iif(id % 3, null, 1 + id * 7919 % ${members}))`
    return `"${name}"`
  }
  db.exec(`
    insert into ${ledger} (${columns.map((name) => `"${name}"`).join()})
    select ${columns.map(copied).join()} from copies cross join ${ledger} where ${isOver}`)
}

const addMembers = (db: DatabaseSync) =>
  db.exec(`
    insert into members (nickname, phone, introducer_id, store_id, create_time)
    select substr('王李张刘陈杨黄赵吴周徐孙', 1 + n % 12, 1) || substr('雅琴建华梦洁思远晓燕国强', 1 + n % 11, 2),
      13000000000 + n * 7919, iif(n % 10, null, 1 + n % 16), 1, unixepoch() - n % (${years} * 364) * 86400
    from numbers where n <= ${members} - (select count(*) from members)`)

/** One party in twenty had reserved; and some never came. */
const addReservations = (db: DatabaseSync) =>
  db.exec(`
    insert into reservations (order_id, type, table_id, appoint_time, name, phone, people)
      select id, 0, table_id, start_time, '王女士', '13000007919', people from orders
      where type = 2 and id > 1000000 and id % 20 = 0;
    insert into orders (order_sn, store_id, type, table_id, people, employee_id, create_time)
      select 'missed' || order_id, store_id, 4, reservations.table_id, reservations.people, employee_id, create_time
      from reservations join orders on orders.id = order_id where order_id % 1000 = 0;
    insert into reservations (order_id, type, table_id, appoint_time, name, phone, people)
      select id, 0, table_id, create_time + 3600, '王女士', '13000007919', people from orders where order_sn like 'missed%'`)

/** Three a week, all of them over. */
const addContests = (db: DatabaseSync) =>
  db.exec(`
    insert into contests
      (store_id, activity_type, department, race_type, award, start_line, start_time, end_time, standings)
    select store_id, activity_type, department, race_type, award, start_line, start_time - n * 7 * 86400 / 3,
      end_time - n * 7 * 86400 / 3, standings
    from numbers cross join (select * from contests where standings is not null order by id limit 1)
    where n <= ${years} * 52 * 3`)
