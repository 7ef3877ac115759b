-- The hosted service cuts an answer of rows after 1,000 of them and says nothing. An account comes to more projects
-- than that, since deleted ones keep their row: the list is one JSON value, which is never cut.

drop function public.list_user_projects_rpc(jsonb);

-- `p_known_revisions` names by client project id the revision of each project that the device has, 0 where it can't
-- tell. Rows that still stand there come without `data`, and a deleted one comes only to a device that has the project.
create function public.list_user_projects_rpc(p_known_revisions jsonb default null) returns json
language sql stable security definer
set search_path = ''
as $$
  select coalesce(json_agg(project order by project.created_at, project.id), '[]')
  from (
    select p.id, p.client_project_id, p.name, p.schema_version, p.revision, p.created_at, p.updated_at, p.deleted_at,
      case when p_known_revisions ->> p.client_project_id = p.revision::text then null else p.data end as data
    from public.user_projects p
    where p.user_id = private.require_user()
      and (p.deleted_at is null or p_known_revisions is null or p_known_revisions ? p.client_project_id)
  ) project
$$;

grant execute on function public.list_user_projects_rpc to authenticated;

-- What stays of a deleted project is its mark: owners' and neighbours' names and documents go with it.

create or replace function public.delete_user_project_rpc(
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
    update public.user_projects set
      name = '',
      data = 'null',
      revision = revision + 1,
      updated_at = now(),
      deleted_at = now()
    where id = project.id
    returning * into project;
  end if;
  return private.describe_project_change('deleted', project);
end
$$;

update public.user_projects set name = '', data = 'null' where deleted_at is not null;
