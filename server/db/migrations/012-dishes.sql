-- What only a dish's own page tells, as JSON: it is read and written as a whole.
alter table dishes add column card text not null default '{}';

-- What is gone from the menu stays for the orders that had it.
alter table dishes add column removed integer not null default 0;
alter table categories add column removed integer not null default 0;

-- The finished good that tableware is reckoned by.
alter table stores add column base_id integer references dishes;

-- Who put what on the shelf or took it off, and why.
create table shelf_changes (
  id integer primary key,
  dish_id integer not null references dishes,
  status integer not null,                   -- 0 on sale, 1 off the shelf
  remark text not null default '',
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index shelf_changes_of_dish on shelf_changes (dish_id, create_time);
