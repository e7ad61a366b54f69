-- The house rules that everybody reads.
create table policy_categories (
  id integer primary key,
  store_id integer not null references stores,
  name text not null,
  cover text not null default ''
) strict;
create index policy_categories_of_store on policy_categories (store_id);

create table policies (
  id integer primary key,
  store_id integer not null references stores,
  category_id integer not null references policy_categories,
  title text not null,
  description text not null default '',
  create_time integer not null
) strict;
create index policies_of_store on policies (store_id, category_id);
create index policies_of_category on policies (category_id);

-- Headings and paragraphs of a document, in the order in which they were written.
create table policy_contents (
  id integer primary key,
  policy_id integer not null references policies on delete cascade,
  parent_id integer references policy_contents on delete cascade,
  title text not null default '',            -- empty for a paragraph
  content text not null default ''
) strict;
create index policy_contents_of_rule on policy_contents (policy_id);
create index policy_contents_below on policy_contents (parent_id);

create table policy_readers (
  policy_id integer not null references policies on delete cascade,
  account_id integer not null references accounts,
  progress integer not null,                 -- 1 begun, 100 finished
  primary key (policy_id, account_id)
) strict, without rowid;
