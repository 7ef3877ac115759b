import { limitTime } from '../../platform/network/limitTime';
import { serviceUrl } from '../../platform/settings';
import { readSecret, removeSecret, writeSecret } from '../../platform/store/protectedStore';
import { userKey } from '../../platform/store/userScope';

/** The user's own account at the alerts service. */
export interface MapbiomasAccount extends MapbiomasCredentials {
  /** The service didn't take it the last time: nothing is watched with it. */
  isRefused?: boolean;
}

const secretName = () => userKey('velunor:mapbiomas:cred:v1');

export async function loadMapbiomasAccount(): Promise<MapbiomasAccount | null> {
  try {
    const { email, senha, isRefused } = JSON.parse((await readSecret(secretName())) ?? '{}');
    return email && senha ? { email, senha, ...(isRefused && { isRefused }) } : null;
  } catch {
    return null;
  }
}

/** Null removes it. False when the device refuses, or keeps no secrets. */
export function saveMapbiomasAccount(account: MapbiomasAccount | null): Promise<boolean> {
  return account ? writeSecret(secretName(), JSON.stringify(account)) : removeSecret(secretName());
}

/** Connects the account once the service takes it, unless the user cancels before. */
export async function connectMapbiomasAccount(
  account: MapbiomasCredentials,
  cancel?: AbortSignal,
): Promise<'connected' | 'refused' | 'failed' | 'not-kept' | 'canceled'> {
  const name = secretName();
  try {
    await mapbiomasSignIn(account, cancel);
  } catch (error) {
    if (cancel?.aborted) return 'canceled';
    return error instanceof LoginRefusal ? 'refused' : 'failed';
  }
  if (cancel?.aborted) return 'canceled';
  // Another user has signed in meanwhile.
  if (secretName() !== name) return 'failed';
  return (await saveMapbiomasAccount(account)) ? 'connected' : 'not-kept';
}

/** Unless the user has connected with something else meanwhile. */
export async function noteRefusal({ email, senha }: MapbiomasAccount, isRefused: boolean): Promise<void> {
  const stored = await loadMapbiomasAccount();
  if (stored?.email === email && stored.senha === senha) {
    await saveMapbiomasAccount({ email, senha, ...(isRefused && { isRefused }) });
  }
}

/** What the user signs in with at the deforestation-alerts service. */
export interface MapbiomasCredentials {
  email: string;
  senha: string;
}

const limitMs = 30_000;

interface GraphqlAnswer<Data> {
  data?: Data | null;
  errors?: { message?: string }[];
}

/** The service answers all complaints alike, its own trouble too: nothing but their words tells these apart. */
const ownTrouble = /internal|server|servidor|timeout|unavailable/i;

/** The service complains of what it was asked; its words may repeat login and token, so they go nowhere. */
class ServiceComplaint extends Error {
  constructor(readonly isAboutItself: boolean) {
    super('pedido recusado');
  }
}

/** The service answers, but doesn't take the login. */
export class LoginRefusal extends Error {}

export async function mapbiomasGraphql<Data>(
  query: string,
  variables: Record<string, unknown>,
  { token, cancel }: { token?: string; cancel?: AbortSignal } = {},
): Promise<Data> {
  const answer = await fetch(serviceUrl('mapbiomas', '/api/v2/graphql'), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    signal: limitTime(limitMs, cancel),
    body: JSON.stringify({ query, variables }),
  });
  if (answer.status === 429 || answer.status >= 500) throw new Error(`HTTP ${answer.status}`);
  const { data, errors }: GraphqlAnswer<Data> = await answer.json().catch(() => {
    throw new Error('resposta ilegível');
  });
  if (Array.isArray(errors) && errors[0]) {
    throw new ServiceComplaint(ownTrouble.test(errors[0].message ?? ''));
  }
  if (!data) throw new Error('resposta vazia');
  return data;
}

/** Fails with a refusal when the service answers but doesn't take the login. */
export async function mapbiomasSignIn(
  { email, senha }: MapbiomasCredentials,
  cancel?: AbortSignal,
): Promise<string> {
  const query =
    'mutation signIn($email: String!, $password: String!) { signIn(email: $email, password: $password) { token } }';
  try {
    const data = await mapbiomasGraphql<{ signIn?: { token?: string } | null }>(
      query,
      { email, password: senha },
      { cancel },
    );
    if (data.signIn === undefined) throw new Error('resposta sem login');
    if (data.signIn?.token) return data.signIn.token;
  } catch (error) {
    if (!(error instanceof ServiceComplaint) || error.isAboutItself) throw error;
  }
  throw new LoginRefusal('login recusado');
}
