-- What people earn on top of their base pay. Entries are only added: what changes an earlier one is a part of it. A dish
-- that came back takes its dividend along like this, and who hands something on has a part with a minus; the colleague gets
-- an entry of their own.
create table earnings (
  id integer primary key,
  store_id integer not null references stores,
  holder_id integer not null references accounts, -- whose pay it is part of
  earner_id integer not null references accounts, -- by whose work
  -- Dividends: 0 orders, 1 dishes, 2 recharges, 3 guests. Rewards: 4 rank board, 5 duel, 6 sales board, 7 recharge, 8 mentor
  kind integer not null,
  sum integer not null,                      -- fen
  time integer not null,                     -- the business that it belongs to; pay counts it there
  order_id integer references orders,
  line_id integer,                           -- one dish of that order
  amount integer not null default 0,         -- what that business came to before discounts, in fen
  create_time integer not null,

  -- Of a dividend: what the rule counted here, and in the whole month so far. All in hundredths.
  rule_id integer references performance_rules,
  month integer,
  counted integer not null default 0,
  total integer not null default 0,

  -- Of a reward: the contest, board or apprentice that it comes from, and a contest's measure and place
  source_id integer,
  race_type integer,
  ranking integer,

  part_of integer references earnings,
  receiver_id integer references accounts    -- to whom this part was handed on
) strict;
create index earnings_of_holder on earnings (store_id, holder_id, time, kind, sum);
create index earnings_of_order on earnings (order_id);
create index earnings_of_rule on earnings (rule_id, earner_id, month) where month is not null;
create index earnings_parts on earnings (part_of) where part_of is not null;
create index earnings_of_source on earnings (source_id, kind) where source_id is not null;

-- What was returned, exchanged or given away is the whole station's, until somebody is charged with it.
alter table abnormal_lines add column charged_id integer references accounts;

-- All that pay is made of beyond the base, with what a recharge brought to who sold it.
create view pay_entries as
select store_id, holder_id, time, kind, sum, order_id, line_id, race_type, ranking from earnings
union all
select store_id, rewards.employee_id, rewards.create_time, 7, amount, order_id, null, null, null
from rewards cross join orders on orders.id = order_id where rewards.employee_id is not null;

-- As people read it: each entry with all its parts, and apart from that what they handed on, with who has it now.
create view earnings_read as
select id, store_id, holder_id, earner_id, kind, time, order_id, line_id, rule_id, source_id,
  receiver_id is not null as handed_on, coalesce(receiver_id, holder_id) as person_id,
  iif(receiver_id is null, sum + coalesce((select sum(sum) from earnings as parts where part_of = earnings.id), 0), -sum)
    as held,
  amount + coalesce((
    select sum(amount) from earnings as parts where part_of = earnings.id and receiver_id is null), 0) as amount,
  counted + coalesce((
    select sum(counted) from earnings as parts where part_of = earnings.id and receiver_id is null), 0) as counted,
  -- Nothing was paid for it so far: a target was not reached yet.
  sum = 0 and not exists (select 1 from earnings as parts where part_of = earnings.id) as unpaid
from earnings where part_of is null or receiver_id is not null;
