-- Money that came in, and with a negative amount what went back of it. Every sum of money received reads this.
create view money_received as
select id, order_id, type, amount, refund_of, deposit, employee_id, done_time
from payments where status = 1 and type <> 9;

-- The same with the fen that were rounded off at the checkout: together they make up what an order asked for.
create view received_and_rounded as
select id, order_id, type, amount, refund_of, deposit, employee_id, done_time
from payments where status = 1;
