-- Weights count in hundredths: as fractions, some products fall just short of the half fen that they are.
drop view line_amounts;
create view line_amounts as
select id, order_id, dish_id, draft,
  cast(round(price * hundredths / 100.0) as integer) as amount,
  cast(round(vip_price * hundredths / 100.0) as integer) as vip_amount
from (
  select *, iif(gift = 0 and status not in (4, 5, 8), cast(round(quantity * 100) as integer), 0) as hundredths
  from order_lines
);
