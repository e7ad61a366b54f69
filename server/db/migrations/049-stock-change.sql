alter table dishes add column stock_change integer not null default 0; -- the latest of its stock changes

update dishes set stock_change = latest.id
from (select dish_id, max(id) as id from stock_changes group by dish_id) as latest where dish_id = dishes.id;
