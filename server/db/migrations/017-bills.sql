-- What the owner books by hand, beside what the shop takes by itself. A category stands on one side of the books for good;
-- one that was removed still names and colours its old bills.
create table bill_categories (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  color text not null,                       -- six hexadecimal digits
  type integer not null,                     -- 0 the same every month, 1 not
  bill_type integer not null,                -- 1 income, -1 expense
  removed integer not null default 0
) strict;
create index bill_categories_of_store on bill_categories (store_id, bill_type);

create table bills (
  id integer primary key,
  store_id integer not null references stores,
  category_id integer not null references bill_categories,
  sum integer not null,                      -- fen, never below 0
  bill_date integer not null,                -- the day it counts for, by its first second
  remark text not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index bills_by_day on bills (store_id, bill_date, category_id, sum);
