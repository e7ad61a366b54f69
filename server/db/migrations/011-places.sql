-- Tables and areas that are gone stay for the orders that were served there.
alter table tables add column removed integer not null default 0;
alter table areas add column removed integer not null default 0;

-- When guests pay is settled as their order begins: what was paid may not wait for a payment again.
alter table orders add column payment_scheme integer not null default 0;
update orders set payment_scheme = (select payment_scheme from stores where id = store_id);
drop view order_sums;
create view order_sums as
select order_id, asked,
  coalesce(asked, (select coalesce(sum(amount), 0) from order_lines where order_id = sums.order_id)) as gross
from (
  select orders.id as order_id,
    coalesce(iif(refunded, 0, recharges.amount), iif(
      start_time is null and not (payment_scheme = 1 and exists (select 1 from order_lines where order_id = orders.id)),
      deposit, null)) as asked
  from orders
  left join recharges on recharges.order_id = orders.id
  left join reservations on reservations.order_id = orders.id
) as sums;

-- What a person tells about themselves, as JSON: it is read and written as a whole.
alter table accounts add column file text not null default '{}';

alter table staff add column entry_time integer not null default 0; -- first day of work in this store
update staff set entry_time = (select create_time from accounts where id = account_id);
alter table staff add column discount real;                         -- their own, in percent

-- Base pay outlives the job: whoever leaves gets a last row of 0, and earlier months keep their sums.
create table base_pay (
  account_id integer not null references accounts,
  store_id integer not null references stores,
  start_time integer not null,               -- the day from which it counts
  amount integer not null,                   -- a month
  primary key (account_id, store_id, start_time)
) strict, without rowid;
insert into base_pay select account_id, store_id, start_time, amount from salary_tiers;
drop table salary_tiers;
