alter table dishes add column limited integer not null default 0; -- 1 somebody said how much is left, and every portion counts

-- The 100 portions that each dish began with were used up, though nobody had counted them.
update dishes set limited = 1 where is_product = 1 or id in (select dish_id from stock_changes);
update dishes set stocks = 100 where limited = 0;
