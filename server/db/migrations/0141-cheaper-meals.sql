-- With member prices: what the member's last recharge left of the price of this meal, in hundredths of a percent; 0 all of it.
alter table discounts add column rate integer not null default 0;
