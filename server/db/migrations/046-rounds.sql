-- Where guests pay first, each payment is a round of its own: its dishes and its coupons stay as they were paid.
alter table order_lines add column round integer not null default 0; -- the payment that it was a part of, counted within its order; 0 none, or the meal is paid as a whole
alter table discounts add column round integer not null default 0; -- likewise of what was paid with
-- What a payment was asked for, until it comes: the lines in JSON. Dishes that are ordered meanwhile have no part in it.
alter table payments add column lines text not null default '[]';
alter table recharges add column meal_lines text not null default '[]'; -- of the meal that it pays the rest of
-- A manager agreed that its coupons take off so much together.
alter table orders add column coupons_agreed integer not null default 0;
-- What is sold: all dishes of a meal that was checked out, and where guests pay first those that they have paid for.
create view sold_lines as
select order_lines.* from orders join order_lines on order_id = orders.id
where settle_time is not null or round > 0;
