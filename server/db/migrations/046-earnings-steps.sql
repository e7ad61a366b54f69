-- The same ledger, which now says of each entry what has happened.
drop view pay_entries;
drop view earnings_read;
create table earlier_earnings as select * from earnings;
drop table earnings;

-- What people earn on top of their base pay. Entries are only added. A cook earns 10 yuan on a dish in April and hands 3 of
-- them on to a waiter; in May the guests get their money back:
--   id  step      holder  sum    time   part_of  receiver  handed_from
--    1  earned    cook    1000   April
--    2  given     cook    -300   April  1        waiter                 she has 7 left …
--    3  received  waiter   300   April                     1            … and he has 3
--    4  changed   cook    -1000  May    1                               the dish is worth nothing any more:
--    5  given     cook     300   May    1        waiter                 his 3 yuan go back …
--    6  followed  waiter  -300   May    3                               … and come off his pay
-- Pay of April stays as it was, 7 and 3; May brings them -7 and -3. What somebody received can be given on in turn.
create table earnings (
  id integer primary key autoincrement,
  store_id integer not null references stores,
  step text not null check (step in ('earned', 'changed', 'given', 'received', 'followed')),
  holder_id integer not null references accounts, -- whose pay it is part of
  earner_id integer not null references accounts, -- by whose work
  -- Dividends: 0 orders, 1 dishes, 2 recharges, 3 guests. Rewards: 4 rank board, 5 duel, 6 sales board, 7 recharge, 8 mentor
  kind integer not null,
  sum integer not null,                      -- fen
  time integer not null,                     -- when pay counts it: with the business that it is for, unless …
  late integer not null default 0,           -- … that month was over: then it counts when it happened
  order_id integer references orders,
  line_id integer,                           -- one dish of that order
  amount integer not null default 0,         -- what that business came to before discounts, in fen
  create_time integer not null,

  -- Of a dividend's work: with what it is counted together, whatever rules are in force. '1 202704 0 employee 7' is what
  -- employee 7 sold in store 1 in April 2027, by measure 0; it may be a station's, the kitchen's or the store's as well.
  -- Then what it counts for there, and what all came to so far, in hundredths.
  rule_id integer references performance_rules,
  tally text,
  counted integer not null default 0,
  total integer not null default 0,

  -- Of a reward: the contest, board or apprentice that it comes from, and a contest's measure and place
  source_id integer,
  race_type integer,
  ranking integer,

  part_of integer references earnings,       -- the entry, earned or received, that is worth something else since
  receiver_id integer references accounts,   -- to whom this part was given
  handed_from integer references earnings    -- the colleague's entry that it is from
) strict;

insert into earnings
select earlier.id, earlier.store_id,
  case
    when earlier.part_of is null then iif(earlier.handed_from is null, 'earned', 'received')
    when earlier.receiver_id is not null then 'given'
    else iif(whole.handed_from is null, 'changed', 'followed')
  end,
  earlier.holder_id, earlier.earner_id, earlier.kind, earlier.sum, earlier.time,
  -- What came after a late change was a part of that; now both are parts of the same entry.
  max(earlier.late, coalesce(direct.late, 0)), earlier.order_id, earlier.line_id,
  iif(earlier.receiver_id is null, earlier.amount, 0), earlier.create_time,
  earlier.rule_id,
  earlier.store_id || ' ' || earlier.month || ' ' || type || ' ' || case
    when stall_id then 'station ' || stall_id
    when is_global = 0 then 'employee ' || earlier.earner_id
    when is_global = 1 then 'kitchen' else 'store' end,
  iif(earlier.receiver_id is null, earlier.counted, 0), earlier.total,
  earlier.source_id, earlier.race_type, earlier.ranking, whole.id, earlier.receiver_id, earlier.handed_from
from earlier_earnings as earlier
left join earlier_earnings as direct on direct.id = earlier.part_of
left join earlier_earnings as whole on whole.id = coalesce(direct.part_of, direct.id)
left join performance_rules on performance_rules.id = earlier.rule_id
order by earlier.id;
drop table earlier_earnings;

create index earnings_of_holder on earnings (store_id, holder_id, time, kind, sum);
create index earnings_of_order on earnings (order_id, line_id, kind, sum);
create index earnings_parts on earnings (part_of) where part_of is not null;
create index earnings_handed_on on earnings (handed_from) where handed_from is not null;
create index earnings_of_source on earnings (source_id, kind, order_id, time, sum) where source_id is not null;
-- What contests gave away
create index earnings_won on earnings (store_id, time) where ranking is not null;
create index earnings_of_tally on earnings (tally) where tally is not null;

-- The count goes on from what was done in all. It used to lose what had counted for an earlier rule.
with done as (
  select tally, max(last) as last, sum(counted) as total
  from (
    select tally, max(id) as last, sum(counted) / count(distinct earner_id) as counted
    from earnings where tally is not null group by tally, order_id, line_id)
  group by tally)
update earnings set total = done.total from done where id = last;

-- All that pay is made of beyond the base, with what a recharge brought to who sold it.
create view pay_entries as
select store_id, holder_id, time, kind, sum, id as earning_id, null as recharge_id from earnings
union all
select store_id, rewards.employee_id, rewards.create_time, 7, amount, null, order_id
from rewards cross join orders on orders.id = order_id where rewards.employee_id is not null;

-- As people read it, in three lists: `paid` is what pay is made of, where a late change stands apart in its own month; `held`
-- what is left of each entry now, to be handed on; `given` what was, with who got it.
create view earnings_read as
select 'paid' as list, coalesce(part_of, id) as id, store_id, holder_id, holder_id as person_id, kind, time, order_id, line_id,
  source_id, sum(sum) as held, sum(amount) as amount, sum(counted) as counted,
  max(step in ('received', 'followed')) = 0 as own,
  -- Nothing was paid for it so far: a target was not reached yet.
  count(*) = 1 and sum(sum) = 0 as unpaid
from earnings group by store_id, holder_id, time, kind, coalesce(part_of, id)
union all
select 'held', whole.id, whole.store_id, whole.holder_id, whole.holder_id, whole.kind, whole.time, whole.order_id,
  whole.line_id, whole.source_id, whole.sum + coalesce(sum(parts.sum), 0), whole.amount + coalesce(sum(parts.amount), 0),
  whole.counted + coalesce(sum(parts.counted), 0), whole.step = 'earned', 0
from earnings as whole left join earnings as parts on parts.part_of = whole.id
where whole.part_of is null group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id
union all
select 'given', whole.id, whole.store_id, whole.holder_id, parts.receiver_id, whole.kind, whole.time, whole.order_id,
  whole.line_id, whole.source_id, -sum(parts.sum), whole.amount, whole.counted, whole.step = 'earned', 0
from earnings as whole cross join earnings as parts on parts.part_of = whole.id and parts.step = 'given'
group by whole.store_id, whole.holder_id, whole.time, whole.kind, whole.id, parts.receiver_id;
