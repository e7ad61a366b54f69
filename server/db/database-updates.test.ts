import { expect, test } from 'vitest'
import { updated } from '../testing/older-database.ts'

/** Who cooks there, and what for */
const kitchen = `
  insert into categories (id, store_id, name) values (1, 1, '主食');
  insert into accounts (id, name, phone, password, create_time) values (1, '刘大勇', '1', '', 0);`

test('dishes that nobody has counted get back the portions that were used up all the same', () => {
  const sql = updated(
    '041',
    `${kitchen}
    insert into dishes (id, store_id, classification_id, name, selling_price, vip_price, stocks, is_product)
    values (1, 1, 1, '米饭', 300, 300, 0, 0), (2, 1, 1, '鲈鱼', 6800, 6800, 3, 0), (3, 1, 1, '可乐', 600, 600, 12, 1);
    insert into stock_changes (dish_id, difference, employee_id, create_time) values (2, 3, 1, 0);`,
  )
  expect(sql.all`select name, stocks, limited from dishes order by id`).toEqual([
    { name: '米饭', stocks: 100, limited: 0 },
    { name: '鲈鱼', stocks: 3, limited: 1 },
    { name: '可乐', stocks: 12, limited: 1 },
  ])
})

test('dishes of a running shop that were only out of stock were never counted', () => {
  const names = ['米饭', '面条', '可乐', '鲈鱼', '豆腐', '馒头']
  const changes = [[-100], [-100, 100], [-100], [-100, 80], [100, -100], []]
  const sql = updated(
    '062',
    `${kitchen}
    insert into dishes (id, store_id, classification_id, name, selling_price, vip_price, stocks, is_product, limited)
    values ${names.map((name, id) => `(${id + 1}, 1, 1, '${name}', 300, 300, 7, ${Number(name === '可乐')}, 1)`).join()};
    insert into stock_changes (dish_id, difference, employee_id, create_time)
    values ${changes.flatMap((all, id) => all.map((difference) => `(${id + 1}, ${difference}, 1, 0)`)).join()};`,
  )
  expect(sql.all<object>`select name, stocks, limited from dishes order by id`.map(Object.values)).toEqual([
    ['米饭', 0, 0],
    ['面条', 100, 0],
    ['可乐', 7, 1],
    ['鲈鱼', 7, 1],
    ['豆腐', 7, 1],
    ['馒头', 7, 1],
  ])
})

test('what guests of a running shop have ordered goes back to the stock as if it was taken now', () => {
  const sql = updated(
    '064',
    `${kitchen}
    insert into dishes (id, store_id, classification_id, name, selling_price, vip_price, by_weight, stock_change, card)
    values (1, 1, 1, '鲈鱼', 6800, 6800, 1, 7, '{"is_bundle":1,"extras":[{"id":2,"num":2}]}'), (2, 1, 1, '黄瓜', 1800, 1800, 0, 0, '{}');
    insert into orders (id, order_sn, store_id, type, employee_id, create_time, close_time) values (1, '1', 1, 2, 1, 0, null), (2, '2', 1, 2, 1, 0, 9);
    insert into order_lines (order_id, dish_id, name, quantity, price, vip_price, status, employee_id, create_time)
    values (1, 1, '鲈鱼', 1.2, 6800, 6800, 0, 1, 0), (1, 2, '黄瓜', 3, 1800, 1800, 2, 1, 0), (2, 2, '黄瓜', 3, 1800, 1800, 3, 1, 0);`,
  )
  expect(sql.all<object>`select begun, portions from order_lines order by id`.map(Object.values)).toEqual([
    [0, '[[1,1.2,7],[2,2.0,-1]]'],
    [1, '[[2,3.0,0]]'],
    [0, '[]'],
  ])
})

test('a dish of a running shop no longer comes with itself', () => {
  const sql = updated(
    '061',
    `${kitchen}
    insert into dishes (id, store_id, classification_id, name, selling_price, vip_price, card)
    values (1, 1, 1, '米饭', 300, 300, '{"heat":"9","extras":[{"id":1,"num":2},{"id":2,"num":1.5}]}'),
      (2, 1, 1, '鲈鱼', 6800, 6800, '{}');`,
  )
  expect(sql.all`select card from dishes order by id`).toEqual([
    { card: '{"heat":"9","extras":[{"id":2,"num":1.5}]}' },
    { card: '{}' },
  ])
})

test('updates reach the positions of a running shop that were renamed', () => {
  const sql = updated(
    '054',
    `insert into stores (id, store_name) values (2, '分店');
    insert into departments (id, store_id, name, type, level) values
      (1, 1, '楼面', 0, 0), (2, 1, '收银员', 0, 0), (3, 1, '大堂经理', 0, 1), (9, 1, '领班', 0, 0),
      (11, 2, '传菜员', 0, 0), (12, 2, '服务员', 0, 0), (13, 2, '后厨', 1, 0);`,
  )
  expect(sql.all<object>`select name, began_as from departments order by id`.map(Object.values)).toEqual([
    ['楼面', '服务员'],
    ['收银员', '收银员'],
    ['大堂经理', '前厅经理'],
    ['领班', '领班'],
    ['传菜员', '传菜员'],
    ['服务员', '服务员'],
    ['后厨', '后厨'],
  ])
})

test('earnings of a running shop say what happened, with the same pay, and their count goes on from all that was done', () => {
  const sql = updated(
    '046',
    `insert into accounts (id, name, phone, password, create_time) values (1, '王小芳', '1', '', 0), (2, '黄丽', '2', '', 0);
    insert into orders (id, order_sn, store_id, employee_id, create_time) values (1, '1', 1, 1, 0), (2, '2', 1, 1, 0);
    insert into performance_rules (id, store_id, employee_id, is_global, type, tiers)
    values (1, 1, 1, 0, 0, '[]'), (2, 1, 1, 0, 0, '[]');
    insert into earnings (id, store_id, earner_id, kind, create_time,
      holder_id, sum, time, late, order_id, rule_id, month, counted, total, part_of, receiver_id, handed_from)
    values
      (1, 1, 1, 0, 0, 1, 5000, 4, 0, 1, 1, 202704, 12600, 12600, null, null, null),
      (2, 1, 1, 0, 0, 1, 0, 4, 0, 2, 2, 202704, 12600, 25200, null, null, null),
      (3, 1, 1, 0, 0, 1, -2000, 4, 0, 1, 1, null, 12600, 0, 1, 2, null),
      (4, 1, 1, 0, 0, 2, 2000, 4, 0, 1, 1, null, 12600, 0, null, null, 1),
      (5, 1, 1, 0, 0, 1, -5000, 5, 1, 1, 1, 202704, -12600, 0, 1, null, null),
      (6, 1, 1, 0, 0, 1, 2000, 5, 0, 1, 1, null, 0, 0, 5, 2, null),
      (7, 1, 1, 0, 0, 2, -2000, 5, 1, 1, 1, null, 0, 0, 4, null, null);`,
  )
  expect(sql.all<object>`select step, part_of, tally, total from earnings order by id`.map(Object.values)).toEqual([
    ['earned', null, '1 202704 0 employee 1', 12600],
    ['earned', null, '1 202704 0 employee 1', 25200],
    ['given', 1, null, 0],
    ['received', null, null, 0],
    ['changed', 1, '1 202704 0 employee 1', 12600],
    ['given', 1, null, 0],
    ['followed', 4, null, 0],
  ])
  const pay = sql.all<object>`select holder_id, time, sum(sum) from pay_entries group by holder_id, time`
  expect(pay.map(Object.values)).toEqual([
    [1, 4, 3000],
    [1, 5, -3000],
    [2, 4, 2000],
    [2, 5, -2000],
  ])
})

test('in a running shop people have done ever since what they do today, and weeks away stay unpaid', () => {
  const day = 24 * 3600
  const sql = updated(
    '057',
    `insert into departments (id, store_id, name, type) values (1, 1, '服务员', 0), (2, 1, '厨师', 1);
    insert into accounts (id, name, phone, password, create_time)
    values (1, '王小芳', '1', '', 0), (2, '黄丽', '2', '', 0), (3, '孙磊', '3', '', 0), (4, '马军', '4', '', 0);
    insert into staff (account_id, store_id, department_id, entry_time)
    values (1, 1, 1, 0), (2, 1, 2, ${60 * day}), (4, 1, 2, ${70 * day});
    insert into former_staff values (2, 1, 1), (3, 1, 2), (4, 1, 2);
    -- One came back, one left for good, and one is back without a pay so far. Without a pay for some days is not away.
    insert into base_pay (account_id, store_id, start_time, amount, agreed_time) values
      (1, 1, 0, 400000, 0), (1, 1, ${20 * day}, 0, ${19 * day + 50000}), (1, 1, ${30 * day}, 400000, 0),
      (2, 1, 0, 400000, 0), (2, 1, ${40 * day}, 0, ${39 * day + 50000}), (2, 1, ${60 * day}, 500000, ${60 * day}),
      (3, 1, 0, 400000, 0), (3, 1, ${50 * day}, 0, ${49 * day + 50000}),
      (4, 1, 0, 400000, 0), (4, 1, ${50 * day}, 0, ${49 * day + 50000});`,
  )
  expect(sql.all<object>`select account_id, department_id, start_time, end_time from jobs`.map(Object.values)).toEqual([
    [1, 1, 0, null],
    [2, 2, 0, null],
    [3, 2, 0, 0],
    [4, 2, 0, null],
  ])
  expect(
    sql.all<object>`
      select account_id, start_time / ${day}, back_time / ${day} from base_pay where back_time is not null`.map(
      Object.values,
    ),
  ).toEqual([
    [2, 40, 60],
    [4, 50, 70],
  ])
})

test('members of a running shop joined where they first paid, else with whoever entered them, else in the first store', () => {
  const sql = updated(
    '070',
    `insert into stores (id, store_name) values (2, '分店');
    insert into accounts (id, name, phone, password, create_time) values (1, '黄丽', '1', '', 0);
    insert into jobs (account_id, store_id, start_time, end_time) values (1, 1, 0, 50), (1, 2, 50, null);
    insert into members (id, nickname, phone, introducer_id, create_time)
    values (1, '', '1', 1, 60), (2, '', '2', 1, 60), (3, '', '3', 1, 40), (4, '', '4', null, 60);
    insert into orders (id, order_sn, store_id, employee_id, member_id, create_time)
    values (1, '1', 2, 1, 1, 0), (2, '2', 1, 1, 1, 0), (3, '3', 2, 1, 1, 0);
    insert into payments (order_id, type, amount, status, employee_id, create_time, done_time)
    values (1, 2, 100, 2, 1, 70, 70), (2, 2, 100, 1, 1, 80, 80), (3, 2, 100, 1, 1, 90, 90);`,
  )
  expect(
    sql.all<{ store_id: number }>`select store_id from members order by id`.map(({ store_id }) => store_id),
  ).toEqual([1, 2, 1, 1])
})

test('cards of a running shop are for the store where somebody has worked longest, or worked last', () => {
  const sql = updated(
    '090',
    `insert into stores (id, store_name) values (2, '分店');
    insert into accounts (id, name, phone, password, create_time, file) values
      (1, '黄丽', '1', '', 0, '{"id_card":"1"}'), (2, '马军', '2', '', 0, '{"bank_card":"1","id_card":""}'),
      (3, '何婷', '3', '', 0, '{"id_card":"","nation":"汉族"}'), (4, '罗佳', '4', '', 0, '{"id_card":"1"}');
    insert into staff (account_id, store_id, entry_time) values (1, 1, 50), (1, 2, 40), (3, 1, 0);
    insert into jobs (account_id, store_id, start_time, end_time) values (2, 1, 0, 50), (2, 2, 0, 60);`,
  )
  expect(
    sql.all<{ store: number }>`select cards_store_id as store from accounts order by id`.map(({ store }) => store),
  ).toEqual([2, 2, null, 1])
})

test('guests who have reserved in a running shop get what the menu says at the update; a deleted dish has its station again', () => {
  const sql = updated(
    '100',
    `${kitchen}
    insert into stalls (id, store_id, name) values (1, 1, '海鲜');
    insert into dishes (id, store_id, classification_id, name, selling_price, vip_price, removed, stall_id, card)
    values (1, 1, 1, '寿宴', 88800, 88800, 1, null, '{"is_bundle":1,"extras":[{"id":2,"num":1},{"id":3,"num":2}]}'),
      (2, 1, 1, '鲈鱼', 6800, 6800, 1, null, '{"is_bundle":1,"extras":[{"id":3,"num":1.5}]}'), (3, 1, 1, '黄瓜', 1800, 1800, 0, 1, '{}');
    insert into areas (id, store_id, name) values (1, 1, '大厅');
    insert into tables (id, store_id, area_id, name) values (1, 1, 1, 'A01');
    insert into orders (id, order_sn, store_id, type, employee_id, create_time, start_time, close_time)
    values (1, '1', 1, 4, 1, 0, null, null), (2, '2', 1, 2, 1, 0, 5, null), (3, '3', 1, 2, 1, 0, 5, 9);
    insert into reservations (order_id, type, table_id, appoint_time, name, phone, people, standard_id) values (1, 1, 1, 9, '', '', 2, 1);
    insert into order_lines (order_id, dish_id, name, quantity, price, vip_price, stall_id, portions, employee_id, create_time)
    values (1, 2, '鲈鱼', 3, 6800, 6800, null, '[]', 1, 0),
      (2, 2, '鲈鱼', 1, 6800, 6800, 1, '[[2,1,0],[3,2,0],[3,1,1]]', 1, 0), (3, 2, '鲈鱼', 1, 6800, 6800, 1, '[]', 1, 0);`,
  )
  expect(sql.all`select standard_name, standard_sides from reservations`).toEqual([
    { standard_name: '寿宴', standard_sides: '[[2,1,"鲈鱼"],[3,2,"黄瓜"]]' },
  ])
  expect(sql.all<{ sides: string }>`select sides from order_lines order by id`.map(({ sides }) => sides)).toEqual([
    '[[3,4.5,"黄瓜"]]',
    '[[3,3,"黄瓜"]]',
    '[]',
  ])
  expect(sql.all<object>`select id, stall_id from dishes`.map(Object.values)).toEqual([
    [1, null],
    [2, 1],
    [3, 1],
  ])
})

test('what waits for a printer during the update comes out, whatever people have typed', () => {
  const sql = updated(
    '141',
    `${kitchen}
    insert into orders (id, order_sn, store_id, employee_id, create_time) values (1, '1', 1, 1, 0);
    insert into print_jobs (store_id, order_id, title, content, large, state, employee_id, create_time)
    values (1, 1, '热菜', '大厅 A05  2人' || char(10) || '单号 1' || char(10) || '鱼  x1（"不要\\n葱"\\）', '[0,2]', 'waits', 1, 0);`,
  )
  const { rows, state } = sql.get<{ rows: string; state: string | null }>`select rows, state from print_jobs`!
  // With 重打: somebody may have told the kitchen.
  expect(state).toBeNull()
  expect(JSON.parse(rows)).toEqual([
    { text: '大厅 A05  2人', large: true },
    { text: '单号 1', large: false },
    { text: '鱼  x1（"不要\\n葱"\\）', large: true, tall: true },
  ])
})
