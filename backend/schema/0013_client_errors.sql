-- Errors that the devices report, also signed out; kept for 60 days. The console names this file when it is
-- missing.

create table public.client_errors (
  id bigint generated always as identity primary key,
  user_id uuid references auth.users (id) on delete set null,
  version text not null,
  platform text not null,
  message text not null,
  stack text not null,
  trace text[] not null,
  occurred_at timestamptz not null,
  received_at timestamptz not null default now()
);
alter table public.client_errors enable row level security;
create index on public.client_errors (received_at);
create index on public.client_errors (user_id);

-- Anybody may call this: lengths and the number of entries a day are limited, and what is too much is dropped.
create function public.log_client_error(
  p_version text default null,
  p_platform text default null,
  p_message text default null,
  p_stack text default null,
  p_trace text[] default null,
  p_occurred_at timestamptz default null
) returns void
language plpgsql security definer
set search_path = ''
as $$
begin
  delete from public.client_errors where received_at < now() - interval '60 days';
  if (select count(*) from public.client_errors where received_at > now() - interval '1 day') >= 2000 then
    return;
  end if;
  insert into public.client_errors (user_id, version, platform, message, stack, trace, occurred_at)
  values (
    (select id from auth.users where id = auth.uid()),
    left(coalesce(p_version, ''), 40),
    left(coalesce(p_platform, ''), 200),
    left(coalesce(p_message, ''), 500),
    left(coalesce(p_stack, ''), 4000),
    array(select left(entry, 80) from unnest(p_trace[1:30]) entry where entry is not null),
    least(coalesce(p_occurred_at, now()), now())
  );
end
$$;

create function public.admin_list_client_errors(search_text text default null, limit_count integer default 100)
returns table (
  id bigint,
  message text,
  version text,
  email text,
  platform text,
  occurred_at timestamptz,
  stack text,
  trace text[]
)
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return query
  select e.id, e.message, e.version, u.email::text, e.platform, e.occurred_at, e.stack, e.trace
  from public.client_errors e
  left join auth.users u on u.id = e.user_id
  where private.matches(search_text, e.message, e.version, u.email::text)
  order by e.occurred_at desc, e.id desc
  limit greatest(0, least(limit_count, 500));
end
$$;

grant execute on function public.log_client_error to anon, authenticated;
grant execute on function public.admin_list_client_errors to authenticated;
