-- When a dish was sold is asked by the day on which its guests sat down: that is their order's.
drop index order_lines_of_dish;
create index order_lines_of_dish on order_lines (dish_id, create_time, hundredths, order_id);
