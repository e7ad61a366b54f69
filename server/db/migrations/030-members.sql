-- Members' stored value, and the recharges that bring it in. Money is whole fen.

alter table members add column group_id integer not null default 0;
-- Who brought the member in: a colleague, or a member who holds a share.
alter table members add column introducer_id integer references accounts;
alter table members add column sharer_id integer references members;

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
