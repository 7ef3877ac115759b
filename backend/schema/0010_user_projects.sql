-- The cloud copies of the users' projects. A deleted project keeps its row, so that other devices learn of it.

create table public.user_projects (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  client_project_id text not null check (length(client_project_id) between 1 and 400),
  name text not null,
  schema_version integer not null,
  revision bigint not null default 1,
  data jsonb not null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  deleted_at timestamptz,
  unique (user_id, client_project_id)
);
alter table public.user_projects enable row level security;

create function private.describe_project_change(status text, project public.user_projects) returns jsonb
language sql stable
set search_path = ''
as $$
  select jsonb_build_object('status', status) || case status
    -- The device has to keep both versions, so it gets the one it did not know.
    when 'conflict' then to_jsonb(project) - 'user_id'
    else jsonb_build_object(
      'client_project_id', project.client_project_id,
      'id', project.id,
      'revision', project.revision,
      'updated_at', project.updated_at,
      'deleted_at', project.deleted_at
    )
  end
$$;

create function public.list_user_projects_rpc()
returns table (
  id uuid,
  client_project_id text,
  name text,
  schema_version integer,
  revision bigint,
  created_at timestamptz,
  updated_at timestamptz,
  deleted_at timestamptz,
  data jsonb
)
language sql stable security definer
set search_path = ''
as $$
  select p.id, p.client_project_id, p.name, p.schema_version, p.revision, p.created_at, p.updated_at,
    p.deleted_at, p.data
  from public.user_projects p
  where p.user_id = private.require_user()
  order by p.created_at, p.id
$$;

-- `p_expected_revision` is the revision the device last saw; null for a project it believes is not in the cloud.
create function public.upsert_user_project_rpc(
  p_client_project_id text,
  p_name text,
  p_data jsonb,
  p_schema_version integer,
  p_expected_revision bigint default null
) returns jsonb
language plpgsql security definer
set search_path = ''
as $$
declare
  caller uuid := private.require_user();
  project public.user_projects;
begin
  insert into public.user_projects (user_id, client_project_id, name, data, schema_version)
  values (caller, p_client_project_id, left(p_name, 400), p_data, p_schema_version)
  on conflict (user_id, client_project_id) do nothing
  returning * into project;
  if found then
    return private.describe_project_change('success', project);
  end if;

  select * into strict project from public.user_projects
  where user_id = caller and client_project_id = p_client_project_id
  for update;
  if p_expected_revision is null and project.deleted_at is null then
    -- An upload whose answer was lost comes again; it must not count as somebody else's version.
    return private.describe_project_change(
      case when project.data = p_data then 'success' else 'conflict' end, project
    );
  end if;
  if p_expected_revision <> project.revision then
    return private.describe_project_change('conflict', project);
  end if;

  update public.user_projects set
    name = left(p_name, 400),
    data = p_data,
    schema_version = p_schema_version,
    revision = revision + 1,
    updated_at = now(),
    deleted_at = null
  where id = project.id
  returning * into project;
  return private.describe_project_change('success', project);
end
$$;

create function public.delete_user_project_rpc(
  p_client_project_id text,
  p_expected_revision bigint default null
) returns jsonb
language plpgsql security definer
set search_path = ''
as $$
declare
  caller uuid := private.require_user();
  project public.user_projects;
begin
  select * into project from public.user_projects
  where user_id = caller and client_project_id = p_client_project_id
  for update;
  if not found then
    return jsonb_build_object('status', 'not_found', 'client_project_id', p_client_project_id);
  end if;
  if project.deleted_at is null then
    if p_expected_revision <> project.revision then
      return private.describe_project_change('conflict', project);
    end if;
    update public.user_projects set revision = revision + 1, updated_at = now(), deleted_at = now()
    where id = project.id
    returning * into project;
  end if;
  return private.describe_project_change('deleted', project);
end
$$;

grant execute on function
  public.list_user_projects_rpc,
  public.upsert_user_project_rpc,
  public.delete_user_project_rpc
to authenticated;
