-- What the figures need to know beyond the ledgers. All of it is written when something happens, and never changes later.

-- Who serves which tables. Business at a table that one person serves is theirs, else theirs who opened it …
create table served_tables (
  table_id integer not null references tables on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (table_id, account_id)
) strict, without rowid;
create index served_tables_of_account on served_tables (account_id);
-- … and the order keeps whose it was once it is settled.
alter table orders add column server_id integer references accounts;

alter table dishes add column gross_profit integer;                    -- estimated cost of a portion; none if nobody did
alter table dishes add column create_time integer not null default 0;

-- A line keeps station and cost like its price: as they were when it was ordered.
alter table order_lines add column stall_id integer references stalls on delete set null;
alter table order_lines add column cost integer;
update order_lines set stall_id = (select stall_id from dishes where id = dish_id);

alter table payments add column wallet text not null default 'saobei'; -- wechat, alipay, or whatever else the provider took
alter table demo_provider add column wallet text not null default 'saobei';
-- The part of a balance payment that had been given to the member: a discount, and no money.
alter table payments add column gift integer not null default 0;
update payments set gift = coalesce((select -sum(gift) from balance_entries where order_id = payments.order_id), 0)
where type = 4 and id = (select max(id) from payments as other where other.order_id = payments.order_id and type = 4);

-- The same money as before. `paid` is what it was worth to the shop, `ahead` tells what came before the guests did.
drop view money_received;
drop view received_and_rounded;
create view received_and_rounded as
select id, order_id, type, wallet, amount, gift, amount - gift as paid, refund_of, deposit, employee_id, done_time,
  case type when 4 then 'balance' when 5 then 'account' when 9 then 'rounding' else wallet end as channel,
  coalesce((select deposit from payments as refunded where refunded.id = payments.refund_of), deposit) as ahead
from payments where status = 1;
create view money_received as select * from received_and_rounded where type not in (5, 9);

-- When members were last here. Who never came counts from the day they joined.
create view last_visits as
select id as member_id,
  coalesce((select max(settle_time) from orders where member_id = members.id and type <> 1), create_time) as time
from members;

-- An order belongs to the time when its guests sat down, a recharge to that of its payment; who is still expected, to that
-- of the reservation.
alter table orders add column counted_time integer
  as (case when start_time is not null then start_time when type = 1 then settle_time else create_time end);
create index orders_counted on orders (store_id, counted_time);

-- Orders whose guests sat down. A table that was closed again had none.
create view meals as
select id, store_id, counted_time, people, table_id, coalesce(member_id, 0) as member_id, settle_time,
  coalesce(server_id,
    (select max(account_id) from served_tables where table_id = orders.table_id having count(*) = 1),
    employee_id) as server_id
from orders
where start_time is not null and (settle_time is not null or close_time is null);

drop index order_lines_of_order;
create index order_lines_of_order on order_lines (order_id, dish_id, stall_id, hundredths, amount, cost);
create index visits_of_member on orders (member_id, settle_time) where type <> 1;
create index payments_ahead on payments (done_time) where deposit = 1;
create index balance_entries_by_time on balance_entries (store_id, create_time);
create index members_by_time on members (create_time);
