-- Nothing that is created from here on is open to the program's users until a grant opens it: they reach the
-- tables only through procedures, which check whose rows they touch.

alter default privileges revoke execute on functions from public;
alter default privileges in schema public revoke execute on functions from anon, authenticated;
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke all on sequences from anon, authenticated;

-- Helpers of the procedures; not served to clients.
create schema private;

-- The signed-in user; refuses everybody else.
create function private.require_user() returns uuid
language plpgsql stable
set search_path = ''
as $$
begin
  if auth.uid() is null then
    raise exception 'Sign in first' using errcode = '42501';
  end if;
  return auth.uid();
end
$$;

-- Whether a search text occurs in what a row shows, whatever the case and the accents. No text finds all.
create function private.matches(search_text text, variadic shown text[]) returns boolean
language sql immutable
set search_path = ''
as $$
  select coalesce(search_text, '') = '' or position(
    translate(lower(search_text), 'áàâãäéêèíóôõòöúüç', 'aaaaaeeeiooooouuc')
    in translate(lower(array_to_string(shown, ' ')), 'áàâãäéêèíóôõòöúüç', 'aaaaaeeeiooooouuc')
  ) > 0
$$;
