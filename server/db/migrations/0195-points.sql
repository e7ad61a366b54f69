-- Points that staff gain and lose. All are kept in hundredths: a superior's share of a deduction need not be whole.
create table points_categories (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  type integer not null                      -- 0 deductions, 1 additions
) strict;
create index points_categories_of_store on points_categories (store_id);

create table points_rules (
  id integer primary key,
  store_id integer not null references stores,
  category_id integer not null references points_categories,
  content text not null,
  type integer not null,                     -- 0 deducts, 1 adds
  points integer not null,                   -- without a sign; of a range the least …
  points_float integer not null default 0,   -- … and the most, else 0
  jointly integer not null default 0,        -- percent that the responsible superior loses too
  advanced integer not null default 0        -- 1 a B score
) strict;
create index points_rules_of_store on points_rules (store_id, category_id);
create index points_rules_of_category on points_rules (category_id);

-- What everybody reads above the rules, and what managers score once a month.
create table points_settings (
  store_id integer primary key references stores,
  explanation text,
  criteria text not null default '[]'
) strict;

-- The ledger: what anybody has is the sum of their rows.
create table points_entries (
  id integer primary key,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  item text not null,
  rules text not null,                       -- the rule's words as they were
  points integer not null,                   -- below 0 a deduction
  advanced integer not null default 0,
  remark text not null default '',
  pic text not null default '[]',
  manager_id integer not null references accounts,
  month text,                                -- "YYYYMM" of a monthly assessment; a second one takes its place
  content text,                              -- its criteria with their scores
  create_time integer not null
) strict;
create index points_entries_of_person on points_entries (store_id, employee_id, create_time);
create unique index one_assessment_a_month on points_entries (store_id, employee_id, month) where month is not null;
