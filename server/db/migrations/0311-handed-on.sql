-- What somebody got from a colleague follows that colleague's entry: if a dish comes back, so does its dividend, from whoever
-- holds it. Each such entry was written right after the part that it is.
alter table earnings add column handed_from integer references earnings;
update earnings set handed_from = (
  select part_of from earnings as parts where parts.id = earnings.id - 1 and parts.receiver_id = earnings.holder_id)
where part_of is null and month is null;
create index earnings_handed_on on earnings (handed_from) where handed_from is not null;

-- How far a rule had counted in a month, whoever earned by it
create index earnings_counted on earnings (rule_id, month) where part_of is null and month is not null;
