-- Guests who have paid ahead are still to come, too.
drop view standings;
-- How each order stands. Its guests are still to come (reserved) or have a bill to pay (open); they have paid first and wait
-- for their dishes (paid), or have all they paid for (leaving), until their table is cleared.
create view standings as
select id as order_id, case
  when close_time is not null then 'cleared'
  when type = 4 then 'reserved'
  when settle_time is null then 'open'
  when payment_scheme = 1 and exists (
    select 1 from order_lines
    where order_id = orders.id and draft = 0 and not ended and status <> 3 and not (status = 9 and served_time is not null))
    then 'paid'
  else 'leaving' end as standing
from orders;
