-- Who asked for a discount needs no answer once the bill is closed.
update authorizations
set status = 2, decided_time = (select coalesce(settle_time, close_time) from orders where id = order_id)
where type = 3 and status = 0
  and order_id in (select id from orders where settle_time is not null or close_time is not null);
