-- The number of what was deleted is never given out again: with it, a page that was opened earlier would hit something new.
-- Building the tables anew would delete what hangs on them, so their text alone changes, and SQLite reads it again.
create table counted (id integer primary key autoincrement); -- the first such table makes the one that counts
drop table counted;
pragma writable_schema = on;
update sqlite_schema
set sql = replace(sql, char(10) || '  id integer primary key', char(10) || '  id integer primary key autoincrement')
where type = 'table';
pragma writable_schema = reset;

insert into sqlite_sequence (name, seq)
select name, last from (
  select 'store_groups' as name, max(id) as last from store_groups
  union all select 'stores', max(id) from stores
  union all select 'stalls', max(id) from stalls
  union all select 'departments', max(id) from departments
  union all select 'accounts', max(id) from accounts
  union all select 'categories', max(id) from categories
  union all select 'dishes', max(id) from dishes
  union all select 'stock_changes', max(id) from stock_changes
  union all select 'areas', max(id) from areas
  union all select 'tables', max(id) from tables
  union all select 'orders', max(id) from orders
  union all select 'order_lines', max(id) from order_lines
  union all select 'abnormal_lines', max(id) from abnormal_lines
  union all select 'print_jobs', max(id) from print_jobs
  union all select 'members', max(id) from members
  union all select 'balance_entries', max(id) from balance_entries
  union all select 'activities', max(id) from activities
  union all select 'rewards', max(id) from rewards
  union all select 'coupons', max(id) from coupons
  union all select 'held_coupons', max(id) from held_coupons
  union all select 'payments', max(id) from payments
  union all select 'discounts', max(id) from discounts
  union all select 'authorizations', max(id) from authorizations
  union all select 'shelf_changes', max(id) from shelf_changes
  union all select 'tags', max(id) from tags
  union all select 'sms_records', max(id) from sms_records
  union all select 'performance_rules', max(id) from performance_rules
  union all select 'performance_terms', max(id) from performance_terms
  union all select 'earnings', max(id) from earnings
  union all select 'bill_categories', max(id) from bill_categories
  union all select 'bills', max(id) from bills
  union all select 'expense_applications', max(id) from expense_applications
  union all select 'credit_customers', max(id) from credit_customers
  union all select 'contests', max(id) from contests
  union all select 'duels', max(id) from duels
  union all select 'sales_boards', max(id) from sales_boards
  union all select 'policy_categories', max(id) from policy_categories
  union all select 'policies', max(id) from policies
  union all select 'policy_contents', max(id) from policy_contents
  union all select 'points_categories', max(id) from points_categories
  union all select 'points_rules', max(id) from points_rules
  union all select 'points_entries', max(id) from points_entries
  union all select 'apprenticeships', max(id) from apprenticeships
  union all select 'learnt_dishes', max(id) from learnt_dishes
  union all select 'clause_templates', max(id) from clause_templates
  union all select 'partners', max(id) from partners
  union all select 'targets', max(id) from targets
) where last is not null;
