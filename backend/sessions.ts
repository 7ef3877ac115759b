import { type Database, onlyRow, type UserRow } from './database.ts';
import { Refusal } from './refusal.ts';
import { hashToken, makeRandomToken, readToken, signToken } from './tokens.ts';

const accessTokenSeconds = 3600;
/** Two windows may refresh at once with the same token. */
const reuseGraceSeconds = 10;

/** Sessions: a signed access token for an hour, and a refresh token that is exchanged for the next pair. */
export function createSessions(database: Database, secret: Buffer) {
  async function issueTokens(user: UserRow, sessionId: string, parentHash: string | null) {
    const refreshToken = makeRandomToken();
    await database.query(
      'insert into auth.refresh_tokens (token_hash, session_id, parent_hash) values ($1, $2, $3)',
      [hashToken(refreshToken), sessionId, parentHash],
    );
    const now = Math.floor(Date.now() / 1000);
    const expiresAt = now + accessTokenSeconds;
    return {
      access_token: signToken(secret, {
        sub: user.id,
        role: 'authenticated',
        session_id: sessionId,
        email: user.email,
        iat: now,
        exp: expiresAt,
      }),
      token_type: 'bearer',
      expires_in: accessTokenSeconds,
      expires_at: expiresAt,
      refresh_token: refreshToken,
    };
  }

  return {
    async open(user: UserRow) {
      const session = onlyRow(
        await database.query<{ id: string }>('insert into auth.sessions (user_id) values ($1) returning id', [
          user.id,
        ]),
      );
      await database.query('update auth.users set last_sign_in_at = now() where id = $1', [user.id]);
      return issueTokens(user, session.id, null);
    },

    /** The user of a token whose session was not ended meanwhile. */
    async require(token: string) {
      const claims = readToken(secret, token);
      if (!claims) throw new Refusal(401, 'bad_jwt', 'Invalid or expired access token');
      const { rows } = await database.query<UserRow>(
        'select u.* from auth.users u join auth.sessions s on s.user_id = u.id where u.id = $1 and s.id = $2',
        [claims.sub, claims.session_id],
      );
      if (!rows[0]) throw new Refusal(403, 'session_not_found', 'Session not found');
      return { user: rows[0], sessionId: claims.session_id };
    },

    /**
     * Exchanges a refresh token. One that was used already counts as long as nobody went on with what it gave:
     * the answer may have been lost in a weak network.
     */
    async refresh(refreshToken: string) {
      const hash = hashToken(refreshToken);
      const { rows } = await database.query<{ session_id: string; user: UserRow; is_stale: boolean }>(
        `select t.session_id, to_jsonb(u) as user,
          t.used_at < now() - make_interval(secs => $2) and exists (
            select from auth.refresh_tokens next
            where next.parent_hash = t.token_hash and next.used_at is not null
          ) as is_stale
        from auth.refresh_tokens t
        join auth.sessions s on s.id = t.session_id
        join auth.users u on u.id = s.user_id
        where t.token_hash = $1`,
        [hash, reuseGraceSeconds],
      );
      const found = rows[0];
      if (!found) {
        throw new Refusal(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
      }
      if (found.is_stale) {
        // Two holders of one session: one of them has stolen it.
        await database.query('delete from auth.sessions where id = $1', [found.session_id]);
        throw new Refusal(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used');
      }
      await database.query(
        'update auth.refresh_tokens set used_at = coalesce(used_at, now()) where token_hash = $1',
        [hash],
      );
      await database.query(
        `delete from auth.refresh_tokens where session_id = $1 and used_at < now() - interval '1 day'`,
        [found.session_id],
      );
      return { user: found.user, tokens: await issueTokens(found.user, found.session_id, hash) };
    },

    /** Ends this session, all the others, or both. */
    async end(user: UserRow, sessionId: string, scope: string | null) {
      await database.query(
        'delete from auth.sessions where user_id = $1 and case when id = $2 then $3::boolean else $4::boolean end',
        [user.id, sessionId, scope !== 'others', scope !== 'local'],
      );
    },
  };
}
