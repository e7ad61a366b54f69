-- Updates find a position by what it was when it was made, whatever people call it by now.
alter table departments add column began_as text not null default '';
update departments set began_as = name;

-- A renamed one is known by its place among those that every store begins with.
with began (place, name, type, level) as (
  values (0, '服务员', 0, 0), (1, '收银员', 0, 0), (2, '前厅经理', 0, 1), (3, '厨师', 1, 0), (4, '厨师长', 1, 1),
    (5, '财务', 2, 1), (6, '店长', 2, 2), (7, '老板', 2, 3))
update departments set began_as = began.name from began
where departments.name not in (select name from began) and departments.type = began.type
  and departments.level = began.level
  and departments.id = place + (select min(id) from departments as first where first.store_id = departments.store_id)
  and not exists (
    select 1 from departments as other where other.store_id = departments.store_id and other.name = began.name);
