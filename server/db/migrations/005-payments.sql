-- A ledger of what was paid. A payment that is given back stays as it was; the refund is a row of its own with a negative
-- amount.
create table payments (
  id integer primary key,
  order_id integer not null references orders,
  type integer not null,                     -- 2 customer's code, 3 shown code, 4 member balance, 9 rounding
  amount integer not null,
  status integer not null default 0,         -- 0 waiting, 1 done, 2 refused or expired
  refund_of integer references payments,
  pay_no text,                               -- as the payment provider knows it
  code text not null default '',             -- digest of the scanned code: one code pays once
  deposit integer not null default 0,        -- paid ahead for a reservation
  employee_id integer not null references accounts,
  create_time integer not null,
  done_time integer
) strict;
create unique index payments_by_number on payments (pay_no) where pay_no is not null;
create index payments_of_order on payments (order_id);
create index payments_by_time on payments (done_time);
create index payments_waiting on payments (status) where status = 0;
create index payments_refunded on payments (refund_of) where refund_of is not null;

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

-- The books of the stand-in for a payment provider: what it was asked to collect, and what the customer does.
create table demo_provider (
  pay_no text primary key,
  amount integer not null,
  result text not null,                      -- paid, refused or expired …
  time integer not null                      -- … from this second on; waiting until then
) strict, without rowid;
