-- How this shop began. The demo's guests pay with pretended codes; a restaurant of one's own has real ones.
create table beginning (
  demo integer not null
) strict;
insert into beginning values (1);
