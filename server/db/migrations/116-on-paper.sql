-- How far a job for the house's own printers is: it waits, has begun and may lie there already, or is done. What has no printer
-- has no state: a printing service takes it.
alter table print_jobs add column state text;
create index print_jobs_to_print on print_jobs (id) where state in ('waits', 'begun');
