-- The figures of a year add up the payments of all its orders: the index alone tells them.
drop index payments_of_order;
create index payments_of_order on payments (order_id, status, type, wallet, amount, gift, refund_of, deposit);
