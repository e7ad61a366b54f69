-- What staff may do only with a manager's consent. A request is decided once.
create table authorizations (
  id integer primary key,
  store_id integer not null references stores,
  type integer not null,                     -- 0 dish return, 1 reverse checkout, 2 recharge refund, 3 discount
  status integer not null default 0,         -- 0 waiting, 1 approved, 2 approved but failed, 3 rejected
  employee_id integer not null references accounts,
  order_id integer references orders,
  line_id integer references order_lines,
  sum integer not null default 0,
  remark text not null default '',           -- the requester's reason
  details text not null default '{}',        -- what the approved act needs to know, as JSON
  create_time integer not null,
  approver_id integer references accounts,
  reply text not null default '',            -- the reason of a rejection
  decided_time integer
) strict;
create index authorizations_by_time on authorizations (store_id, create_time);
create index authorizations_of_order on authorizations (order_id, status);

-- With who asked, and the table that it is about.
create view authorization_list as
select authorizations.*, accounts.name as employee_name, portrait as avatar, coalesce(tables.name, '') as room_name
from authorizations
join accounts on accounts.id = authorizations.employee_id
left join orders on orders.id = authorizations.order_id
left join tables on tables.id = orders.table_id;
