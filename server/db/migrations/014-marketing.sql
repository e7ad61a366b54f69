-- How many of a coupon one member may be granted; 0 without limit.
alter table coupons add column peo integer not null default 0;

-- 1 it is good for every meal up to its last day, and so never used up.
alter table held_coupons add column unlimited integer not null default 0;

-- A coupon as pages show it: what it gives, and how many nobody has yet. Those that may be shared are granted out of that;
-- all others go to colleagues first. Of a coupon without limit there is nothing to share out.
create view coupons_read as
select coupons.id, coupons.store_id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size,
  use_interval, validity_type, validity, use_start_time, use_end_time, coupons.status, dishes_id, class_id, share, peo,
  coalesce(dishes.name, categories.name, '') as dishes_name,
  case
    when set_size = 0 then 0
    when share then set_size
      - (select count(*) from held_coupons where coupon_id = coupons.id and recharge_id is null)
    else set_size - (select coalesce(sum(num), 0) from coupon_quotas where coupon_id = coupons.id)
  end as remain_num
from coupons
left join dishes on dishes.id = dishes_id
left join categories on categories.id = class_id;

-- What an offer leaves of the price of later meals, in hundredths of a percent; 0 all of it.
alter table activities add column discount integer not null default 0;
-- Dishes that have no part in it, as a list of their numbers
alter table activities add column exclude_dishes text not null default '[]';

-- What a recharge promised holds as it stood when it began, whatever becomes of the offer.
alter table recharges add column range text not null default '[0,1,2,3]';
alter table recharges add column discount integer not null default 0;
alter table recharges add column exclude_dishes text not null default '[]';
alter table recharges add column seller_reward integer not null default 0;
alter table recharges add column sharer_reward integer not null default 0;
create table recharge_coupons (
  recharge_id integer not null references recharges,
  coupon_id integer not null references coupons,
  num integer not null,                      -- 0 without limit
  primary key (recharge_id, coupon_id)
) strict, without rowid;

-- Those that wait for their payment get what the offer says now.
update activity_coupons set num = 1 where num = 0;
update recharges set (range, seller_reward, sharer_reward) = (
  select range, bonus_employee + (amount - meal_payment) * ratio_employee / 10000,
    bonus_sharer + (amount - meal_payment) * ratio_sharer / 10000
  from activities where activities.id = activity_id)
where activity_id is not null and order_id in (select id from orders where settle_time is null);
insert into recharge_coupons
select recharges.order_id, coupon_id, num from recharges join activity_coupons using (activity_id)
where recharges.order_id in (select id from orders where settle_time is null);
