-- What comes with a dish, as it was agreed, in JSON: [[dish, quantity, name], …].
alter table order_lines add column sides text not null default '[]';
-- A banquet has the meal that was agreed, whatever the menu makes of it until then.
alter table reservations add column standard_name text not null default '';
alter table reservations add column standard_sides text not null default '[]'; -- like those of a dish, for one table

-- A dish that was deleted keeps its station: banquets may still have it.
update dishes set stall_id = (
  select stall_id from order_lines where dish_id = dishes.id and stall_id is not null order by create_time desc limit 1)
where removed and stall_id is null and id in (select standard_id from reservations
  union select value ->> 'id' from reservations join dishes as meal on meal.id = standard_id join json_each(meal.card, '$.extras'));

-- What the menu says comes with one portion of a dish.
create view side_dishes as
select id as dish_id, (
  select json_group_array(json_array(side.id, value ->> 'num', side.name))
  from json_each(dishes.card, '$.extras') join dishes as side on side.id = value ->> 'id'
  where dishes.card ->> 'is_bundle' = 1) as sides
from dishes;

-- Guests who are still to come get what it says now. Others have what was taken from the stock for them.
update reservations set
  standard_name = (select name from dishes where id = standard_id),
  standard_sides = (select sides from side_dishes where dish_id = standard_id)
where standard_id is not null and order_id in (select id from orders where type = 4 and close_time is null);
update order_lines set sides = (
  select json_group_array(json_array(value ->> 0, round(iif(by_weight, 1, quantity) * (value ->> 1), 2), value ->> 2))
  from side_dishes join json_each(side_dishes.sides) where side_dishes.dish_id = order_lines.dish_id)
where portions = '[]' and order_id in (select id from orders where type = 4 and close_time is null);
update order_lines set sides = (
  select json_group_array(json_array(dishes.id, portion, dishes.name)) from (
    select value ->> 0 as id, sum(value ->> 1) as portion from json_each(portions)
    where value ->> 0 <> order_lines.dish_id group by value ->> 0) as taken
  join dishes on dishes.id = taken.id)
where portions <> '[]' and order_id in (select id from orders where close_time is null);
