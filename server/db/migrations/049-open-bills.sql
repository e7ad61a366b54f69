-- Bills that were open when payments began to keep what they paid for: the next start works that out, once.
create table open_bills (order_id integer primary key references orders) strict;
insert into open_bills
select id from orders
where settle_time is null and close_time is null and type <> 1 and (
  exists (select 1 from payments where order_id = orders.id and status = 1)
  or exists (select 1 from discounts where order_id = orders.id and held_coupon_id is not null));
-- Coupons of a bill are agreed to together: of several requests the last one stays.
update authorizations set status = 2
where type = 3 and status = 0 and id not in (select max(id) from authorizations where type = 3 and status = 0 group by order_id);
update authorizations set details = '{}' where type = 3 and status = 0;
