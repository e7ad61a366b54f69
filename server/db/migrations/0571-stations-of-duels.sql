-- The jobs of then tell at which station somebody worked.
alter table duels drop column first_stall_id;
alter table duels drop column second_stall_id;
