-- Refunds that the payment provider is still to hear of. They have their number from the start: told again under the same
-- one, it gives back once.
create table refunds_to_tell (payment_id integer primary key references payments) strict;

insert into refunds_to_tell
select refunds.id from payments as refunds join payments on payments.id = refunds.refund_of
where refunds.pay_no is null and payments.pay_no is not null;

update payments set pay_no = 'refund-' || id where id in (select payment_id from refunds_to_tell);
