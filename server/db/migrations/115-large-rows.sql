-- Which rows of a job stand in double size on paper, as a JSON list of their places in `content`.
alter table print_jobs add column large text not null default '[]';
