-- A device only has to hear that a project was deleted: what was in it went out with every pause in typing.

-- Deleted rows come without `data`, but for those of a project that the device still has in another revision.
create or replace function public.list_user_projects_rpc(p_known_revisions jsonb default null)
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
    case
      when p_known_revisions ->> p.client_project_id = p.revision::text then null
      when p.deleted_at is not null and not p_known_revisions ? p.client_project_id then null
      else p.data
    end
  from public.user_projects p
  where p.user_id = private.require_user()
  order by p.created_at, p.id
$$;
