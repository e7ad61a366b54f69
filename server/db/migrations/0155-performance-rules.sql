-- What people earn on top of their base pay, and since when. A rule that was in force is never changed.

create table performance_rules (
  id integer primary key,
  store_id integer not null references stores,
  -- For whom: one of these
  employee_id integer references accounts,
  department_id integer references departments,
  stall_id integer references stalls,
  is_global integer not null,                -- 0 their own business, 1 the kitchen's, 2 the whole store's
  type integer not null,                     -- 0 amount, 1 dishes, 2 recharges, 3 guests
  tiers text not null,                       -- [{ aim, bonus, ratio }], in hundredths
  shares text not null default '{}',         -- of a station's people: account id to hundredths of a percent
  -- What only one rule can hold at a time. Dishes are paid by amount or by number, never both.
  place text not null as (
    is_global || iif(is_global = 1 or stall_id is not null, ' dishes', ' measure ' || type) ||
    coalesce(' employee ' || employee_id, ' position ' || department_id, ' station ' || stall_id)
  ) stored,
  check ((employee_id is not null) + (department_id is not null) + (stall_id is not null) = 1)
) strict;
create index performance_rules_by_place on performance_rules (store_id, place);

-- When a rule was, is or will be in force: a rule that is started again has one more.
create table performance_terms (
  id integer primary key,
  rule_id integer not null references performance_rules on delete cascade,
  start_time integer not null,
  stop_time integer,                         -- when somebody wants it to end
  end_time integer                           -- then, or as soon as another rule takes its place
) strict;
create index performance_terms_of_rule on performance_terms (rule_id, start_time);
