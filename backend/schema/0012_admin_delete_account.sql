-- Deletes a login with everything that belongs to it. The console names this file when it is missing.

create function public.admin_delete_account(target_user_id uuid) returns jsonb
language plpgsql security definer
set search_path = ''
as $$
declare
  refusal text;
begin
  perform private.require_admin();
  refusal := case
    when target_user_id = auth.uid() then 'cannot_delete_self'
    when exists (select from public.administrators where user_id = target_user_id and is_owner)
      then 'cannot_delete_owner'
  end;
  if refusal is null then
    delete from auth.users where id = target_user_id;
    if not found then
      refusal := 'not_found';
    end if;
  end if;
  if refusal is null then
    return jsonb_build_object('ok', true);
  end if;
  return jsonb_build_object('ok', false, 'reason', refusal);
end
$$;

grant execute on function public.admin_delete_account to authenticated;
