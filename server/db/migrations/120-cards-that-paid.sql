-- Whose balance paid, and gets it back.
alter table payments add column member_id integer references members;
update payments set member_id = coalesce(
  (select member_id from balance_entries
    where order_id = payments.order_id and create_time = done_time and principal + gift = -amount),
  (select max(member_id) from balance_entries where order_id = payments.order_id))
where type = 4;
