drop view earnings_read;

-- As people read it, in three lists: `paid` is what pay is made of, where a late change stands apart in its own month; `held`
-- what is left of each entry now, to be handed on; `given` what was, with who got it. An entry can have several rows in a list:
-- `id` tells them apart, by the first part that each stands for.
create view earnings_read as
select 'paid' as list, min(id) as id, coalesce(part_of, id) as entry_id, store_id, holder_id, holder_id as person_id, kind, time,
  order_id, line_id, source_id, sum(sum) as held, sum(amount) as amount, sum(counted) as counted,
  max(step in ('received', 'followed')) = 0 as own,
  -- Nothing was paid for it so far: a target was not reached yet.
  count(*) = 1 and sum(sum) = 0 as unpaid
from earnings group by store_id, holder_id, time, kind, coalesce(part_of, id)
union all
select 'held', whole.id, whole.id, whole.store_id, whole.holder_id, whole.holder_id, whole.kind, whole.time, whole.order_id,
  whole.line_id, whole.source_id, whole.sum + coalesce(sum(parts.sum), 0), whole.amount + coalesce(sum(parts.amount), 0),
  whole.counted + coalesce(sum(parts.counted), 0), whole.step = 'earned', 0
from earnings as whole left join earnings as parts on parts.part_of = whole.id
where whole.part_of is null group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id
union all
select 'given', min(parts.id), whole.id, whole.store_id, whole.holder_id, parts.receiver_id, whole.kind, whole.time,
  whole.order_id, whole.line_id, whole.source_id, -sum(parts.sum), whole.amount, whole.counted, whole.step = 'earned', 0
from earnings as whole cross join earnings as parts on parts.part_of = whole.id and parts.step = 'given'
group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id, parts.receiver_id;
