-- How many of a coupon are left depends on who may grant them, which the program knows.
drop view coupons_read;
