/*
 * Answers the account requests. `createAccounts` joins sessions, mailed links and the guess limit
 * into one service, and `findRoute` binds it to the function for a method and path. That function
 * returns an answer or throws a `Refusal` with the status and code for the client. Signing in or
 * following a valid link opens a session, while reading, changing or leaving an account first
 * requires one. Mailed links are stored before they are logged, and following one also confirms
 * the address.
 */
import type { Database, Profile, UserRow } from './database.ts';
import { createGuessLimit } from './guessLimit.ts';
import { createMailedLinks } from './mailedLinks.ts';
import { hashPassword, isPasswordRight } from './passwords.ts';
import { Refusal } from './refusal.ts';
import { createSessions } from './sessions.ts';
import { describeUser, findUser, normalizeEmail, requireEmail, requirePassword, writeUser } from './users.ts';

/**
 * Fields typed `unknown` are as the client sent them; each route converts or checks them before
 * use.
 */
interface AccountRequest {
  query: URLSearchParams;
  body: { email?: unknown; password?: unknown; refresh_token?: unknown; data?: Profile };
  /** The bearer token, empty when there is none. */
  token: string;
  /** Where the request came from. */
  address: string;
}

/**
 * A sign-out sets only a status, a followed link a status and a location, the others only a body.
 * Defaults are left to the caller.
 */
interface AccountAnswer {
  status?: number;
  body?: object;
  location?: string;
}

interface AccountOptions {
  database: Database;
  /**
   * Handed to the sessions only; `AccountService` leaves it out, so the routes don't get it.
   */
  secret: Buffer;
  siteUrl: string;
  needsConfirmation: boolean;
  /** Mails appear there instead of being sent. */
  log: (line: string) => void;
}

/** What the routes work with. */
interface AccountService extends Omit<AccountOptions, 'secret'> {
  sessions: ReturnType<typeof createSessions>;
  links: ReturnType<typeof createMailedLinks>;
  /**
   * Keeps its counts in memory, so one instance has to serve all requests: a new one for each
   * would never reach its limit.
   */
  checkGuess: ReturnType<typeof createGuessLimit>;
}

type Route = (service: AccountService, request: AccountRequest) => Promise<AccountAnswer>;

/**
 * A name is the method, a space and the path after `/auth/v1`, such as `GET /user`.
 */
const routes: Record<string, Route> = {
  'POST /token': grantTokens,
  'POST /signup': signUp,
  'POST /recover': sendRecoveryLink,
  'GET /verify': followLink,
  'GET /user': readUser,
  'PUT /user': changeUser,
  'POST /logout': signOut,
};

/** The account service, as the backend client speaks to it. */
export function createAccounts({ secret, ...options }: AccountOptions) {
  const service: AccountService = {
    ...options,
    sessions: createSessions(options.database, secret),
    links: createMailedLinks(options.database, options.siteUrl),
    checkGuess: createGuessLimit(),
  };
  return {
    /** What answers a request with this method and path. */
    findRoute(name: string) {
      const route = routes[name];
      // An unknown name gives undefined, and the caller decides what to answer.
      return route && ((request: AccountRequest) => route(service, request));
    },
    nameAdministrator: (email: string) => nameAdministrator(service, email),
  };
}

async function grantTokens(service: AccountService, request: AccountRequest): Promise<AccountAnswer> {
  const kind = request.query.get('grant_type');
  if (kind === 'password') return signIn(service, request);
  // A missing grant type is null and is refused here as well.
  if (kind !== 'refresh_token') throw new Refusal(400, 'validation_failed', 'Unsupported grant type');
  const { user, tokens } = await service.sessions.refresh(String(request.body.refresh_token ?? ''));
  return { body: { ...tokens, user: describeUser(user) } };
}

async function signIn(
  { database, sessions, checkGuess }: AccountService,
  { body, address }: AccountRequest,
): Promise<AccountAnswer> {
  const email = normalizeEmail(body.email);
  const user = await findUser(database, email);
  // Runs for an unknown address too, with no stored hash, so those guesses count as well. The key
  // joins place and account: wrong guesses from one place don't use up the tries of another.
  const isRight = await checkGuess(`${address} ${email}`, () =>
    isPasswordRight(String(body.password ?? ''), user?.encrypted_password),
  );
  // Unknown address and wrong password get the same refusal, so it doesn't tell which accounts
  // exist.
  if (!user || !isRight) throw new Refusal(400, 'invalid_credentials', 'Invalid login credentials');
  // Comes after the password check, so that only somebody with the right password learns that the
  // address awaits confirmation.
  if (!user.email_confirmed_at) throw new Refusal(400, 'email_not_confirmed', 'Email not confirmed');
  return { body: { ...(await sessions.open(user)), user: describeUser(user) } };
}

async function signUp(service: AccountService, { body, query }: AccountRequest): Promise<AccountAnswer> {
  const { database, sessions, needsConfirmation } = service;
  const email = requireEmail(body.email);
  const profile = body.data ?? {};
  const hash = await hashPassword(requirePassword(body.password));
  // For a taken address `do nothing` returns no row and leaves the account as it was. `$4` decides
  // whether a new account counts as confirmed at once.
  const created = await writeUser(
    database,
    `insert into auth.users (email, encrypted_password, raw_user_meta_data, email_confirmed_at)
    values ($1, $2, $3::text::jsonb, case when $4 then null else now() end)
    on conflict (email) do nothing returning *`,
    [email, hash, JSON.stringify(profile), needsConfirmation],
  );
  // Has to come before the look at `created`, whose 422 would tell that the address is taken. For
  // the same reason the answer has a random id, not that of the row.
  if (needsConfirmation) {
    // Travels with the link, since for a taken address the insert above stored neither. The
    // account takes them over when the link is followed.
    const signup = { encrypted_password: hash, raw_user_meta_data: profile };
    await mailConfirmation(service, email, signup, query.get('redirect_to'));
    // The answer is the same for an address that has an account: only its owner's mail tells.
    return { body: describeUser({ id: crypto.randomUUID(), email, raw_user_meta_data: profile }) };
  }
  if (!created) throw new Refusal(422, 'user_already_exists', 'User already registered');
  return { body: { ...(await sessions.open(created)), user: describeUser(created) } };
}

/** An account that is confirmed already gets no mail. Another one takes password and profile from its last sign-up. */
async function mailConfirmation(
  { database, links, log }: AccountService,
  email: string,
  signup: Pick<UserRow, 'encrypted_password' | 'raw_user_meta_data'>,
  redirectTo: string | null,
) {
  // Looked up anew, because an unconfirmed account may stem from an earlier sign-up.
  const user = await findUser(database, email);
  if (!user || user.email_confirmed_at) return;
  // Replaces the account's earlier sign-up link, so only the latest one works.
  const link = await links.make(user, 'signup', redirectTo, signup);
  log(`E-mail to ${email}: confirm the account at ${link}`);
}

async function sendRecoveryLink(
  { database, links, log }: AccountService,
  { body, query }: AccountRequest,
): Promise<AccountAnswer> {
  const user = await findUser(database, normalizeEmail(body.email));
  if (user) {
    const link = await links.make(user, 'recovery', query.get('redirect_to'));
    log(`E-mail to ${user.email}: choose a new password at ${link}`);
  }
  // The same empty answer whether or not a mail was written.
  return { body: {} };
}

async function followLink(
  { sessions, links }: AccountService,
  { query }: AccountRequest,
): Promise<AccountAnswer> {
  const kind = query.get('type') ?? '';
  // Uses the link up: a second visit gets undefined and thus the error below.
  const user = await links.follow(query.get('token') ?? '', kind);
  const answer = user
    ? { ...(await sessions.open(user)), type: kind }
    : {
        error: 'access_denied',
        error_code: 'otp_expired',
        error_description: 'Email link is invalid or has expired',
      };
  // Browsers don't send the fragment to a server, so the tokens stay with the page that reads
  // them.
  const fragment = new URLSearchParams(Object.entries(answer).map(([key, value]) => [key, String(value)]));
  // The redirect is checked again here, since the query may have changed after the link was made.
  return { status: 303, location: `${links.allowedRedirect(query.get('redirect_to'))}#${fragment}` };
}

async function readUser({ sessions }: AccountService, { token }: AccountRequest): Promise<AccountAnswer> {
  return { body: describeUser((await sessions.require(token)).user) };
}

async function changeUser(
  { database, sessions }: AccountService,
  { token, body }: AccountRequest,
): Promise<AccountAnswer> {
  const { user, sessionId } = await sessions.require(token);
  // Null keeps the old password, through the `coalesce` below. A refused password throws before
  // anything is written.
  const hash = body.password === undefined ? null : await hashPassword(requirePassword(body.password));
  // `||` merges the top level only: `{"city":"Jataí"}` added to `{"name":"Ana"}` keeps both, while
  // a key present in both takes the new value.
  const changed = await writeUser(
    database,
    `update auth.users set
      encrypted_password = coalesce($2, encrypted_password),
      raw_user_meta_data = raw_user_meta_data || $3::text::jsonb,
      updated_at = now()
    where id = $1 returning *`,
    [user.id, hash, JSON.stringify(body.data ?? {})],
  );
  // The account may have been deleted meanwhile.
  if (!changed) throw new Refusal(403, 'session_not_found', 'Session not found');
  // A new password shuts out whoever signed in with the old one.
  if (hash) await sessions.end(user, sessionId, 'others');
  return { body: describeUser(changed) };
}

async function signOut(
  { sessions }: AccountService,
  { token, query }: AccountRequest,
): Promise<AccountAnswer> {
  const { user, sessionId } = await sessions.require(token);
  // Passed on as sent, null when absent; `sessions.end` decides what it covers.
  await sessions.end(user, sessionId, query.get('scope'));
  return { status: 204 };
}

/**
 * Makes the named account an administrator. One that does not exist yet is created without a password, so that nobody
 * else can take the address, and its owner gets a link to choose one.
 */
async function nameAdministrator({ database, links, siteUrl, log }: AccountService, address: string) {
  const email = normalizeEmail(address);
  // An existing account keeps its password and profile, and the query after this finds it either
  // way.
  await database.query('insert into auth.users (email) values ($1) on conflict do nothing', [email]);
  const user = await findUser(database, email);
  if (!user) throw new Error(`The account of ${email} was not created`);
  await database.query(
    'insert into public.administrators (user_id, is_owner) values ($1, true) on conflict do nothing',
    [user.id],
  );
  // Also true when an earlier link was never used, so naming the same address again gives a fresh
  // one.
  if (!user.encrypted_password) {
    // Following a recovery link confirms the address and opens a session, in which the owner can
    // set the first password.
    const link = await links.make(user, 'recovery', new URL('auth/redefinir-senha', siteUrl).href);
    log(`Administrator ${email}: choose a password at ${link}`);
  }
}
