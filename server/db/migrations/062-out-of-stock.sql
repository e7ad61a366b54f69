-- A dish that was only out of stock for a while, or still is, was never counted: it doesn't run out after its 100th portion.
update dishes set limited = 0, stocks = iif(changes = '-100.0', 0, 100)
from (select dish_id, group_concat(difference, ' ' order by id) as changes from stock_changes group by dish_id)
where dish_id = dishes.id and is_product = 0 and changes in ('-100.0', '-100.0 100.0');
