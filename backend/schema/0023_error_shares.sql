-- The day's 2,000 entries were one share for everybody: a stranger could fill it, and so could a release with a fault.

drop index public.client_errors_user_id_idx;
create index on public.client_errors (user_id, received_at);
create index on public.client_errors (occurred_at desc, id desc);

-- Anybody may call this: lengths and the number of entries a day are limited, for each account, for everybody who isn't
-- signed in together, and for all. What is too much is dropped.
create or replace function public.log_client_error(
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
declare
  caller uuid := (select id from auth.users where id = auth.uid());
  today timestamptz := now() - interval '1 day';
  is_full boolean;
begin
  delete from public.client_errors where received_at < now() - interval '60 days';
  if caller is null then
    is_full := (select count(*) from public.client_errors where user_id is null and received_at > today) >= 500;
  else
    is_full := (select count(*) from public.client_errors where user_id = caller and received_at > today) >= 50
      or (select count(*) from public.client_errors where user_id is not null and received_at > today) >= 10000;
  end if;
  if is_full then
    return;
  end if;
  insert into public.client_errors (user_id, version, platform, message, stack, trace, occurred_at)
  values (
    caller,
    left(coalesce(p_version, ''), 40),
    left(coalesce(p_platform, ''), 200),
    left(coalesce(p_message, ''), 500),
    left(coalesce(p_stack, ''), 4000),
    array(select left(entry, 80) from unnest(p_trace[1:30]) entry where entry is not null),
    least(coalesce(p_occurred_at, now()), now())
  );
end
$$;
