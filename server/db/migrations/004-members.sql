-- Members of the whole chain, what they hold, and what is offered to them. Money is whole fen.

create table members (
  id integer primary key,
  nickname text not null,
  phone text not null unique,
  sex integer not null default 0,            -- 0 女士, 1 先生
  level integer not null default 0,          -- card: 0 特惠卡, 1 VIP3, 2 储值卡
  portrait text not null default '',
  birthday text not null default '',
  password text not null default '',         -- scrypt
  group_id integer not null default 0,
  introducer_id integer references accounts, -- the colleague who brought the member in
  sharer_id integer references members,      -- or the member who did, and holds a share
  create_time integer not null,
  update_time integer not null default 0     -- end of the card, 0 never
) strict;

-- What a member reads out to prove that they hold their phone: one code at a time, kept as a digest.
create table sms_codes (
  phone text primary key,
  digest text not null,
  end_time integer not null
) strict, without rowid;

-- A member's balance is the sum of these; entries are only ever added.
create table balance_entries (
  id integer primary key,
  member_id integer not null references members,
  store_id integer not null references stores,
  order_id integer not null references orders,
  type integer not null,                     -- 1 recharge, 2 consumption, 4 refund
  principal integer not null,                -- paid in by the member
  gift integer not null,                     -- given on top
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index balance_entries_of_member on balance_entries (member_id, create_time);
create index balance_entries_of_order on balance_entries (order_id);

-- What a member gets for a recharge.
create table activities (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  type integer not null,                     -- 0 a gift, 1 part of the meal's bill
  range text not null default '[0,1,2,3]',   -- for 0 new, 1 ordinary, 2 stored-value members, 3 shareholders
  pay_sum integer not null,                  -- fen, or hundredths of the meal's bill
  gift_sum integer not null default 0,
  double_recharge integer not null default 0, -- 1 pay_sum counts bills, offset_sum is a percentage
  offset_sum integer not null default 0,     -- fen, or hundredths of a percent
  status integer not null default 0,         -- 1 taken off
  start_time integer not null default 0,     -- 0 without limit
  end_time integer not null default 0,
  bonus_employee integer not null default 0, -- for who sells it: fen, and hundredths of a percent
  ratio_employee integer not null default 0,
  bonus_sharer integer not null default 0,   -- for the shareholder who brought the member in
  ratio_sharer integer not null default 0,
  create_time integer not null
) strict;
create index activities_of_store on activities (store_id, status);

create table recharges (
  order_id integer primary key references orders,
  activity_id integer references activities,
  amount integer not null,                   -- what the member pays
  gift integer not null,
  meal_id integer references orders,         -- the order whose bill it helps to pay
  meal_offset integer not null default 0,    -- taken off that bill
  meal_payment integer not null default 0,   -- and what the balance pays of it right after
  closes_meal integer not null default 0,    -- even if it leaves nothing of the bill to pay
  refunded integer not null default 0
) strict;
create index recharges_of_meal on recharges (meal_id);

-- What a recharge earned to who sold it and who brought the member in. Pay reads it.
create table rewards (
  id integer primary key,
  order_id integer not null references orders,
  employee_id integer references accounts,
  sharer_id integer references members,
  amount integer not null,
  create_time integer not null
) strict;
create index rewards_of_employee on rewards (employee_id, create_time);

-- A coupon as the store defined it.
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

-- One coupon in a member's hands.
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
