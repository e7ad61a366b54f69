-- What a dish was sold in stays with its sales, whatever the menu says later.
alter table order_lines add column unit text not null default '份';
update order_lines set unit = (select unit from dishes where id = dish_id)
where dish_id in (select id from dishes where unit <> '份');

-- Portions are whole, and so is the least that can be ordered of them.
update dishes set minimum = ceil(minimum) where by_weight = 0 and minimum <> ceil(minimum);
