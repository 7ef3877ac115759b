-- Whoever signs up may put anything into the account's own data. An administrator's list of accounts shows the names in
-- it, and some as long as a book would make it unusable.

create function private.refuse_long_profile() returns trigger
language plpgsql
set search_path = ''
as $$
begin
  -- An account whose data were longer before can still sign in, and shorten them.
  if length(new.raw_user_meta_data::text) > greatest(4000, coalesce(length(old.raw_user_meta_data::text), 0)) then
    raise exception 'The profile is too long' using errcode = '22001';
  end if;
  return new;
end
$$;

create trigger refuse_long_profile
before insert or update of raw_user_meta_data on auth.users
for each row execute function private.refuse_long_profile();

-- A text of an account's own data as the console lists it.
create function private.profile_text(profile jsonb, name text) returns text
language sql immutable
set search_path = ''
as $$
  select left(profile ->> name, 200)
$$;

create or replace function public.admin_list_accounts(search_text text default null)
returns table (
  user_id uuid,
  email text,
  full_name text,
  blocked boolean,
  city text,
  uf text,
  last_ip_masked text,
  last_seen timestamptz
)
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return query
  select
    u.id,
    u.email::text,
    private.profile_text(u.raw_user_meta_data, 'full_name'),
    coalesce(s.blocked, false),
    private.profile_text(u.raw_user_meta_data, 'city'),
    private.profile_text(u.raw_user_meta_data, 'uf'),
    s.last_ip_masked,
    coalesce(s.last_seen, u.last_sign_in_at) as seen
  from auth.users u
  left join public.account_states s on s.user_id = u.id
  where private.matches(
    search_text,
    u.email::text,
    private.profile_text(u.raw_user_meta_data, 'full_name'),
    private.profile_text(u.raw_user_meta_data, 'city'),
    private.profile_text(u.raw_user_meta_data, 'uf')
  )
  order by seen desc nulls last, u.created_at desc
  limit 500;
end
$$;

create or replace function public.admin_tool_usage_users(
  p_days integer default 30,
  p_tool_id text default null,
  search_text text default null,
  limit_count integer default 100
) returns table (
  full_name text,
  email text,
  tool_id text,
  label text,
  total_events bigint,
  active_days bigint,
  last_used_at timestamptz
)
language plpgsql stable security definer
set search_path = ''
set statement_timeout = '50s'
as $$
begin
  perform private.require_admin();
  return query
  select private.profile_text(u.raw_user_meta_data, 'full_name'), u.email::text, top.tool_id, top.label, top.events,
    top.days, top.last
  from (
    select e.user_id, e.tool_id, (array_agg(e.label order by e.last_used_at desc))[1] as label,
      sum(e.events)::bigint as events, bit_count(bit_or(e.days_used)) as days, max(e.last_used_at) as last
    from private.used_tools(p_days, search_text, p_tool_id) e
    group by e.user_id, e.tool_id
    order by events desc, e.user_id, e.tool_id
    limit greatest(0, least(limit_count, 500))
  ) top
  join auth.users u on u.id = top.user_id
  order by top.events desc, top.user_id, top.tool_id;
end
$$;
