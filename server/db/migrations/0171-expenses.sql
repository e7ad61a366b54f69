-- What people advanced for the shop, and whether they get it back. Nothing of it stands in the books until somebody books it.
create table expense_applications (
  id integer primary key,
  store_id integer not null references stores,
  employee_id integer not null references accounts,
  approver_id integer not null references accounts,
  cc_id integer references accounts,
  title text not null,
  datetime integer not null,                 -- the day the money was advanced, by its first second
  sum integer not null,                      -- fen
  location text not null,
  content text not null,
  pics text not null,                        -- addresses, a JSON list
  status integer not null default 1,         -- 1 waits, 2 approved, 3 rejected
  remark text not null default '',           -- said with the decision
  create_time integer not null,
  decided_time integer
) strict;
create index expenses_of_applicant on expense_applications (employee_id, store_id, create_time);
create index expenses_of_approver on expense_applications (approver_id, store_id, create_time);
create index expenses_of_cc on expense_applications (cc_id, store_id, create_time);
