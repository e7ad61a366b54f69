-- Where guests sit, and what they order. Every sum that a screen shows is a query over the lines.

create table areas (
  id integer primary key,
  store_id integer not null references stores,
  name text not null
) strict;
create index areas_of_store on areas (store_id);

create table tables (
  id integer primary key,
  store_id integer not null references stores,
  area_id integer not null references areas,
  name text not null,
  people integer not null default 4,         -- seats
  compartment integer not null default 0,    -- 2 in the banquet area
  locked integer not null default 0,
  lock_password text not null default '',    -- scrypt; lifts the lock
  order_id integer references orders         -- being served here; none at an empty table, a banquet's at several
) strict;
create index tables_of_store on tables (store_id, area_id);
create index tables_of_order on tables (order_id);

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

-- What was ordered: dishes and finished goods, with one sequence of ids.
create table order_lines (
  id integer primary key,
  order_id integer not null references orders,
  dish_id integer not null references dishes,
  name text not null,                        -- name and prices as they were when ordered
  quantity real not null,                    -- two decimals for what is weighed
  price integer not null,
  vip_price integer not null,
  -- 0 ordered, 1 reserved, 2 making, 3 served, 4 refunded, 5 returned, 6 waiting, 7 urged, 8 exchanged, 9 gift
  status integer not null default 0,
  gift integer not null default 0,           -- free, whatever the kitchen does next
  draft integer not null default 0,          -- sent along with a payment, placed once that is made
  cart text not null default '',             -- the phone's cart that it came from: sent again, it adds only what is new
  remark text not null default '',
  employee_id integer not null references accounts,
  create_time integer not null,
  served_time integer,
  ended integer as (status in (4, 5, 8)),    -- nothing can happen to it any more
  -- The whole line costs nothing once it has ended or was given away. Weights count in hundredths: as fractions,
  -- some products fall just short of the half fen that they are.
  hundredths integer as (iif(ended or gift, 0, cast(round(quantity * 100) as integer))),
  amount integer as (cast(round(price * hundredths / 100.0) as integer)),
  vip_amount integer as (cast(round(vip_price * hundredths / 100.0) as integer))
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
