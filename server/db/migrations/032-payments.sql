-- A payment that is given back stays as it was; the refund is a row of its own with a negative amount.
alter table payments add column refund_of integer references payments;
alter table payments add column code text not null default ''; -- digest of the scanned code: one code pays once
create index payments_waiting on payments (status) where status = 0;
create index payments_refunded on payments (refund_of) where refund_of is not null;

-- One SMS code a phone, kept as a digest.
create table sms_codes (
  phone text primary key,
  digest text not null,
  end_time integer not null
) strict, without rowid;

-- The books of the stand-in for a payment provider: what it was asked to collect, and what the customer does.
create table demo_provider (
  pay_no text primary key,
  amount integer not null,
  result text not null,                      -- paid, refused or expired …
  time integer not null                      -- … from this second on; waiting until then
) strict, without rowid;
