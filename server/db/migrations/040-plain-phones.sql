-- Numbers of guests who reserved are kept in digits alone, as all others are, so that they are found however they are typed.
update reservations set phone = replace(replace(replace(phone, ' ', ''), '-', ''), '+', '');
update reservations set phone = substr(phone, 3) where phone glob '861??????????' and length(phone) = 13;
