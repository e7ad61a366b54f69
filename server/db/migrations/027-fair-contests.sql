-- Whoever makes or changes a contest, or pairs its people, takes no part in it …
create table contest_makers (
  contest_id integer not null references contests on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (contest_id, account_id)
) strict, without rowid;
-- … nor does a dish bring a bonus to who gave it one.
alter table sales_boards add column employee_id integer references accounts;

-- A cook stands by what their station makes, also after they have left it.
alter table duels add column first_stall_id integer references stalls on delete set null;
alter table duels add column second_stall_id integer references stalls on delete set null;
update duels set
  first_stall_id = (select stall_id from staff join contests on contests.id = contest_id
    where account_id = first_id and staff.store_id = contests.store_id),
  second_stall_id = (select stall_id from staff join contests on contests.id = contest_id
    where account_id = second_id and staff.store_id = contests.store_id);
