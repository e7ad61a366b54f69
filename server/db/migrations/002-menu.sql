-- What a store serves. Prices are whole fen.

create table categories (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  type integer not null default 0,           -- 0 dishes, 1 finished goods
  is_show integer not null default 0,
  sort integer not null default 0
) strict;
create index categories_of_store on categories (store_id, sort);

-- Dishes and finished goods, with one sequence of ids.
create table dishes (
  id integer primary key,
  store_id integer not null references stores,
  classification_id integer not null references categories,
  stall_id integer references stalls on delete set null,
  name text not null,
  pinyin text not null default '',
  abbr text not null default '',             -- initials of the pinyin
  is_product integer not null default 0,     -- 1 finished good
  type integer not null default 0,           -- 0 other, 1 hot dish, 2 cold dish, 3 staple
  selling_price integer not null,
  vip_price integer not null,
  unit text not null default '份',
  by_weight integer not null default 0,
  minimum real not null default 1,
  stocks real not null default 100,
  is_show integer not null default 0,        -- 0 on sale, 1 off the shelf
  discountable integer not null default 1,
  meal_standard integer not null default 0,  -- 1 a set meal that a banquet reserves per table
  photo text not null default '',
  content text not null default '',
  production_method text not null default ''
) strict;
create index dishes_of_store on dishes (store_id, is_show, classification_id);

-- Who said how much is left of a dish.
create table stock_changes (
  id integer primary key,
  dish_id integer not null references dishes,
  difference real not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index stock_changes_by_time on stock_changes (create_time);
