-- What members are still to hear of their recharges. It is taken off before it is sent: two messages read like two recharges.
create table notices_to_send (order_id integer primary key references orders, content text not null) strict;
