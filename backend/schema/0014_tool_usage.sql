-- Which tools the signed-in users open.

create table public.tool_usage_events (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  area text not null,
  tool_id text not null,
  action text not null,
  label text,
  metadata jsonb not null,
  app_version text not null,
  platform text not null,
  session_id text not null,
  occurred_at timestamptz not null,
  received_at timestamptz not null default now()
);
alter table public.tool_usage_events enable row level security;
create index on public.tool_usage_events (occurred_at);
create index on public.tool_usage_events (user_id, received_at);

-- Lengths and the number of events a day are limited, and what is too much is dropped.
create function public.log_tool_usage_event(
  p_area text,
  p_tool_id text,
  p_action text default 'use',
  p_label text default null,
  p_metadata jsonb default null,
  p_app_version text default null,
  p_platform text default null,
  p_session_id text default null,
  p_occurred_at timestamptz default null
) returns void
language plpgsql security definer
set search_path = ''
as $$
declare
  caller uuid := private.require_user();
begin
  if (
    select count(*) from public.tool_usage_events
    where user_id = caller and received_at > now() - interval '1 day'
  ) >= 5000 then
    return;
  end if;
  insert into public.tool_usage_events (
    user_id, area, tool_id, action, label, metadata, app_version, platform, session_id, occurred_at
  ) values (
    caller,
    left(p_area, 60),
    left(p_tool_id, 80),
    left(coalesce(p_action, 'use'), 40),
    left(p_label, 120),
    case when length(p_metadata::text) <= 5000 then p_metadata else '{}' end,
    left(coalesce(p_app_version, ''), 40),
    left(coalesce(p_platform, ''), 200),
    left(coalesce(p_session_id, ''), 80),
    least(coalesce(p_occurred_at, now()), now())
  );
end
$$;

-- The events of the last days, with the names by which they can be searched. Days are those of Brasília.
create function private.recent_tool_usage(days integer, search_text text, only_tool_id text)
returns table (
  user_id uuid,
  email text,
  full_name text,
  area text,
  tool_id text,
  label text,
  occurred_at timestamptz,
  usage_day date
)
language sql stable
set search_path = ''
as $$
  select e.user_id, u.email::text, u.raw_user_meta_data ->> 'full_name', e.area, e.tool_id, e.label,
    e.occurred_at, (e.occurred_at at time zone 'America/Sao_Paulo')::date
  from public.tool_usage_events e
  join auth.users u on u.id = e.user_id
  where e.occurred_at > now() - make_interval(days => greatest(1, least(days, 365)))
    and (only_tool_id is null or e.tool_id = only_tool_id)
    and private.matches(
      search_text, e.tool_id, e.label, e.area, u.email::text, u.raw_user_meta_data ->> 'full_name'
    )
$$;

create function public.admin_tool_usage_overview(p_days integer default 30) returns jsonb
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return (
    select jsonb_build_object(
      'total_events', count(*),
      'unique_users', count(distinct user_id),
      'unique_tools', count(distinct (area, tool_id)),
      'last_event_at', max(occurred_at)
    )
    from private.recent_tool_usage(p_days, null, null)
  );
end
$$;

create function public.admin_tool_usage_summary(
  p_days integer default 30,
  search_text text default null,
  limit_count integer default 100
) returns table (
  area text,
  tool_id text,
  label text,
  total_events bigint,
  unique_users bigint,
  active_days bigint,
  last_used_at timestamptz
)
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return query
  select e.area, e.tool_id, (array_agg(e.label order by e.occurred_at desc))[1], count(*) as events,
    count(distinct e.user_id), count(distinct e.usage_day), max(e.occurred_at)
  from private.recent_tool_usage(p_days, search_text, null) e
  group by e.area, e.tool_id
  order by events desc, e.area, e.tool_id
  limit greatest(0, least(limit_count, 500));
end
$$;

create function public.admin_tool_usage_users(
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
as $$
begin
  perform private.require_admin();
  return query
  select min(e.full_name), min(e.email), e.tool_id, (array_agg(e.label order by e.occurred_at desc))[1],
    count(*) as events, count(distinct e.usage_day), max(e.occurred_at)
  from private.recent_tool_usage(p_days, search_text, p_tool_id) e
  group by e.user_id, e.tool_id
  order by events desc, e.user_id, e.tool_id
  limit greatest(0, least(limit_count, 500));
end
$$;

create function public.admin_tool_usage_daily(
  p_days integer default 14,
  p_tool_id text default null,
  limit_count integer default 200
) returns table (
  usage_day date,
  area text,
  tool_id text,
  label text,
  unique_users bigint,
  total_events bigint
)
language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform private.require_admin();
  return query
  select e.usage_day, e.area, e.tool_id, (array_agg(e.label order by e.occurred_at desc))[1],
    count(distinct e.user_id), count(*) as events
  from private.recent_tool_usage(p_days, null, p_tool_id) e
  group by e.usage_day, e.area, e.tool_id
  order by e.usage_day desc, events desc, e.area, e.tool_id
  limit greatest(0, least(limit_count, 500));
end
$$;

grant execute on function
  public.log_tool_usage_event,
  public.admin_tool_usage_overview,
  public.admin_tool_usage_summary,
  public.admin_tool_usage_users,
  public.admin_tool_usage_daily
to authenticated;
