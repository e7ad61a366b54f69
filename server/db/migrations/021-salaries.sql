-- Base pay per month, by the day from which it counts: a raise is a new row.
create table salary_tiers (
  account_id integer not null,
  store_id integer not null,
  start_time integer not null,
  amount integer not null,
  primary key (account_id, store_id, start_time),
  foreign key (account_id, store_id) references staff on delete cascade
) strict, without rowid;
