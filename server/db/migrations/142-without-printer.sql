-- What has no printer comes out as soon as it has one.
drop index print_jobs_to_print;
create index print_jobs_to_print on print_jobs (id) where state is not 'done';
