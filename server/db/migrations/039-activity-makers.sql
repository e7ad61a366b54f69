-- Who makes or changes a recharge activity earns nothing by selling it.
create table activity_makers (
  activity_id integer not null references activities on delete cascade,
  account_id integer not null references accounts on delete cascade,
  primary key (activity_id, account_id)
) strict, without rowid;
