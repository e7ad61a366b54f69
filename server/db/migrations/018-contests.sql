-- Colleagues compete: for the places of a board, or two by two.
create table contests (
  id integer primary key,
  store_id integer not null references stores,
  activity_type integer not null,            -- 0 rank board, 1 duels
  department integer not null,               -- 0 front hall, 1 kitchen, 2 everybody
  race_type integer not null,                -- 0 business, 1 new members, 2 recharges, 3 gross margin
  award text not null,                       -- the prizes, from the first place on
  start_line real not null default 0,        -- what it takes to get one: yuan, members or portions
  start_time integer not null,
  end_time integer not null,                 -- the last day counts whole
  remark text not null default '',
  standings text                             -- as they were in the end, once every bill of the last day was closed
) strict;
create index contests_of_store on contests (store_id, end_time);

create table duels (
  id integer primary key,
  contest_id integer not null references contests on delete cascade,
  first_id integer not null references accounts,
  second_id integer not null references accounts,
  check (first_id <> second_id)
) strict;
create index duels_of_contest on duels (contest_id);

-- A dish that brings who sells it something extra.
create table sales_boards (
  id integer primary key,
  store_id integer not null references stores,
  dish_id integer not null references dishes,
  sum integer not null,                      -- for a portion, in fen
  start_time integer not null default 0,     -- 0 from the moment it was made
  end_time integer not null,
  create_time integer not null
) strict;
create index sales_boards_of_store on sales_boards (store_id, end_time);
create index sales_boards_of_dish on sales_boards (dish_id);
