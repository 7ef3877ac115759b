-- The console's search for an account took 1.6 s among 200,000: it asks for three texts of each. A function without
-- settings of its own becomes part of the query that calls it, and the query can be shared out among processes.
create or replace function private.profile_text(profile jsonb, name text) returns text
language sql immutable parallel safe
as $$
  select left(profile ->> name, 200)
$$;
