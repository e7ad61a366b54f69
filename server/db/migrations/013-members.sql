-- Groups that members are put into, one for each. Members without a group have 0.
create table tags (
  id integer primary key,
  name text not null
) strict;
insert into tags (name) values ('某某单位'), ('某某公司'), ('宴会客户');

-- Every message that a store sent. A code is masked before it comes here.
create table sms_records (
  id integer primary key,
  store_id integer not null references stores,
  phone text not null,
  type integer not null,                     -- 0 a code, 1 a notice
  content text not null,
  create_time integer not null
) strict;
create index sms_records_of_store on sms_records (store_id, type);

create index held_coupons_of_recharge on held_coupons (recharge_id) where recharge_id is not null;
