-- Stations and positions that are gone stay for what was sold, earned and done there.
alter table stalls add column removed integer not null default 0;
alter table departments add column removed integer not null default 0;

-- Who left a store, and what they did there last: the wages of earlier months still name their department.
create table former_staff (
  account_id integer not null references accounts on delete cascade,
  store_id integer not null references stores,
  department_id integer references departments,
  primary key (account_id, store_id)
) strict, without rowid;
insert into former_staff (account_id, store_id)
select distinct account_id, store_id from base_pay
where not exists (select 1 from staff where account_id = base_pay.account_id and store_id = base_pay.store_id);
