-- All that are neither meals nor recharges: the guests are still expected, never came, or left before they ate. They are
-- few, so what is asked of all meals ever is quicker asked of all orders, less these.
drop index orders_ahead_of_store;
drop view orders_ahead;
create view orders_without_guests as select * from orders
where type <> 1 and (start_time is null or (settle_time is null and close_time is not null));
create index orders_without_guests_of on orders (store_id)
where type <> 1 and (start_time is null or (settle_time is null and close_time is not null));

-- When members were here, the latest last
create index visits_by_time on orders (settle_time, member_id) where type <> 1 and member_id is not null;
create index members_who_recharged on balance_entries (member_id) where type = 1;

-- What contests gave away
create index earnings_won on earnings (store_id, time) where ranking is not null;

-- What came back, was exchanged or given away of meals. `sum` is what it would have cost.
create view abnormal_dishes as
select abnormal_lines.id, kind, abnormal_lines.remark, abnormal_lines.employee_id, approver_id, charged_id,
  abnormal_lines.create_time, order_lines.name as dishes_name, dish_id, order_lines.stall_id, quantity as num,
  cast(round(price * round(quantity * 100) / 100) as integer) as sum, order_lines.create_time as order_time,
  order_id, meals.store_id, table_id, counted_time
from abnormal_lines
cross join order_lines on order_lines.id = line_id
cross join meals on meals.id = order_lines.order_id;
