-- Of several tables a meal is the business of the one person who serves them all, else of whoever opened them.
drop view meals;
create view meals as
select id, store_id, counted_time, people, table_id, coalesce(member_id, 0) as member_id, settle_time,
  coalesce(server_id, (
    select max(account_id) from (
      select account_id from served_tables join tables on tables.id = served_tables.table_id
      where tables.order_id = orders.id
      group by account_id
      having count(*) = (select count(*) from tables where tables.order_id = orders.id))
    having count(*) = 1),
    employee_id) as server_id
from orders
where start_time is not null and (settle_time is not null or close_time is null);
