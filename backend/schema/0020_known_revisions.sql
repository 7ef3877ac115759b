-- A device that has a project's revision needs to hear no more of it: every pause in typing asks for this list.

drop function public.list_user_projects_rpc();

-- `p_known_revisions` tells revisions by client project id; rows that still stand there come without `data`.
create function public.list_user_projects_rpc(p_known_revisions jsonb default null)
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
  select p.id, p.client_project_id, p.name, p.schema_version, p.revision, p.created_at, p.updated_at, p.deleted_at,
    case when p_known_revisions ->> p.client_project_id = p.revision::text then null else p.data end
  from public.user_projects p
  where p.user_id = private.require_user()
  order by p.created_at, p.id
$$;

grant execute on function public.list_user_projects_rpc to authenticated;
