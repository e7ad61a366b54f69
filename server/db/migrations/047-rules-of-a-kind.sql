-- Which rules exclude each other stands here alone: those for the same business. Dishes are paid by amount or by number,
-- never both.
drop index performance_rules_by_place;
alter table performance_rules drop column place;
-- What it pays for: whoever has a rule of their own for it earns by no other.
alter table performance_rules add column business text as (is_global || iif(is_global = 1 or stall_id is not null, ' dishes', ' measure ' || type));
-- … and for whom: only one rule can hold at a time.
alter table performance_rules add column place text as (business || coalesce(' employee ' || employee_id, ' position ' || department_id, ' station ' || stall_id));
create index performance_rules_by_place on performance_rules (store_id, place);
