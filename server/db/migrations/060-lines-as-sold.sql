-- A line keeps what it was sold by, so that tomorrow's menu changes no bill of today.
alter table order_lines add column by_weight integer not null default 0;
alter table order_lines add column discountable integer not null default 1; -- 0 no percentage and no amount off the bill is taken of it
alter table order_lines add column class_id integer references categories;
update order_lines set by_weight = dishes.by_weight, discountable = dishes.discountable, class_id = dishes.classification_id
from dishes where dishes.id = dish_id;

-- A payment keeps what it was asked for, until it comes: its dishes with their prices, and what each discount takes off, in
-- JSON; nothing for a deposit.
alter table payments add column terms text not null default '';
update payments set terms = '{}' where deposit and lines <> '[]';
alter table payments drop column lines;
alter table recharges add column meal_terms text not null default ''; -- likewise of the meal that it pays the rest of
alter table recharges drop column meal_lines;

-- A manager refused that a coupon takes more off than it was paid with.
alter table discounts add column refused integer not null default 0;

-- The member has shown their code at this table: balance and coupons can pay here, until others may sit there.
alter table orders add column card_open integer not null default 0;
update orders set card_open = 1
where close_time is null and id in (select order_id from discounts where type = 1);
