-- A dish keeps the price that it was paid at, whatever is ordered and whoever pays afterwards.
alter table order_lines add column vip integer; -- once it is paid: 1 at the member price, 0 at the ordinary one
update order_lines set vip = exists (
  select 1 from discounts where discounts.order_id = order_lines.order_id and type = 1 and final = 1)
where order_id in (select id from orders where settle_time is not null)
  or order_id in (select order_id from discounts where type = 1 and final = 1)
  or create_time <= (
    select max(create_time) from payments
    where payments.order_id = order_lines.order_id and status = 1 and type <> 9 and refund_of is null and deposit = 0);

-- Member prices count once, however many guests show their card.
delete from discounts where type = 1 and id not in (select min(id) from discounts where type = 1 group by order_id);
create unique index member_prices_of_order on discounts (order_id) where type = 1;

-- What a recharge takes off a meal follows what is eaten, up to `meal_offset`.
alter table recharges add column meal_share integer not null default 0; -- hundredths of a percent; 0 a fixed sum
update recharges set meal_share = coalesce((
  select offset_sum from activities where activities.id = activity_id and type = 1 and double_recharge = 1), 0);
alter table discounts add column recharge_id integer references recharges;
update discounts set recharge_id = (
  select recharges.order_id from recharges join orders on orders.id = recharges.order_id
  where meal_id = discounts.order_id order by abs(settle_time - discounts.create_time) limit 1)
where type = 5;

-- Until now they combined everywhere.
update stores set discount_mode = 1;
