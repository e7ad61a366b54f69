-- `order_stages` has taken its place, in shops that ran before it too.
drop view standings;
