-- A coupon that came with a recharge has left the stock too. It was paid for, so it is given even when none is left.
drop view coupons_read;
create view coupons_read as
select coupons.id, coupons.store_id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size,
  use_interval, validity_type, validity, use_start_time, use_end_time, coupons.status, dishes_id, class_id, share, peo,
  coalesce(dishes.name, categories.name, '') as dishes_name,
  iif(set_size = 0, 0, max(0, set_size
    - (select count(*) from held_coupons where coupon_id = coupons.id and (share or recharge_id is not null))
    - iif(share, 0, (select coalesce(sum(num), 0) from coupon_quotas where coupon_id = coupons.id)))) as remain_num
from coupons
left join dishes on dishes.id = dishes_id
left join categories on categories.id = class_id;

-- Which gifts and discounts a recharge brought
drop index held_coupons_of_coupon;
create index held_coupons_of_coupon on held_coupons (coupon_id, employee_id, recharge_id);
create index discounts_of_recharge on discounts (recharge_id) where recharge_id is not null;

-- What colleagues who left had not granted goes back to the store.
update coupon_quotas set num = (
  select count(*) from held_coupons
  where held_coupons.coupon_id = coupon_quotas.coupon_id and held_coupons.employee_id = coupon_quotas.employee_id)
where not exists (
  select 1 from staff join coupons on coupons.store_id = staff.store_id
  where account_id = coupon_quotas.employee_id and coupons.id = coupon_quotas.coupon_id);
