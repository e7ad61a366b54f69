-- From when on recharges count for a graduation: no month that was over when it was arranged. Those that run keep what they have.
alter table apprenticeships add column counted_from integer not null default 0;
update apprenticeships set counted_from = start_time;
