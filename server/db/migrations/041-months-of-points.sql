-- Points count in the month that they are for: who assesses somebody may do so when it has just ended.
alter table points_entries add column time integer not null default 0;
update points_entries set time = create_time;
drop index points_entries_of_person;
create index points_entries_of_person on points_entries (store_id, employee_id, time);
