-- What a board or an apprentice brought on one order is asked for each time that an order is settled.
drop index earnings_of_source;
create index earnings_of_source on earnings (source_id, kind, order_id) where source_id is not null;
