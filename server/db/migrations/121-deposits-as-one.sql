drop view order_sums;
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
