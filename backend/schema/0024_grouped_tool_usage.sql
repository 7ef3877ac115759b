-- The usage tab failed from a million events in its period: each of them was joined with its user and compared with the
-- search text before it was counted. They are grouped by user and tool first, and names are looked at afterwards.

-- Without settings of its own the function becomes part of the query that calls it.
create or replace function private.matches(search_text text, variadic shown text[]) returns boolean
language sql stable parallel safe
as $$
  select coalesce(search_text, '') = '' or position(
    translate(lower(search_text), 'áàâãäéêèíóôõòöúüç', 'aaaaaeeeiooooouuc')
    in translate(lower(array_to_string(shown, ' ')), 'áàâãäéêèíóôõòöúüç', 'aaaaaeeeiooooouuc')
  ) > 0
$$;

drop function private.recent_tool_usage;

-- What each user did with each tool in the last days. `days_used` has a bit for each day of Brasília, the first day's
-- first. Left to itself the database sorts ten million events to group them, which takes it several times as long.
create function private.used_tools(days integer, search_text text, only_tool_id text)
returns table (
  user_id uuid,
  area text,
  tool_id text,
  label text,
  events bigint,
  days_used bit,
  last_used_at timestamptz
)
language plpgsql stable
set search_path = ''
set work_mem = '64MB'
set plan_cache_mode = 'force_custom_plan'
set enable_sort = off
set jit = off
as $$
#variable_conflict use_column
declare
  since timestamptz := now() - make_interval(days => greatest(1, least(days, 365)));
  -- The zone's own rules, asked once a day and not once an event.
  midnights timestamptz[] := array(
    select day at time zone 'America/Sao_Paulo'
    from generate_series(
      date_trunc('day', since at time zone 'America/Sao_Paulo'), now() at time zone 'America/Sao_Paulo', '1 day'
    ) day
  );
begin
  return query
  select used.*
  from (
    select e.user_id, e.area, e.tool_id, e.label, count(*),
      bit_or(set_bit(repeat('0', 366)::bit(366), width_bucket(e.occurred_at, midnights) - 1, 1)),
      max(e.occurred_at)
    from public.tool_usage_events e
    where e.occurred_at > since and (only_tool_id is null or e.tool_id = only_tool_id)
    group by e.user_id, e.area, e.tool_id, e.label
  ) used
  join auth.users u on u.id = used.user_id
  where private.matches(
    search_text, used.tool_id, used.label, used.area, u.email::text, u.raw_user_meta_data ->> 'full_name'
  );
end
$$;

-- The hosted service ends a user's statement after 8 seconds, unless the procedure that was called asks for more.

create or replace function public.admin_tool_usage_overview(p_days integer default 30) returns jsonb
language plpgsql stable security definer
set search_path = ''
set statement_timeout = '50s'
as $$
begin
  perform private.require_admin();
  return (
    select jsonb_build_object(
      'total_events', coalesce(sum(events), 0),
      'unique_users', count(distinct user_id),
      'unique_tools', count(distinct (area, tool_id)),
      'last_event_at', max(last_used_at)
    )
    from private.used_tools(p_days, null, null)
  );
end
$$;

create or replace function public.admin_tool_usage_summary(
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
set statement_timeout = '50s'
as $$
begin
  perform private.require_admin();
  return query
  select e.area, e.tool_id, (array_agg(e.label order by e.last_used_at desc))[1], sum(e.events)::bigint as total,
    count(distinct e.user_id), bit_count(bit_or(e.days_used)), max(e.last_used_at)
  from private.used_tools(p_days, search_text, null) e
  group by e.area, e.tool_id
  order by total desc, e.area, e.tool_id
  limit greatest(0, least(limit_count, 500));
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
  select u.raw_user_meta_data ->> 'full_name', u.email::text, top.tool_id, top.label, top.events, top.days, top.last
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

-- Goes back day by day until the list is full: most often one or two days fill it.
create or replace function public.admin_tool_usage_daily(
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
set statement_timeout = '50s'
as $$
declare
  since timestamptz := now() - make_interval(days => greatest(1, least(p_days, 365)));
  today date := (now() at time zone 'America/Sao_Paulo')::date;
  room integer := greatest(0, least(limit_count, 500));
  found_rows integer;
begin
  perform private.require_admin();
  for days_ago in 0..(today - (since at time zone 'America/Sao_Paulo')::date) loop
    return query
    select today - days_ago, e.area, e.tool_id, (array_agg(e.label order by e.occurred_at desc))[1],
      count(distinct e.user_id), count(*) as events
    from public.tool_usage_events e
    where e.occurred_at > since
      and e.occurred_at >= (today - days_ago)::timestamp at time zone 'America/Sao_Paulo'
      and e.occurred_at < (today - days_ago + 1)::timestamp at time zone 'America/Sao_Paulo'
      and (p_tool_id is null or e.tool_id = p_tool_id)
    group by e.area, e.tool_id
    order by events desc, e.area, e.tool_id
    limit room;
    get diagnostics found_rows = row_count;
    room := room - found_rows;
    exit when room <= 0;
  end loop;
end
$$;

-- Events go when no procedure reads them back any more. A few at a time: the first call must not clear years away.
create or replace function public.log_tool_usage_event(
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
  delete from public.tool_usage_events where id in (
    select id from public.tool_usage_events
    where occurred_at < now() - interval '365 days'
    order by occurred_at
    limit 20
    for update skip locked
  );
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
