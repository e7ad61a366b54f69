-- What each order comes to at ordinary prices. A recharge asks for its amount. A reservation asks for its deposit until
-- the guests sit down, unless the store is paid first and they have chosen their dishes. A meal asks for its dishes.
create view order_sums as
select order_id, asked,
  coalesce(asked, (select coalesce(sum(amount), 0) from order_lines where order_id = sums.order_id)) as gross
from (
  select orders.id as order_id,
    coalesce(iif(refunded, 0, recharges.amount), iif(
      start_time is null and not (payment_scheme = 1 and exists (select 1 from order_lines where order_id = orders.id)),
      deposit, null)) as asked
  from orders
  join stores on stores.id = orders.store_id
  left join recharges on recharges.order_id = orders.id
  left join reservations on reservations.order_id = orders.id
) as sums;
