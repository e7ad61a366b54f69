-- Orders, what was ordered, and what was paid. Lines and payments are ledgers: rows are added and change their
-- status, and every sum that a screen shows is a query over them.

create table orders (
  id integer primary key,
  order_sn text not null unique,
  store_id integer not null references stores,
  type integer not null default 2,           -- 1 recharge, 2 table, 4 reservation, 5 several tables
  table_id integer references tables,        -- where the guests sat last
  people integer not null default 0,
  "desc" text not null default '',
  remark text not null default '',
  employee_id integer not null references accounts,
  member_id integer references members,      -- verified for this order
  create_time integer not null,
  start_time integer,                        -- the table was opened
  settle_time integer,                       -- checked out: nothing more to pay
  close_time integer                         -- the table was cleared, or the order came to nothing
) strict;
create index orders_by_time on orders (store_id, create_time);
create index orders_settled on orders (store_id, settle_time);
create index orders_of_member on orders (member_id, settle_time);

-- The order being served at a table. A table without one is empty; a banquet sits at several.
alter table tables add column order_id integer references orders;
create index tables_of_order on tables (order_id);

-- One sequence of ids for dishes and finished goods.
create table order_lines (
  id integer primary key,
  order_id integer not null references orders,
  dish_id integer not null references dishes,
  name text not null,                        -- name and prices as they were when ordered
  quantity real not null,                    -- two decimals for what is weighed
  price integer not null,
  vip_price integer not null,
  status integer not null default 0,         -- 0 ordered, 2 making, 3 served, 4 refunded, 5 returned, 6 waiting, 7 urged, 8 exchanged, 9 gift
  gift integer not null default 0,           -- free, whatever the kitchen does next
  draft integer not null default 0,          -- sent along with a payment, placed once that is made
  remark text not null default '',
  employee_id integer not null references accounts,
  create_time integer not null,
  served_time integer
) strict;
create index order_lines_of_order on order_lines (order_id);
create index order_lines_of_dish on order_lines (dish_id, create_time);

-- Returns, exchanges and gifts, with who did them and why.
create table abnormal_lines (
  id integer primary key,
  line_id integer not null references order_lines,
  kind integer not null,                     -- 4 refunded, 5 returned, 8 exchanged, 9 gift
  remark text not null default '',
  employee_id integer not null references accounts,
  approver_id integer references accounts,
  create_time integer not null
) strict;
create index abnormal_lines_by_time on abnormal_lines (create_time);
create index abnormal_lines_of_line on abnormal_lines (line_id);

create table payments (
  id integer primary key,
  order_id integer not null references orders,
  type integer not null,                     -- 2 customer's code, 3 shown code, 4 member balance, 9 rounding
  amount integer not null,
  status integer not null default 0,         -- 0 waiting, 1 done, 2 refused or expired, 3 refunded
  pay_no text unique,                        -- as the payment provider knows it
  deposit integer not null default 0,        -- paid ahead for a reservation
  employee_id integer not null references accounts,
  create_time integer not null,
  done_time integer
) strict;
create index payments_of_order on payments (order_id);
create index payments_by_time on payments (done_time);
