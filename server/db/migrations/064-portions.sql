-- The kitchen has begun it, whatever its waiter says since: it can't be sold to others.
alter table order_lines add column begun integer not null default 0;
-- What it took from the stock, in JSON: [[dish, quantity, the latest stock change then], …], first of its own dish, then of
-- those that come with it.
alter table order_lines add column portions text not null default '[]';
-- Side dishes weren't taken from the stock so far: under -1 they don't go back there.
update order_lines set begun = status not in (0, 1, 6), portions = (
  select json_group_array(json_array(id, portion, stock_change)) from (
    select dish_id as id, quantity as portion, stock_change from dishes where dishes.id = dish_id
    union all
    select value ->> 'id', round(iif(by_weight, 1, quantity) * (value ->> 'num'), 2), -1
    from dishes join json_each(card, '$.extras') where dishes.id = dish_id and card ->> 'is_bundle' = 1))
where status not in (4, 5, 8) and order_id in (select id from orders where close_time is null);
