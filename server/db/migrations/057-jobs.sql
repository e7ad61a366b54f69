-- Who worked where as what, and when: `staff` says what holds today, this what held at any moment. An open bill, a contest or
-- a month that is over asks for its own.
create table jobs (
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  department_id integer references departments,
  stall_id integer references stalls,
  start_time integer not null,               -- 0 for what people did when the shop began to keep this
  end_time integer,                          -- none as long as they do it
  primary key (account_id, store_id, start_time)
) strict, without rowid;
create index jobs_of_store on jobs (store_id, start_time);

insert into jobs (account_id, store_id, department_id, stall_id, start_time)
select account_id, store_id, department_id, stall_id, 0 from staff;
-- Of who had left by then nobody knows when that was.
insert into jobs (account_id, store_id, department_id, start_time, end_time)
select account_id, store_id, department_id, 0, 0 from former_staff where true
on conflict do nothing;

-- Whoever comes back after some time is paid from this day on, and not for the time away, which the row began.
alter table base_pay add column back_time integer;
update base_pay set back_time = coalesce(
    (select min(start_time) from base_pay as next
      where next.account_id = base_pay.account_id and next.store_id = base_pay.store_id and next.start_time > base_pay.start_time),
    (select max(entry_time, base_pay.start_time) from staff
      where staff.account_id = base_pay.account_id and staff.store_id = base_pay.store_id))
where amount = 0 and start_time > agreed_time and start_time <= agreed_time + 25 * 3600
  and exists (select 1 from staff where account_id = base_pay.account_id and store_id = base_pay.store_id)
  and exists (select 1 from former_staff where account_id = base_pay.account_id and store_id = base_pay.store_id);

drop table former_staff;
