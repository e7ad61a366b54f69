-- A recharge that covers the whole of a meal's bill leaves nothing to pay, and can be asked to close it all the same.
alter table recharges add column closes_meal integer not null default 0;
