-- One colleague teaches another: until a sum of recharges is reached, or a list of dishes is learnt.
create table apprenticeships (
  id integer primary key,
  store_id integer not null references stores,
  type integer not null,                     -- 0 sales, front hall; 1 skills, kitchen
  mentor_id integer not null references accounts,
  mentee_id integer not null references accounts,
  start_time integer not null,
  end_time integer not null,                 -- the last day counts whole
  achievement integer not null default 0,    -- what the apprentice's recharges have to reach, in fen
  bonus integer not null default 0,          -- for the mentor, once the apprentice has graduated
  ratio integer not null default 0,          -- of the apprentice's performance, in hundredths of a percent
  mentee_clause text not null default '',
  mentor_clause text not null default '',
  graduated integer,                         -- when
  terminated integer not null default 0,
  create_time integer not null
) strict;
create index apprenticeships_of_mentee on apprenticeships (mentee_id, start_time);
create index apprenticeships_of_mentor on apprenticeships (mentor_id);
create index apprenticeships_of_store on apprenticeships (store_id, start_time);

create table learnt_dishes (
  id integer primary key,
  apprenticeship_id integer not null references apprenticeships,
  dish_id integer not null references dishes,
  status integer not null default 0          -- 1 passed
) strict;
create index learnt_dishes_of on learnt_dishes (apprenticeship_id);

create table clause_templates (
  id integer primary key,
  store_id integer not null references stores,
  type integer not null,                     -- 0 what the apprentice promises, 1 the mentor
  content text not null
) strict;
create index clause_templates_of_store on clause_templates (store_id, type);

-- The partnership: one root, and everybody once.
create table partners (
  id integer primary key,
  store_id integer not null references stores,
  parent_id integer references partners,
  employee_id integer not null references accounts,
  unique (store_id, employee_id)
) strict;
create index partners_below on partners (parent_id);

create table targets (
  id integer primary key,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  month text not null,                       -- "YYYYMM"
  target_sum integer not null,               -- fen
  target_num integer not null,
  unique (store_id, employee_id, month)
) strict;
