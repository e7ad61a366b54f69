-- What stands on paper, row by row and by its columns, as JSON. `content` says the same in lines.
alter table print_jobs add column rows text not null default '[]';
-- A letter that nobody can type parts the lines: whatever else stands in JSON for the end of one, people may have typed.
update print_jobs set rows = (
  select json_group_array(json_object('text', value, 'large', json(iif(key in (select value from json_each(large)), 'true', 'false'))) order by key)
  from json_each('[' || replace(json_quote(replace(content, char(10), char(0xe000))), char(0xe000), '","') || ']')
);
alter table print_jobs drop column large;
