-- Cards are good in the whole chain, but each member joined in one store: there they are new.
alter table members add column store_id integer references stores; -- where they joined
update members set store_id = coalesce(
  (select orders.store_id from orders join payments on order_id = orders.id
    where member_id = members.id and status = 1 and refund_of is null
    order by done_time, payments.id limit 1),
  (select store_id from jobs where account_id = introducer_id
    order by start_time <= create_time and coalesce(end_time > create_time, 1) desc, start_time desc, store_id limit 1),
  (select min(id) from stores));
