-- What a store serves, and where its guests sit. Prices are whole fen.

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
  photo text not null default '',
  content text not null default '',
  production_method text not null default ''
) strict;
create index dishes_of_store on dishes (store_id, is_show, classification_id);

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
  locked integer not null default 0
) strict;
create index tables_of_store on tables (store_id, area_id);

create table members (
  id integer primary key,
  nickname text not null,
  phone text not null unique,
  sex integer not null default 0,            -- 0 女士, 1 先生
  level integer not null default 0,          -- card: 0 特惠卡, 1 VIP3, 2 储值卡
  portrait text not null default '',
  birthday text not null default '',
  password text not null default '',         -- scrypt
  create_time integer not null,
  update_time integer not null default 0     -- end of the card, 0 never
) strict;
