-- The figures of a year go through all its meals: the index alone tells what they are.
drop index orders_counted;
create index orders_counted on orders
  (store_id, counted_time, start_time, settle_time, close_time, people, table_id, member_id, server_id, employee_id);
