-- A dish that came with itself could never be deleted.
update dishes set card = json_set(card, '$.extras', json((
  select json_group_array(json(value)) from json_each(card, '$.extras') where value ->> 'id' <> dishes.id)))
where exists (select 1 from json_each(card, '$.extras') where value ->> 'id' = dishes.id);
