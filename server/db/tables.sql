-- The tables of a fresh shop as they are today, for people to read: the migrations have made them so, step by step.
-- After a new migration, and when git finds a conflict here, write this file anew: npm run tables

create table store_groups (
  id integer primary key autoincrement,
  group_name text not null
) strict;

create table stores (
  id integer primary key autoincrement,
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
  status integer not null default 1,         -- 0 not open for business
  -- The finished good that tableware is reckoned by.
  base_id integer references dishes
) strict;

create table stalls (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  salary_model integer not null default 1,   -- 1 with base pay
  -- Stations and positions that are gone stay for what was sold, earned and done there.
  removed integer not null default 0
) strict;
create index stalls_of_store on stalls (store_id);

create table departments (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  type integer not null,                     -- 0 front hall, 1 kitchen, 2 back office
  level integer not null default 0,          -- 0 staff, 1 and above manage, 3 may add stores
  removed integer not null default 0,
  -- Updates find a position by what it was when it was made, whatever people call it by now.
  began_as text not null default ''
) strict;
create index departments_of_store on departments (store_id);

create table grants (
  department_id integer not null references departments on delete cascade,
  router text not null,
  primary key (department_id, router)
) strict, without rowid;

create table accounts (
  id integer primary key autoincrement,
  name text not null,
  phone text not null unique,
  username text unique,
  number text unique,                        -- staff number
  password text not null,                    -- scrypt
  portrait text not null default '',
  locked integer not null default 0,         -- 1 may no longer log in
  create_time integer not null,
  -- What a person tells about themselves, as JSON: it is read and written as a whole.
  file text not null default '{}',
  -- Identity and bank cards are for the store that wrote them: the next one that hires somebody doesn't read them.
  cards_store_id integer references stores   -- none as long as they are empty
) strict;

-- Who works in which store, in which position.
create table staff (
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  department_id integer references departments on delete set null,
  stall_id integer references stalls on delete set null,
  entry_time integer not null default 0,     -- first day of work in this store
  discount real,                             -- their own, in percent
  primary key (account_id, store_id)
) strict, without rowid;
create index staff_of_store on staff (store_id, department_id);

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

create table categories (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  type integer not null default 0,           -- 0 dishes, 1 finished goods
  is_show integer not null default 0,
  sort integer not null default 0,
  removed integer not null default 0
) strict;
create index categories_of_store on categories (store_id, sort);

-- Dishes and finished goods, with one sequence of ids.
create table dishes (
  id integer primary key autoincrement,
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
  production_method text not null default '',
  -- What only a dish's own page tells, as JSON: it is read and written as a whole.
  card text not null default '{}',
  -- What is gone from the menu stays for the orders that had it.
  removed integer not null default 0,
  gross_profit integer,                      -- estimated cost of a portion; none if nobody did
  create_time integer not null default 0,
  limited integer not null default 0,        -- 1 somebody said how much is left, and every portion counts
  stock_change integer not null default 0    -- the latest of its stock changes
) strict;
create index dishes_of_store on dishes (store_id, is_show, classification_id);

-- Who said how much is left of a dish.
create table stock_changes (
  id integer primary key autoincrement,
  dish_id integer not null references dishes,
  difference real not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index stock_changes_by_time on stock_changes (create_time);

create table areas (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  removed integer not null default 0
) strict;
create index areas_of_store on areas (store_id);

create table tables (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  area_id integer not null references areas,
  name text not null,
  people integer not null default 4,         -- seats
  compartment integer not null default 0,    -- 2 in the banquet area
  locked integer not null default 0,
  lock_password text not null default '',    -- scrypt; lifts the lock
  order_id integer references orders,        -- being served here; none at an empty table, a banquet's at several
  -- Tables and areas that are gone stay for the orders that were served there.
  removed integer not null default 0
) strict;
create index tables_of_store on tables (store_id, area_id);
create index tables_of_order on tables (order_id);

create table orders (
  id integer primary key autoincrement,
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
  close_time integer,                        -- the table was cleared, or the order came to nothing
  -- When guests pay is settled as their order begins: what was paid may not wait for a payment again.
  payment_scheme integer not null default 0,
  -- … and the order keeps whose it was once it is settled.
  server_id integer references accounts,
  -- An order belongs to the time when its guests sat down, a recharge to that of its payment; who is still expected, to that
  -- of the reservation.
  counted_time integer
  as (case when start_time is not null then start_time when type = 1 then settle_time else create_time end),
  -- A manager agreed that its coupons take off so much together.
  coupons_agreed integer not null default 0,
  -- The member has shown their code at this table: balance and coupons can pay here, until others may sit there.
  card_open integer not null default 0
) strict;
create index orders_by_time on orders (store_id, create_time);
create index orders_settled on orders (store_id, settle_time);
create index orders_of_member on orders (member_id, settle_time);
create index visits_of_member on orders (member_id, settle_time) where type <> 1;
create index orders_without_guests_of on orders (store_id)
where type <> 1 and (start_time is null or (settle_time is null and close_time is not null));
-- When members were here, the latest last
create index visits_by_time on orders (settle_time, member_id) where type <> 1 and member_id is not null;
create index orders_counted on orders
  (store_id, counted_time, start_time, settle_time, close_time, people, table_id, member_id, server_id, employee_id);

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
  deposit integer not null default 0,        -- asked for; what was paid stands in payments
  -- A banquet has the meal that was agreed, whatever the menu makes of it until then.
  standard_name text not null default '',
  standard_sides text not null default '[]'  -- like those of a dish, for one table
) strict;
create index reservations_of_table on reservations (table_id, appoint_time);
create index reservations_by_time on reservations (appoint_time);

-- What was ordered: dishes and finished goods, with one sequence of ids.
create table order_lines (
  id integer primary key autoincrement,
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
  vip_amount integer as (cast(round(vip_price * hundredths / 100.0) as integer)),
  -- A dish keeps the price that it was paid at, whatever is ordered and whoever pays afterwards.
  vip integer,                               -- once it is paid: 1 at the member price, 0 at the ordinary one
  -- A line keeps station and cost like its price: as they were when it was ordered.
  stall_id integer references stalls on delete set null,
  cost integer,
  -- What a dish was sold in stays with its sales, whatever the menu says later.
  unit text not null default '份',
  -- Where guests pay first, each payment is a round of its own: its dishes and its coupons stay as they were paid.
  round integer not null default 0,          -- the payment that it was a part of, counted within its order; 0 none, or the meal is paid as a whole
  -- A banquet has its meal once for each table: it can be returned there, and the table closed, while the others go on.
  for_table_id integer references tables,    -- the one of several tables that it is for
  -- A line keeps what it was sold by, so that tomorrow's menu changes no bill of today.
  by_weight integer not null default 0,
  discountable integer not null default 1,   -- 0 no percentage and no amount off the bill is taken of it
  class_id integer references categories,
  -- The guests have it before them. A gift that was served says so by its time alone; what is made again isn't there.
  on_table integer as (status = 3 or (status = 9 and served_time is not null)),
  -- The kitchen has begun it, whatever its waiter says since: it can't be sold to others.
  begun integer not null default 0,
  -- What it took from the stock, in JSON: [[dish, quantity, the latest stock change then], …], first of its own dish, then of
  -- those that come with it.
  portions text not null default '[]',
  -- What comes with a dish, as it was agreed, in JSON: [[dish, quantity, name], …].
  sides text not null default '[]',
  -- The kitchen still owes it to the guests: ordered, and neither on their table nor off their bill.
  to_come integer as (not draft and not ended and not on_table),
  -- The kitchen has it on paper.
  heard integer not null default 0
) strict;
create index order_lines_of_order on order_lines (order_id, dish_id, stall_id, hundredths, amount, cost);
create index order_lines_of_dish on order_lines (dish_id, create_time, hundredths, order_id);

-- Returns, exchanges and gifts, with who did them and why.
create table abnormal_lines (
  id integer primary key autoincrement,
  line_id integer not null references order_lines,
  kind integer not null,                     -- 4 refunded, 5 returned, 8 exchanged, 9 gift
  remark text not null default '',
  employee_id integer not null references accounts,
  approver_id integer references accounts,
  create_time integer not null,
  -- What was returned, exchanged or given away is the whole station's, until somebody is charged with it.
  charged_id integer references accounts
) strict;
create index abnormal_lines_by_time on abnormal_lines (create_time);
create index abnormal_lines_of_line on abnormal_lines (line_id);

-- What the printers are asked to print, in order.
create table print_jobs (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  order_id integer not null references orders,
  title text not null,
  content text not null,
  employee_id integer not null references accounts,
  create_time integer not null,
  -- How far a job for the house's own printers is: it waits, has begun and may lie there already, or is done. What has no printer
  -- has no state: a printing service takes it.
  state text,
  -- What stands on paper, row by row and by its columns, as JSON. `content` says the same in lines.
  rows text not null default '[]'
) strict;
create index print_jobs_of_store on print_jobs (store_id, id);
create index print_jobs_to_print on print_jobs (id) where state is not 'done';

create table members (
  id integer primary key autoincrement,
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
  update_time integer not null default 0,    -- end of the card, 0 never
  -- Cards are good in the whole chain, but each member joined in one store: there they are new.
  store_id integer references stores         -- where they joined
) strict;
create index members_of_sharer on members (sharer_id) where sharer_id is not null;
create index members_by_time on members (create_time);

-- What a member reads out to prove that they hold their phone: one code at a time, kept as a digest.
create table sms_codes (
  phone text primary key,
  digest text not null,
  end_time integer not null
) strict, without rowid;

-- A member's balance is the sum of these; entries are only ever added.
create table balance_entries (
  id integer primary key autoincrement,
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
create index balance_entries_by_time on balance_entries (store_id, create_time);
create index members_who_recharged on balance_entries (member_id) where type = 1;

-- What a member gets for a recharge.
create table activities (
  id integer primary key autoincrement,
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
  create_time integer not null,
  -- What an offer leaves of the price of later meals, in hundredths of a percent; 0 all of it.
  discount integer not null default 0,
  -- Dishes that have no part in it, as a list of their numbers
  exclude_dishes text not null default '[]'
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
  refunded integer not null default 0,
  -- What a recharge takes off a meal follows what is eaten, up to `meal_offset`.
  meal_share integer not null default 0,     -- hundredths of a percent; 0 a fixed sum
  -- What a recharge promised holds as it stood when it began, whatever becomes of the offer.
  range text not null default '[0,1,2,3]',
  discount integer not null default 0,
  exclude_dishes text not null default '[]',
  seller_reward integer not null default 0,
  sharer_reward integer not null default 0,
  meal_terms text not null default ''        -- likewise of the meal that it pays the rest of
) strict;
create index recharges_of_meal on recharges (meal_id);

-- What a recharge earned to who sold it and who brought the member in. Pay reads it.
create table rewards (
  id integer primary key autoincrement,
  order_id integer not null references orders,
  employee_id integer references accounts,
  sharer_id integer references members,
  amount integer not null,
  create_time integer not null
) strict;
create index rewards_of_employee on rewards (employee_id, create_time);

-- A coupon as the store defined it.
create table coupons (
  id integer primary key autoincrement,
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
  create_time integer not null,
  -- How many of a coupon one member may be granted; 0 without limit.
  peo integer not null default 0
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
  id integer primary key autoincrement,
  coupon_id integer not null references coupons,
  member_id integer not null references members,
  employee_id integer references accounts,   -- who granted it, out of their quota
  recharge_id integer references orders,     -- or the recharge that it came with
  start_time integer not null,
  end_time integer not null,                 -- 0 never ends
  create_time integer not null,
  -- 1 it is good for every meal up to its last day, and so never used up.
  unlimited integer not null default 0
) strict;
create index held_coupons_of_member on held_coupons (member_id);
create index held_coupons_of_recharge on held_coupons (recharge_id) where recharge_id is not null;
create index held_coupons_of_coupon on held_coupons (coupon_id, employee_id, recharge_id);

-- A ledger of what was paid. A payment that is given back stays as it was; the refund is a row of its own with a negative
-- amount.
create table payments (
  id integer primary key autoincrement,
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
  done_time integer,
  wallet text not null default 'saobei',     -- wechat, alipay, or whatever else the provider took
  -- The part of a balance payment that had been given to the member: a discount, and no money.
  gift integer not null default 0,
  -- A payment keeps what it was asked for, until it comes: its dishes with their prices, and what each discount takes off, in
  -- JSON; nothing for a deposit.
  terms text not null default '',
  -- Whose balance paid, and gets it back.
  member_id integer references members
) strict;
create unique index payments_by_number on payments (pay_no) where pay_no is not null;
create index payments_by_time on payments (done_time);
create index payments_waiting on payments (status) where status = 0;
create index payments_refunded on payments (refund_of) where refund_of is not null;
create index payments_ahead on payments (done_time) where deposit = 1;
create index payments_of_order on payments (order_id, status, type, wallet, amount, gift, refund_of, deposit);

-- What takes something off an order. A coupon is reserved by its row here, and used up once the order is settled.
create table discounts (
  id integer primary key autoincrement,
  order_id integer not null references orders,
  type integer not null,                     -- 1 member prices, 4 a coupon, 5 the meal's share of a recharge
  held_coupon_id integer references held_coupons,
  consent integer not null default 0,        -- 1 waits for a manager, 2 was agreed to
  final integer not null default 0,          -- 1 paid for with it: it holds, whatever comes after
  sum integer not null default 0,            -- as granted at settlement
  employee_id integer not null references accounts,
  create_time integer not null,
  recharge_id integer references recharges,
  -- With member prices: what the member's last recharge left of the price of this meal, in hundredths of a percent; 0 all of it.
  rate integer not null default 0,
  round integer not null default 0,          -- likewise of what was paid with
  -- Whether a coupon was paid with beside member prices. It goes on so if the store separates them while the guests still eat.
  combined integer not null default 0,
  -- A manager refused that a coupon takes more off than it was paid with.
  refused integer not null default 0
) strict;
create index discounts_of_order on discounts (order_id);
create index discounts_of_coupon on discounts (held_coupon_id);
create unique index member_prices_of_order on discounts (order_id) where type = 1;
create index discounts_of_recharge on discounts (recharge_id) where recharge_id is not null;

-- The books of the stand-in for a payment provider: what it was asked to collect, and what the customer does.
create table demo_provider (
  pay_no text primary key,
  amount integer not null,
  result text not null,                      -- paid, refused or expired …
  time integer not null,                     -- … from this second on; waiting until then
  wallet text not null default 'saobei'
) strict, without rowid;

-- What staff may do only with a manager's consent. A request is decided once.
create table authorizations (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  type integer not null,                     -- 0 dish return, 1 reverse checkout, 2 recharge refund, 3 discount
  status integer not null default 0,         -- 0 waiting, 1 approved, 2 approved but failed, 3 rejected
  employee_id integer not null references accounts,
  order_id integer references orders,
  line_id integer references order_lines,
  sum integer not null default 0,
  remark text not null default '',           -- the requester's reason
  details text not null default '{}',        -- what the approved act needs to know, as JSON
  create_time integer not null,
  approver_id integer references accounts,
  reply text not null default '',            -- the reason of a rejection
  decided_time integer
) strict;
create index authorizations_by_time on authorizations (store_id, create_time);
create index authorizations_of_order on authorizations (order_id, status);

-- With who asked, and the table that it is about.
create view authorization_list as
select authorizations.*, accounts.name as employee_name, portrait as avatar, coalesce(tables.name, '') as room_name
from authorizations
join accounts on accounts.id = authorizations.employee_id
left join orders on orders.id = authorizations.order_id
left join tables on tables.id = orders.table_id;

-- What there is to grant is code. Each entry goes once to the positions it names; what was handed out is remembered, so
-- that a right taken away stays away.
create table offered_entries (
  router text primary key
) strict, without rowid;

-- Base pay outlives the job: whoever leaves gets a last row of 0, and earlier months keep their sums.
create table base_pay (
  account_id integer not null references accounts,
  store_id integer not null references stores,
  start_time integer not null,               -- the day from which it counts
  amount integer not null,                   -- a month
  -- When a base pay was agreed on: months that were over by then stay as they were paid, but for a slip of the same month.
  agreed_time integer not null default 0,
  -- Whoever comes back after some time is paid from this day on, and not for the time away, which the row began.
  back_time integer,
  primary key (account_id, store_id, start_time)
) strict, without rowid;

-- Who put what on the shelf or took it off, and why.
create table shelf_changes (
  id integer primary key autoincrement,
  dish_id integer not null references dishes,
  status integer not null,                   -- 0 on sale, 1 off the shelf
  remark text not null default '',
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index shelf_changes_of_dish on shelf_changes (dish_id, create_time);

-- Groups that members are put into, one for each. Members without a group have 0.
create table tags (
  id integer primary key autoincrement,
  name text not null
) strict;

-- Every message that a store sent. A code is masked before it comes here.
create table sms_records (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  phone text not null,
  type integer not null,                     -- 0 a code, 1 a notice
  content text not null,
  create_time integer not null
) strict;
create index sms_records_of_store on sms_records (store_id, create_time, type);

create table recharge_coupons (
  recharge_id integer not null references recharges,
  coupon_id integer not null references coupons,
  num integer not null,                      -- 0 without limit
  primary key (recharge_id, coupon_id)
) strict, without rowid;

-- Who serves which tables. Business at a table that one person serves is theirs, else theirs who opened it …
create table served_tables (
  table_id integer not null references tables on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (table_id, account_id)
) strict, without rowid;
create index served_tables_of_account on served_tables (account_id);

-- The same with the fen that were rounded off at the checkout: together they make up what an order asked for.
create view received_and_rounded as
select id, order_id, type, wallet, amount, gift, amount - gift as paid, refund_of, deposit, employee_id, done_time,
  case type when 4 then 'balance' when 5 then 'account' when 9 then 'rounding' else wallet end as channel,
  coalesce((select deposit from payments as refunded where refunded.id = payments.refund_of), deposit) as ahead
from payments where status = 1;

-- Money that came in, and with a negative amount what went back of it. Every sum of money received reads this.
create view money_received as select * from received_and_rounded where type not in (5, 9);

-- When members were last here. Who never came counts from the day they joined.
create view last_visits as
select id as member_id,
  coalesce((select max(settle_time) from orders where member_id = members.id and type <> 1), create_time) as time
from members;

create table performance_rules (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  -- For whom: one of these
  employee_id integer references accounts,
  department_id integer references departments,
  stall_id integer references stalls,
  is_global integer not null,                -- 0 their own business, 1 the kitchen's, 2 the whole store's
  type integer not null,                     -- 0 amount, 1 dishes, 2 recharges, 3 guests
  tiers text not null,                       -- [{ aim, bonus, ratio }], in hundredths
  shares text not null default '{}',
  -- What it pays for: whoever has a rule of their own for it earns by no other.
  business text as (is_global || iif(is_global = 1 or stall_id is not null, ' dishes', ' measure ' || type)),
  -- … and for whom: only one rule can hold at a time.
  place text as (business || coalesce(' employee ' || employee_id, ' position ' || department_id, ' station ' || stall_id)),
  check ((employee_id is not null) + (department_id is not null) + (stall_id is not null) = 1)
) strict;
create index performance_rules_by_place on performance_rules (store_id, place);

-- When a rule was, is or will be in force: a rule that is started again has one more.
create table performance_terms (
  id integer primary key autoincrement,
  rule_id integer not null references performance_rules on delete cascade,
  start_time integer not null,
  stop_time integer,                         -- when somebody wants it to end
  end_time integer                           -- then, or as soon as another rule takes its place
) strict;
create index performance_terms_of_rule on performance_terms (rule_id, start_time);

-- What the owner books by hand, beside what the shop takes by itself. A category stands on one side of the books for good;
-- one that was removed still names and colours its old bills.
create table bill_categories (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  color text not null,                       -- six hexadecimal digits
  type integer not null,                     -- 0 the same every month, 1 not
  bill_type integer not null,                -- 1 income, -1 expense
  removed integer not null default 0
) strict;
create index bill_categories_of_store on bill_categories (store_id, bill_type);

create table bills (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  category_id integer not null references bill_categories,
  sum integer not null,                      -- fen, never below 0
  bill_date integer not null,                -- the day it counts for, by its first second
  remark text not null,
  employee_id integer not null references accounts,
  create_time integer not null
) strict;
create index bills_by_day on bills (store_id, bill_date, category_id, sum);

-- What people advanced for the shop, and whether they get it back. Nothing of it stands in the books until somebody books it.
create table expense_applications (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  approver_id integer not null references accounts,
  cc_id integer references accounts,
  title text not null,
  datetime integer not null,                 -- the day the money was advanced, by its first second
  sum integer not null,                      -- fen
  location text not null,
  content text not null,
  pics text not null,                        -- addresses, a JSON list
  status integer not null default 1,         -- 1 waits, 2 approved, 3 rejected
  remark text not null default '',           -- said with the decision
  create_time integer not null,
  decided_time integer
) strict;
create index expenses_of_applicant on expense_applications (employee_id, store_id, create_time);
create index expenses_of_cc on expense_applications (cc_id, store_id, create_time);

-- Customers who eat now and pay later.
create table credit_customers (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  mobile text not null,
  limits integer not null,                   -- the most they may owe, in fen
  discount integer not null,                 -- what they pay of a bill, in hundredths of a percent
  status integer not null,                   -- 0 may put orders on account, 1 may not
  removed integer not null default 0,
  create_time integer not null
) strict;
create index credit_customers_of_store on credit_customers (store_id, create_time);

-- What they owe of an order are its payments of that type.
create table credit_orders (
  order_id integer primary key references orders,
  customer_id integer not null references credit_customers
) strict;
create index credit_orders_of_customer on credit_orders (customer_id);

-- Colleagues compete: for the places of a board, or two by two.
create table contests (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  activity_type integer not null,            -- 0 rank board, 1 duels
  department integer not null,               -- 0 front hall, 1 kitchen, 2 everybody
  race_type integer not null,                -- 0 business, 1 new members, 2 recharges, 3 gross margin
  award text not null,                       -- the prizes, from the first place on
  start_line real not null default 0,        -- what it takes to get one: yuan, members or portions
  start_time integer not null,
  end_time integer not null,                 -- the last day counts whole
  remark text not null default '',
  standings text                             -- as they were in the end, once every bill of the last day was closed
) strict;
create index contests_of_store on contests (store_id, end_time);

create table duels (
  id integer primary key autoincrement,
  contest_id integer not null references contests on delete cascade,
  first_id integer not null references accounts,
  second_id integer not null references accounts,
  check (first_id <> second_id)
) strict;
create index duels_of_contest on duels (contest_id);

-- A dish that brings who sells it something extra.
create table sales_boards (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  dish_id integer not null references dishes,
  sum integer not null,                      -- for a portion, in fen
  start_time integer not null default 0,     -- 0 from the moment it was made
  end_time integer not null,
  create_time integer not null,
  -- … nor does a dish bring a bonus to who gave it one.
  employee_id integer references accounts
) strict;
create index sales_boards_of_store on sales_boards (store_id, end_time);
create index sales_boards_of_dish on sales_boards (dish_id);

-- The house rules that everybody reads.
create table policy_categories (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  cover text not null default ''
) strict;
create index policy_categories_of_store on policy_categories (store_id);

create table policies (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  category_id integer not null references policy_categories,
  title text not null,
  description text not null default '',
  create_time integer not null
) strict;
create index policies_of_store on policies (store_id, category_id);
create index policies_of_category on policies (category_id);

-- Headings and paragraphs of a document, in the order in which they were written.
create table policy_contents (
  id integer primary key autoincrement,
  policy_id integer not null references policies on delete cascade,
  parent_id integer references policy_contents on delete cascade,
  title text not null default '',            -- empty for a paragraph
  content text not null default ''
) strict;
create index policy_contents_of_rule on policy_contents (policy_id);
create index policy_contents_below on policy_contents (parent_id);

create table policy_readers (
  policy_id integer not null references policies on delete cascade,
  account_id integer not null references accounts,
  progress integer not null,                 -- 1 begun, 100 finished
  primary key (policy_id, account_id)
) strict, without rowid;

-- Points that staff gain and lose. All are kept in hundredths: a superior's share of a deduction need not be whole.
create table points_categories (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  name text not null,
  type integer not null                      -- 0 deductions, 1 additions
) strict;
create index points_categories_of_store on points_categories (store_id);

create table points_rules (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  category_id integer not null references points_categories,
  content text not null,
  type integer not null,                     -- 0 deducts, 1 adds
  points integer not null,                   -- without a sign; of a range the least …
  points_float integer not null default 0,   -- … and the most, else 0
  jointly integer not null default 0,        -- percent that the responsible superior loses too
  advanced integer not null default 0        -- 1 a B score
) strict;
create index points_rules_of_store on points_rules (store_id, category_id);
create index points_rules_of_category on points_rules (category_id);

-- What everybody reads above the rules, and what managers score once a month.
create table points_settings (
  store_id integer primary key references stores,
  explanation text,
  criteria text not null default '[]'
) strict;

-- The ledger: what anybody has is the sum of their rows.
create table points_entries (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  item text not null,
  rules text not null,                       -- the rule's words as they were
  points integer not null,                   -- below 0 a deduction
  advanced integer not null default 0,
  remark text not null default '',
  pic text not null default '[]',
  manager_id integer not null references accounts,
  month text,                                -- "YYYYMM" of a monthly assessment; a second one takes its place
  content text,                              -- its criteria with their scores
  create_time integer not null,
  -- Points count in the month that they are for: who assesses somebody may do so when it has just ended.
  time integer not null default 0
) strict;
create unique index one_assessment_a_month on points_entries (store_id, employee_id, month) where month is not null;
create index points_entries_of_person on points_entries (store_id, employee_id, time);

-- One colleague teaches another: until a sum of recharges is reached, or a list of dishes is learnt.
create table apprenticeships (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  type integer not null,                     -- 0 sales, front hall; 1 skills, kitchen
  mentor_id integer not null references accounts,
  mentee_id integer not null references accounts,
  start_time integer not null,
  end_time integer not null,                 -- the last day counts whole
  achievement integer not null default 0,    -- what the apprentice's recharges have to reach, in fen
  bonus integer not null default 0,          -- for the mentor, once the apprentice has graduated
  ratio integer not null default 0,          -- of the apprentice's performance, in hundredths of a percent
  mentee_clause text not null default '',
  mentor_clause text not null default '',
  graduated integer,                         -- when
  terminated integer not null default 0,
  create_time integer not null,
  -- From when on recharges count for a graduation: no month that was over when it was arranged. Those that run keep what they have.
  counted_from integer not null default 0
) strict;
create index apprenticeships_of_mentee on apprenticeships (mentee_id, start_time);
create index apprenticeships_of_mentor on apprenticeships (mentor_id);
create index apprenticeships_of_store on apprenticeships (store_id, start_time);

create table learnt_dishes (
  id integer primary key autoincrement,
  apprenticeship_id integer not null references apprenticeships,
  dish_id integer not null references dishes,
  status integer not null default 0          -- 1 passed
) strict;
create index learnt_dishes_of on learnt_dishes (apprenticeship_id);

create table clause_templates (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  type integer not null,                     -- 0 what the apprentice promises, 1 the mentor
  content text not null
) strict;
create index clause_templates_of_store on clause_templates (store_id, type);

-- The partnership: one root, and everybody once.
create table partners (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  parent_id integer references partners,
  employee_id integer not null references accounts,
  unique (store_id, employee_id)
) strict;
create index partners_below on partners (parent_id);

create table targets (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  month text not null,                       -- "YYYYMM"
  target_sum integer not null,               -- fen
  target_num integer not null,
  unique (store_id, employee_id, month)
) strict;

-- Refunds that the payment provider is still to hear of. They have their number from the start: told again under the same
-- one, it gives back once.
create table refunds_to_tell (payment_id integer primary key references payments) strict;

create view orders_without_guests as select * from orders
where type <> 1 and (start_time is null or (settle_time is null and close_time is not null));

-- Whoever makes or changes a contest, or pairs its people, takes no part in it …
create table contest_makers (
  contest_id integer not null references contests on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (contest_id, account_id)
) strict, without rowid;

-- How this shop began. The demo's guests pay with pretended codes; a restaurant of one's own has real ones.
create table beginning (
  demo integer not null
) strict;

-- Who decides about an expense: whoever was named, as long as they manage here. What waits for somebody who doesn't any
-- more passes to whoever stands highest, and to the applicant only if nobody else stands as high.
create view expenses as
select id, store_id, employee_id, cc_id, title, datetime, sum, location, content, pics, status, create_time,
  iif(
    status <> 1 or exists (
      select 1 from staff
      join accounts on accounts.id = account_id and locked = 0
      join departments on departments.id = department_id and level >= 1
      where staff.store_id = expense_applications.store_id and account_id = approver_id),
    approver_id,
    (select account_id from staff
      join accounts on accounts.id = account_id and locked = 0
      join departments on departments.id = department_id
      where staff.store_id = expense_applications.store_id
      order by level desc, account_id = employee_id, account_id limit 1)
  ) as approver_id
from expense_applications;

-- What came back, was exchanged or given away of meals. `sum` is what it would have cost.
create view abnormal_dishes as
select abnormal_lines.id, kind, abnormal_lines.remark, abnormal_lines.employee_id, approver_id, charged_id,
  abnormal_lines.create_time, order_lines.name as dishes_name, dish_id, order_lines.stall_id, quantity as num,
  cast(round(price * round(quantity * 100) / 100) as integer) as sum, order_lines.create_time as order_time,
  order_id, orders.store_id, table_id, counted_time
from abnormal_lines
cross join order_lines on order_lines.id = line_id
cross join orders on orders.id = order_lines.order_id and start_time is not null;

-- Who makes or changes a recharge activity earns nothing by selling it.
create table activity_makers (
  activity_id integer not null references activities on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (activity_id, account_id)
) strict, without rowid;

-- What people earn on top of their base pay. Entries are only added. A cook earns 10 yuan on a dish in April and hands 3 of
-- them on to a waiter; in May the guests get their money back:
--   id  step      holder  sum    time   part_of  receiver  handed_from
--    1  earned    cook    1000   April
--    2  given     cook    -300   April  1        waiter                 she has 7 left …
--    3  received  waiter   300   April                     1            … and he has 3
--    4  changed   cook    -1000  May    1                               the dish is worth nothing any more:
--    5  given     cook     300   May    1        waiter                 his 3 yuan go back …
--    6  followed  waiter  -300   May    3                               … and come off his pay
-- Pay of April stays as it was, 7 and 3; May brings them -7 and -3. What somebody received can be given on in turn.
create table earnings (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  step text not null check (step in ('earned', 'changed', 'given', 'received', 'followed')),
  holder_id integer not null references accounts, -- whose pay it is part of
  earner_id integer not null references accounts, -- by whose work
  -- Dividends: 0 orders, 1 dishes, 2 recharges, 3 guests. Rewards: 4 rank board, 5 duel, 6 sales board, 7 recharge, 8 mentor
  kind integer not null,
  sum integer not null,                      -- fen
  time integer not null,                     -- when pay counts it: with the business that it is for, unless …
  late integer not null default 0,           -- … that month was over: then it counts when it happened
  order_id integer references orders,
  line_id integer,                           -- one dish of that order
  amount integer not null default 0,         -- what that business came to before discounts, in fen
  create_time integer not null,

  -- Of a dividend's work: with what it is counted together, whatever rules are in force. '1 202704 0 employee 7' is what
  -- employee 7 sold in store 1 in April 2027, by measure 0; it may be a station's, the kitchen's or the store's as well.
  -- Then what it counts for there, and what all came to so far, in hundredths.
  rule_id integer references performance_rules,
  tally text,
  counted integer not null default 0,
  total integer not null default 0,

  -- Of a reward: the contest, board or apprentice that it comes from, and a contest's measure and place
  source_id integer,
  race_type integer,
  ranking integer,

  part_of integer references earnings,       -- the entry, earned or received, that is worth something else since
  receiver_id integer references accounts,   -- to whom this part was given
  handed_from integer references earnings    -- the colleague's entry that it is from
) strict;
create index earnings_of_holder on earnings (store_id, holder_id, time, kind, sum);
create index earnings_of_order on earnings (order_id, line_id, kind, sum);
create index earnings_parts on earnings (part_of) where part_of is not null;
create index earnings_handed_on on earnings (handed_from) where handed_from is not null;
create index earnings_of_source on earnings (source_id, kind, order_id, time, sum) where source_id is not null;
-- What contests gave away
create index earnings_won on earnings (store_id, time) where ranking is not null;
create index earnings_of_tally on earnings (tally) where tally is not null;
-- Only a rule that nobody ever earned by can be deleted: this tells without reading all earnings.
create index earnings_of_rule on earnings (rule_id) where rule_id is not null;

-- All that pay is made of beyond the base, with what a recharge brought to who sold it.
create view pay_entries as
select store_id, holder_id, time, kind, sum, id as earning_id, null as recharge_id from earnings
union all
select store_id, rewards.employee_id, rewards.create_time, 7, amount, null, order_id
from rewards cross join orders on orders.id = order_id where rewards.employee_id is not null;

-- What of a recharge earns something to who sold it: what was for the card, not what paid for a dinner right away. What went
-- back earns nothing.
create view recharges_sold as
select order_id, store_id, member_id, employee_id, settle_time,
  iif(refunded, 0, amount - iif(meal_id is null, 0, meal_payment)) as sold
from orders cross join recharges on order_id = id where settle_time is not null;

-- Bills that were open when payments began to keep what they paid for: the next start works that out, once.
create table open_bills (order_id integer primary key references orders) strict;

-- Who worked where as what, and when: `staff` says what holds today, this what held at any moment. An open bill, a contest or
-- a month that is over asks for its own.
create table jobs (
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  department_id integer references departments,
  stall_id integer references stalls,
  start_time integer not null,               -- 0 for what people did when the shop began to keep this
  end_time integer,                          -- none as long as they do it
  primary key (account_id, store_id, start_time)
) strict, without rowid;
create index jobs_of_store on jobs (store_id, start_time);

-- Orders whose guests sat down. A table that was closed again had none.
create view meals as
select id, store_id, counted_time, people, table_id, coalesce(member_id, 0) as member_id, settle_time,
  coalesce(server_id, (
    select max(account_id) from (
      select account_id from served_tables join tables on tables.id = served_tables.table_id
      where tables.order_id = orders.id
      group by account_id
      having count(*) = (select count(*) from tables where tables.order_id = orders.id))
    having count(*) = 1),
    employee_id) as server_id
from orders
where start_time is not null and (settle_time is not null or close_time is null);

-- What is sold: all dishes of a meal that was checked out, and where guests pay first those that they have paid for.
create view sold_lines as
select order_lines.* from orders join order_lines on order_id = orders.id
where start_time is not null and (settle_time is not null or round > 0);

-- What the menu says comes with one portion of a dish.
create view side_dishes as
select id as dish_id, (
  select json_group_array(json_array(side.id, value ->> 'num', side.name))
  from json_each(dishes.card, '$.extras') join dishes as side on side.id = value ->> 'id'
  where dishes.card ->> 'is_bundle' = 1) as sides
from dishes;

-- How each order stands. Its guests are still to come (reserved) or have a bill to pay (open); they have paid first and wait
-- for their dishes (paid), or have all they paid for (leaving), until their table is cleared.
create view order_stages as
select id as order_id, case
  when close_time is not null then 'cleared'
  when type = 4 then 'reserved'
  when settle_time is null then 'open'
  when payment_scheme = 1 and exists (select 1 from order_lines where order_id = orders.id and to_come) then 'paid'
  else 'leaving' end as stage
from orders;

-- What an order asks for by itself: of a recharge what was agreed, and until the guests sit down their deposit. Where they pay
-- first, dishes that were ordered ahead are paid in its place if they cost more. A meal costs what its dishes cost.
create view order_sums as
select order_id, asked, coalesce(asked, dishes) as gross
from (
  select order_id, dishes, coalesce(recharge, iif(start_time is null and not (payment_scheme = 1 and dishes > deposit), deposit, null)) as asked
  from (
    select orders.id as order_id, start_time, payment_scheme, deposit, iif(refunded, 0, recharges.amount) as recharge,
      (select coalesce(sum(amount), 0) from order_lines where order_id = orders.id) as dishes
    from orders
    left join recharges on recharges.order_id = orders.id
    left join reservations on reservations.order_id = orders.id
  ) as parts
) as sums;

-- What members are still to hear of their recharges. It is taken off before it is sent: two messages read like two recharges.
create table notices_to_send (order_id integer primary key references orders, content text not null) strict;

-- As people read it, in three lists: `paid` is what pay is made of, where a late change stands apart in its own month; `held`
-- what is left of each entry now, to be handed on; `given` what was, with who got it. An entry can have several rows in a list:
-- `id` tells them apart, by the first part that each stands for.
create view earnings_read as
select 'paid' as list, min(id) as id, coalesce(part_of, id) as entry_id, store_id, holder_id, holder_id as person_id, kind, time,
  order_id, line_id, source_id, sum(sum) as held, sum(amount) as amount, sum(counted) as counted,
  max(step in ('received', 'followed')) = 0 as own,
  -- Nothing was paid for it so far: a target was not reached yet.
  count(*) = 1 and sum(sum) = 0 as unpaid
from earnings group by store_id, holder_id, time, kind, coalesce(part_of, id)
union all
select 'held', whole.id, whole.id, whole.store_id, whole.holder_id, whole.holder_id, whole.kind, whole.time, whole.order_id,
  whole.line_id, whole.source_id, whole.sum + coalesce(sum(parts.sum), 0), whole.amount + coalesce(sum(parts.amount), 0),
  whole.counted + coalesce(sum(parts.counted), 0), whole.step = 'earned', 0
from earnings as whole left join earnings as parts on parts.part_of = whole.id
where whole.part_of is null group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id
union all
select 'given', min(parts.id), whole.id, whole.store_id, whole.holder_id, parts.receiver_id, whole.kind, whole.time,
  whole.order_id, whole.line_id, whole.source_id, -sum(parts.sum), whole.amount, whole.counted, whole.step = 'earned', 0
from earnings as whole cross join earnings as parts on parts.part_of = whole.id and parts.step = 'given'
group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id, parts.receiver_id;
