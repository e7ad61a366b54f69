-- Whoever ordered what waits for a printer during the update was asked to tell the kitchen: it comes out with 重打.
-- Its remarks stand in one column with their dishes: in taller letters they are parted where they can't be misread.
update print_jobs set state = null, rows = (
  select json_group_array(
    json(iif(value ->> 'large' and value ->> 'text' glob '*[（：]*', json_set(value, '$.tall', json('true')), value)) order by key)
  from json_each(rows)
)
where state is not 'done' and rows not like '%"right":%';
