-- Stores, the people who work in them, and what each position may do.

create table store_groups (
  id integer primary key,
  group_name text not null
) strict;

create table stores (
  id integer primary key,
  group_id integer references store_groups,
  store_name text not null,
  store_person text not null default '',
  store_phone text not null default '',
  store_addre text not null default '',
  payment_scheme integer not null default 0, -- 0 pay after eating, 1 pay first
  subscribe_set integer not null default 1,  -- 1 takes reservations
  vip_mode integer not null default 0,       -- 1 members without stored value get member prices too
  discount_mode integer not null default 0,  -- 1 member prices and discounts combine
  consent_sum integer not null default 10000, -- a coupon worth more needs a manager
  status integer not null default 1          -- 0 not open for business
) strict;

create table stalls (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  salary_model integer not null default 1    -- 1 with base pay
) strict;
create index stalls_of_store on stalls (store_id);

create table departments (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  type integer not null,                     -- 0 front hall, 1 kitchen, 2 back office
  level integer not null default 0           -- 0 staff, 1 and above manage, 3 may add stores
) strict;
create index departments_of_store on departments (store_id);

create table access_entries (
  id integer primary key,
  name text not null,
  uri text not null default '',              -- label as a bottom tab
  icon text not null default '',
  router text not null,
  "group" text not null default '',
  is_button integer not null default 0,      -- 2 bottom tab, 1 operation, else a tile
  dashboard integer not null default 0,
  is_direct integer not null default 1,
  sort integer not null default 0
) strict;

create table grants (
  department_id integer not null references departments on delete cascade,
  router text not null,
  primary key (department_id, router)
) strict, without rowid;

create table accounts (
  id integer primary key,
  name text not null,
  phone text not null unique,
  username text unique,
  number text unique,                        -- staff number
  password text not null,                    -- scrypt
  portrait text not null default '',
  locked integer not null default 0,         -- 1 may no longer log in
  create_time integer not null
) strict;

-- Who works in which store, in which position.
create table staff (
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  department_id integer references departments on delete set null,
  stall_id integer references stalls on delete set null,
  primary key (account_id, store_id)
) strict, without rowid;
create index staff_of_store on staff (store_id, department_id);

-- Base pay per month, by the day from which it counts: a raise is a new row.
create table salary_tiers (
  account_id integer not null,
  store_id integer not null,
  start_time integer not null,
  amount integer not null,
  primary key (account_id, store_id, start_time),
  foreign key (account_id, store_id) references staff on delete cascade
) strict, without rowid;

-- A login lets its owner choose a store; a session works in one.
create table logins (
  token text primary key,
  account_id integer not null references accounts on delete cascade,
  create_time integer not null
) strict, without rowid;

create table sessions (
  token text primary key,
  secret text not null,
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  device text not null default '{}',
  create_time integer not null
) strict, without rowid;
create index sessions_of_account on sessions (account_id);

-- What was answered to a change, so that the same request gets the same answer and changes nothing more.
create table answers (
  account_id integer not null references accounts on delete cascade,
  request_id text not null,
  path text not null,
  body text not null,                        -- digest of what was sent
  reply text not null,
  create_time integer not null,
  primary key (account_id, request_id)
) strict, without rowid;
create index answers_by_time on answers (create_time);
