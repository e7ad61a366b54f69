-- What guests have paid for before they come is sold once they sit down: then it is somebody's business, in that month.
drop view sold_lines;
create view sold_lines as
select order_lines.* from orders join order_lines on order_id = orders.id
where start_time is not null and (settle_time is not null or round > 0);
