-- Sales boards that were withdrawn before they began: nothing was ever sold by them.
delete from sales_boards where start_time >= end_time;
