-- What pages ask most has to be as quick after five years as in the first: these indexes tell it alone.

-- What mentors and boards brought somebody, since ever
drop index earnings_of_source;
create index earnings_of_source on earnings (source_id, kind, order_id, time, sum) where source_id is not null;

-- Portions sold of a dish
drop index order_lines_of_dish;
create index order_lines_of_dish on order_lines (dish_id, create_time, hundredths);

-- Orders whose guests nobody has seen yet, or ever: all that are neither meals nor recharges.
create view orders_ahead as select * from orders where start_time is null and type <> 1;
create index orders_ahead_of_store on orders (store_id) where start_time is null and type <> 1;

-- What each dish of an order brought
drop index earnings_of_order;
create index earnings_of_order on earnings (order_id, line_id, month, sum);

-- The latest messages
drop index sms_records_of_store;
create index sms_records_of_store on sms_records (store_id, create_time, type);

-- The same pay as before. Where it comes from is looked up only for those who ask.
drop view pay_entries;
create view pay_entries as
select store_id, holder_id, time, kind, sum, id as earning_id, null as recharge_id from earnings
union all
select store_id, rewards.employee_id, rewards.create_time, 7, amount, null, order_id
from rewards cross join orders on orders.id = order_id where rewards.employee_id is not null;
