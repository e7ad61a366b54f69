-- Who decides about an expense: whoever was named, as long as they manage here. What waits for somebody who doesn't any
-- more passes to whoever stands highest, and to the applicant only if nobody else stands as high.
create view expenses as
select id, store_id, employee_id, cc_id, title, datetime, sum, location, content, pics, status, create_time,
  iif(
    status <> 1 or exists (
      select 1 from staff
      join accounts on accounts.id = account_id and locked = 0
      join departments on departments.id = department_id and level >= 1
      where staff.store_id = expense_applications.store_id and account_id = approver_id),
    approver_id,
    (select account_id from staff
      join accounts on accounts.id = account_id and locked = 0
      join departments on departments.id = department_id
      where staff.store_id = expense_applications.store_id
      order by level desc, account_id = employee_id, account_id limit 1)
  ) as approver_id
from expense_applications;

-- Dishes that came back or were given away, also where the guests left without a meal: nothing leaves a bill unseen.
drop view abnormal_dishes;
create view abnormal_dishes as
select abnormal_lines.id, kind, abnormal_lines.remark, abnormal_lines.employee_id, approver_id, charged_id,
  abnormal_lines.create_time, order_lines.name as dishes_name, dish_id, order_lines.stall_id, quantity as num,
  cast(round(price * round(quantity * 100) / 100) as integer) as sum, order_lines.create_time as order_time,
  order_id, orders.store_id, table_id, counted_time
from abnormal_lines
cross join order_lines on order_lines.id = line_id
cross join orders on orders.id = order_lines.order_id and start_time is not null;
