-- What changes an entry of a month that is over is late: it counts when it happens, and earlier pay stays as it was.
alter table earnings add column late integer not null default 0;

drop view earnings_read;
-- As people read it: each entry with all its parts, apart from that what came late, and what they handed on, with who has it.
create view earnings_read as
select id, store_id, holder_id, earner_id, kind, time, order_id, line_id, rule_id, source_id,
  receiver_id is not null and not late as handed_on, iif(late, holder_id, coalesce(receiver_id, holder_id)) as person_id,
  iif(receiver_id is null or late,
    sum + coalesce((select sum(sum) from earnings as parts where part_of = earnings.id and not late), 0), -sum) as held,
  amount + coalesce((
    select sum(amount) from earnings as parts where part_of = earnings.id and receiver_id is null and not late), 0)
    as amount,
  counted + coalesce((
    select sum(counted) from earnings as parts where part_of = earnings.id and receiver_id is null and not late), 0)
    as counted,
  -- Nothing was paid for it so far: a target was not reached yet.
  sum = 0 and not exists (select 1 from earnings as parts where part_of = earnings.id) as unpaid
from earnings where part_of is null or receiver_id is not null or late;
