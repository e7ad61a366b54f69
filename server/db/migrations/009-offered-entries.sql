-- What there is to grant is code. Each entry goes once to the positions it names; what was handed out is remembered, so
-- that a right taken away stays away.
create table offered_entries (
  router text primary key
) strict, without rowid;
insert into offered_entries select distinct router from access_entries;
drop table access_entries;

create index members_of_sharer on members (sharer_id) where sharer_id is not null;
