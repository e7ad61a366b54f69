-- A banquet has its meal once for each table: it can be returned there, and the table closed, while the others go on.
alter table order_lines add column for_table_id integer references tables; -- the one of several tables that it is for
