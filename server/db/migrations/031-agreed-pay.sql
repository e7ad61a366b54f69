-- When a base pay was agreed on: months that were over by then stay as they were paid, but for a slip of the same month.
alter table base_pay add column agreed_time integer not null default 0;
