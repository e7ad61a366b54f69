-- The kitchen has it on paper.
alter table order_lines add column heard integer not null default 0;
-- What guests who are here have ordered was told somehow; what waits for its payment, or for its guests, will be.
update order_lines set heard = 1
where not draft and order_id in (select id from orders where close_time is null and type <> 4);
