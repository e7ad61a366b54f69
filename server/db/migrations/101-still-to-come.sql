-- The kitchen still owes it to the guests: ordered, and neither on their table nor off their bill.
alter table order_lines add column to_come integer as (not draft and not ended and not on_table);

drop view order_stages;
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
