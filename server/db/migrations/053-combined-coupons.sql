-- Whether a coupon was paid with beside member prices. It goes on so if the store separates them while the guests still eat.
alter table discounts add column combined integer not null default 0;
update discounts set combined = 1
where final and exists (
  select 1 from orders join stores on stores.id = store_id where orders.id = order_id and discount_mode = 1);
