-- Coupons as defined, shared out to staff, held by members, and the discounts that orders got.

alter table stores add column consent_sum integer not null default 10000; -- a coupon worth more needs a manager

create table coupons (
  id integer primary key,
  store_id integer not null references stores,
  coupon_name text not null,
  coupon_type integer not null,              -- 0 takes an amount off, 1 gives a dish
  face_amount integer not null default 0,
  use_condition integer not null default 0,  -- least spend
  superposition integer not null default 0,  -- 0 alone, 1 with others that may, 2 with all
  set_size integer not null,
  use_interval integer not null default 0,   -- days from the grant until it can be used
  validity_type integer not null default 0,  -- 0 days after the grant, 1 a range
  validity integer not null default 0,
  use_start_time integer not null default 0,
  use_end_time integer not null default 0,
  status integer not null default 0,         -- 1 off the shelf
  dishes_id integer references dishes,
  class_id integer references categories,
  share integer not null default 0,
  create_time integer not null
) strict;
create index coupons_of_store on coupons (store_id, status);

-- How many of a coupon a colleague may grant in all.
create table coupon_quotas (
  coupon_id integer not null references coupons,
  employee_id integer not null references accounts,
  num integer not null,
  primary key (coupon_id, employee_id)
) strict, without rowid;

create table activity_coupons (
  activity_id integer not null references activities on delete cascade,
  coupon_id integer not null references coupons,
  num integer not null,
  primary key (activity_id, coupon_id)
) strict, without rowid;

create table held_coupons (
  id integer primary key,
  coupon_id integer not null references coupons,
  member_id integer not null references members,
  employee_id integer references accounts,   -- who granted it, out of their quota
  recharge_id integer references orders,     -- or the recharge that it came with
  start_time integer not null,
  end_time integer not null,                 -- 0 never ends
  create_time integer not null
) strict;
create index held_coupons_of_member on held_coupons (member_id);
create index held_coupons_of_coupon on held_coupons (coupon_id, employee_id);

-- What takes something off an order. A coupon is reserved by its row here, and used up once the order is settled.
create table discounts (
  id integer primary key,
  order_id integer not null references orders,
  type integer not null,                     -- 1 member prices, 4 a coupon, 5 the meal's share of a recharge
  held_coupon_id integer references held_coupons,
  consent integer not null default 0,        -- 1 waits for a manager, 2 was agreed to
  final integer not null default 0,          -- 1 paid for with it: it holds, whatever comes after
  sum integer not null default 0,            -- as granted at settlement
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index discounts_of_order on discounts (order_id);
create index discounts_of_coupon on discounts (held_coupon_id);
