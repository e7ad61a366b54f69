-- Reservations, stock changes and print jobs of the dining room.

alter table dishes add column meal_standard integer not null default 0; -- 1 a set meal that a banquet reserves per table
alter table tables add column lock_password text not null default '';   -- scrypt; lifts the lock

-- An order that waits for its guests. It is opened at its table like any other, and keeps this row.
create table reservations (
  order_id integer primary key references orders,
  type integer not null,                     -- 0 normal, 1 banquet
  table_id integer not null references tables,
  appoint_time integer not null,
  name text not null,
  phone text not null,
  people integer not null,                   -- guests; of a banquet, tables
  book_type integer not null default 0,      -- 1 a birthday
  standard_id integer references dishes,
  standard integer not null default 0,       -- charged per table of a banquet
  prepare_number integer not null default 0, -- spare tables
  deposit integer not null default 0         -- asked for; what was paid stands in payments
) strict;
create index reservations_of_table on reservations (table_id, appoint_time);
create index reservations_by_time on reservations (appoint_time);

-- What each line costs: nothing once it was returned, exchanged, refunded or given away.
create view line_amounts as
select id, order_id, dish_id, draft,
  cast(round(price * quantity * charged) as integer) as amount,
  cast(round(vip_price * quantity * charged) as integer) as vip_amount
from (select *, gift = 0 and status not in (4, 5, 8) as charged from order_lines);

create table stock_changes (
  id integer primary key,
  dish_id integer not null references dishes,
  difference real not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index stock_changes_by_time on stock_changes (create_time);

-- What the printers are asked to print, in order.
create table print_jobs (
  id integer primary key,
  store_id integer not null references stores,
  order_id integer not null references orders,
  title text not null,
  content text not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index print_jobs_of_store on print_jobs (store_id, id);
