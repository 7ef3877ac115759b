import type { Database, UserRow } from './database.ts';
import { hashToken, makeRandomToken } from './tokens.ts';

const lifetimeSeconds = 3600;
const localHosts = ['localhost', '127.0.0.1', '[::1]'];

/** Links that prove, once, that their reader receives an account's mail. */
export function createMailedLinks(database: Database, siteUrl: string) {
  /** A followed link carries a session: it leads to the program's own address or, on one machine, another port. */
  function allowedRedirect(redirectTo: string | null) {
    const site = new URL(siteUrl);
    if (!redirectTo || !URL.canParse(redirectTo)) return site.href;
    const target = new URL(redirectTo);
    target.hash = '';
    const isLocal = [site, target].every(({ hostname }) => localHosts.includes(hostname));
    const isOwn = target.origin === site.origin || (isLocal && /^https?:$/.test(target.protocol));
    return isOwn ? target.href : site.href;
  }

  return {
    allowedRedirect,

    /** `signup` has the password and profile that an account gets when the link confirms it. */
    async make(
      user: Pick<UserRow, 'id'>,
      kind: 'signup' | 'recovery',
      redirectTo: string | null,
      signup: Partial<Pick<UserRow, 'encrypted_password' | 'raw_user_meta_data'>> = {},
    ) {
      const token = makeRandomToken();
      await database.query(
        `insert into auth.one_time_tokens
          (user_id, kind, token_hash, expires_at, encrypted_password, raw_user_meta_data)
        values ($1, $2, $3, now() + make_interval(secs => $4), $5, $6::text::jsonb)
        on conflict (user_id, kind) do update set
          token_hash = excluded.token_hash, expires_at = excluded.expires_at,
          encrypted_password = excluded.encrypted_password, raw_user_meta_data = excluded.raw_user_meta_data`,
        [
          user.id,
          kind,
          hashToken(token),
          lifetimeSeconds,
          signup.encrypted_password ?? null,
          signup.raw_user_meta_data ? JSON.stringify(signup.raw_user_meta_data) : null,
        ],
      );
      const link = new URL('backend/auth/v1/verify', siteUrl);
      link.search = `${new URLSearchParams({ token, type: kind, redirect_to: allowedRedirect(redirectTo) })}`;
      return link.href;
    },

    /** The user whose link this is; undefined when it is expired or was used. */
    async follow(token: string, kind: string) {
      const { rows } = await database.query<UserRow>(
        `with used as (
          delete from auth.one_time_tokens
          where token_hash = $1 and kind = $2 and expires_at > now()
          returning *
        )
        update auth.users set
          email_confirmed_at = coalesce(email_confirmed_at, now()),
          encrypted_password = case when email_confirmed_at is null
            then used.encrypted_password else users.encrypted_password end,
          raw_user_meta_data = case when email_confirmed_at is null
            then coalesce(used.raw_user_meta_data, users.raw_user_meta_data) else users.raw_user_meta_data end
        from used where id = used.user_id
        returning auth.users.*`,
        [hashToken(token), kind],
      );
      return rows[0];
    },
  };
}
