-- The number of a request counts in the store that it was sent to. What was answered just before the update may come again.
update answers set request_id = coalesce(
  (select store_id from sessions where account_id = answers.account_id order by create_time desc limit 1), 0) || ' ' || request_id;
