-- What of a recharge earns something to who sold it: what was for the card, not what paid for a dinner right away. What went
-- back earns nothing.
create view recharges_sold as
select order_id, store_id, member_id, employee_id, settle_time,
  iif(refunded, 0, amount - iif(meal_id is null, 0, meal_payment)) as sold
from orders cross join recharges on order_id = id where settle_time is not null;
