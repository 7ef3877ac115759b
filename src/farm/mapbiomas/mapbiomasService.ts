import { limitTime } from '../../platform/limitTime';
import { serviceUrl } from '../../platform/settings';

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
