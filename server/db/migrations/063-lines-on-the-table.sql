-- The guests have it before them. A gift that was served says so by its time alone; what is made again isn't there.
alter table order_lines add column on_table integer as (status = 3 or (status = 9 and served_time is not null));
