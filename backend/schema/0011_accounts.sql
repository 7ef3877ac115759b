-- Administrators, blocked accounts and when each account was last seen.

create table public.administrators (
  user_id uuid primary key references auth.users (id) on delete cascade,
  -- The owner's account cannot be deleted from the console.
  is_owner boolean not null default false
);
alter table public.administrators enable row level security;

create table public.account_states (
  user_id uuid primary key references auth.users (id) on delete cascade,
  blocked boolean not null default false,
  blocked_reason text,
  last_seen timestamptz,
  last_ip_masked text
);
alter table public.account_states enable row level security;

create function public.is_admin() returns boolean
language sql stable security definer
set search_path = ''
as $$
  select exists (select from public.administrators where user_id = auth.uid())
$$;

create function private.require_admin() returns void
language plpgsql stable
set search_path = ''
as $$
begin
  if not public.is_admin() then
    raise exception 'Administrators only' using errcode = '42501';
  end if;
end
$$;

-- The first half of the address that the running request came from.
create function private.masked_request_address() returns text
language sql stable
set search_path = ''
as $$
  select case
    when address like '%.%.%.%' then split_part(address, '.', 1) || '.' || split_part(address, '.', 2) || '.x.x'
    when address like '%:%' then split_part(address, ':', 1) || ':' || split_part(address, ':', 2) || ':x'
  end
  from (
    select trim(split_part(
      nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-forwarded-for', ',', 1
    )) as address
  ) request
$$;

-- Asked at every start and return to the program, so it also notes that the account was seen.
create function public.my_account_status()
returns table (blocked boolean, blocked_reason text)
language sql security definer
set search_path = ''
as $$
  insert into public.account_states as state (user_id, last_seen, last_ip_masked)
  values (private.require_user(), now(), private.masked_request_address())
  on conflict (user_id) do update set
    last_seen = excluded.last_seen,
    last_ip_masked = excluded.last_ip_masked
  returning state.blocked, state.blocked_reason
$$;

create function public.admin_overview() returns jsonb
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return jsonb_build_object('total_users', (select count(*) from auth.users));
end
$$;

-- The accounts seen last; a search finds the others.
create function public.admin_list_accounts(search_text text default null)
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
    u.raw_user_meta_data ->> 'full_name',
    coalesce(s.blocked, false),
    u.raw_user_meta_data ->> 'city',
    u.raw_user_meta_data ->> 'uf',
    s.last_ip_masked,
    coalesce(s.last_seen, u.last_sign_in_at) as seen
  from auth.users u
  left join public.account_states s on s.user_id = u.id
  where private.matches(
    search_text,
    u.email::text,
    u.raw_user_meta_data ->> 'full_name',
    u.raw_user_meta_data ->> 'city',
    u.raw_user_meta_data ->> 'uf'
  )
  order by seen desc nulls last, u.created_at desc
  limit 500;
end
$$;

create function public.admin_set_account_blocked(p_user uuid, p_blocked boolean, p_reason text default null)
returns jsonb
language plpgsql security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  if p_user = auth.uid() then
    raise exception 'An administrator cannot block their own account';
  end if;
  -- An account that does not exist fails on the reference.
  insert into public.account_states (user_id, blocked, blocked_reason)
  values (p_user, p_blocked, case when p_blocked then left(p_reason, 500) end)
  on conflict (user_id) do update set
    blocked = excluded.blocked,
    blocked_reason = excluded.blocked_reason;
  return jsonb_build_object('ok', true);
end
$$;

grant execute on function
  public.is_admin,
  public.my_account_status,
  public.admin_overview,
  public.admin_list_accounts,
  public.admin_set_account_blocked
to authenticated;
