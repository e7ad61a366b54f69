-- Identity and bank cards are for the store that wrote them: the next one that hires somebody doesn't read them.
alter table accounts add column cards_store_id integer references stores; -- none as long as they are empty
-- Of cards from before, nobody knows who wrote them: it is the store where somebody has worked longest, or had worked last.
update accounts set cards_store_id = coalesce(
  (select store_id from staff where account_id = accounts.id order by entry_time, store_id limit 1),
  (select store_id from jobs where account_id = accounts.id order by end_time desc, store_id limit 1),
  (select min(id) from stores))
where exists (
  select 1 from json_each(file) where key in ('id_card', 'card_front', 'card_back', 'bank_card', 'bank_name') and value <> '');
