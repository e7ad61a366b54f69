-- The cart that a line came from: sent again by its phone, with changes or without, it adds only what is new.
alter table order_lines add column cart text not null default '';
