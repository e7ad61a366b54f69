-- Customers who eat now and pay later.
create table credit_customers (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  mobile text not null,
  limits integer not null,                   -- the most they may owe, in fen
  discount integer not null,                 -- what they pay of a bill, in hundredths of a percent
  status integer not null,                   -- 0 may put orders on account, 1 may not
  removed integer not null default 0,
  create_time integer not null
) strict;
create index credit_customers_of_store on credit_customers (store_id, create_time);

-- What they owe of an order are its payments of that type.
create table credit_orders (
  order_id integer primary key references orders,
  customer_id integer not null references credit_customers
) strict;
create index credit_orders_of_customer on credit_orders (customer_id);
