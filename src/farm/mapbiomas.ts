import { logClientError } from '../platform/errorLog';
import { limitTime } from '../platform/limitTime';
import { readSecret, removeSecret, writeSecret } from '../platform/protectedStore';
import { serviceUrl } from '../platform/settings';
import { userKey } from '../platform/userScope';
import type { LatLonBounds } from './farmGeometry';

export const mapbiomasAttribution =
  'MapBiomas Alerta — Sistema de Validação e Refinamento de Alertas de Desmatamento com Imagens de Alta Resolução (CC-BY).';

/** The user's own account at the alerts service. */
export interface MapbiomasAccount {
  email: string;
  senha: string;
  /** The service didn't take it the last time: nothing is watched with it. */
  isRefused?: boolean;
}

/** A clearing that somebody has checked on pictures. */
export interface DeforestationAlert {
  id: string;
  areaHa: number | null;
  data: string | null;
  classe: string;
  imagemAntes?: string;
  imagemDepois?: string;
  emTerraIndigena: boolean;
  emUnidadeConservacao: boolean;
  emAreaEmbargada: boolean;
}

const secretName = () => userKey('velunor:mapbiomas:cred:v1');
const limitMs = 30_000;
const alertLimit = 50;
const dayMs = 86_400_000;

export async function loadMapbiomasAccount(): Promise<MapbiomasAccount | null> {
  try {
    const { email, senha, isRefused } = JSON.parse((await readSecret(secretName())) ?? '{}');
    return email && senha ? { email, senha, ...(isRefused && { isRefused }) } : null;
  } catch {
    return null;
  }
}

/** Null removes it. False when the device keeps no secrets. */
export async function saveMapbiomasAccount(account: MapbiomasAccount | null): Promise<boolean> {
  if (account) return writeSecret(secretName(), JSON.stringify(account));
  await removeSecret(secretName());
  return true;
}

/** Connects the account once the service takes it, unless the user cancels before. */
export async function connectMapbiomasAccount(
  account: MapbiomasAccount,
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

interface GraphqlAnswer<Data> {
  data?: Data | null;
  errors?: { message?: string }[];
}

/** The service complains of what it was asked; its words may repeat login and token, so they go nowhere. */
class ServiceComplaint extends Error {
  constructor(readonly isAboutItself: boolean) {
    super('pedido recusado');
  }
}

class LoginRefusal extends Error {}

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
    throw new ServiceComplaint(/internal|server|servidor|timeout|unavailable/i.test(errors[0].message ?? ''));
  }
  if (!data) throw new Error('resposta vazia');
  return data;
}

/** Fails with a refusal when the service answers but doesn't take the login. */
export async function mapbiomasSignIn(
  { email, senha }: MapbiomasAccount,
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

interface RawAlert {
  alertCode?: string | number;
  areaHa?: number;
  detectedAt?: string;
  publishedAt?: string;
  isInEmbargoedArea?: boolean;
  crossedIndigenousLands?: unknown[];
  crossedConservationUnits?: unknown[];
  publishedImages?: { url?: string; urlMedium?: string }[];
}

function readAlert(raw: RawAlert): DeforestationAlert[] {
  const id = String(raw.alertCode ?? '');
  if (!id) return [];
  const [imagemAntes, imagemDepois] = (raw.publishedImages ?? []).map(
    ({ url, urlMedium }) => urlMedium || url,
  );
  return [
    {
      id,
      areaHa: typeof raw.areaHa === 'number' ? raw.areaHa : null,
      data: raw.publishedAt ?? raw.detectedAt ?? null,
      classe: 'Desmatamento validado (MapBiomas Alerta)',
      ...(imagemAntes && { imagemAntes }),
      ...(imagemDepois && { imagemDepois }),
      emTerraIndigena: (raw.crossedIndigenousLands ?? []).length > 0,
      emUnidadeConservacao: (raw.crossedConservationUnits ?? []).length > 0,
      emAreaEmbargada: raw.isInEmbargoedArea === true,
    },
  ];
}

const alertQueryFields =
  'alertCode areaHa detectedAt publishedAt isInEmbargoedArea crossedIndigenousLands { name } crossedConservationUnits { name } publishedImages { url urlMedium acquiredAt }';

/** A property is named by its CAR code, or by a box around it. */
type AlertsPlace = { carCode: string } | { bbox: LatLonBounds };

/**
 * When there are more alerts than the service sends at once, it may send the oldest: then shorter periods are asked
 * for.
 */
const periodsDays = [365, 90, 20];

async function listAlerts(place: AlertsPlace, token: string): Promise<DeforestationAlert[]> {
  const found = new Map<string, DeforestationAlert>();
  for (const days of periodsDays) {
    const collection = await askForAlerts(place, days, token);
    const alerts = collection.flatMap(readAlert);
    // Alerts that can't be read must not pass for no alerts.
    if (alerts.length === 0 && collection.length > 0) throw new Error('resposta sem alertas');
    for (const alert of alerts) found.set(alert.id, alert);
    if (collection.length < alertLimit) break;
  }
  return [...found.values()];
}

async function askForAlerts(place: AlertsPlace, days: number, token: string): Promise<RawAlert[]> {
  const [declared, filter, value] =
    'carCode' in place
      ? (['$codes: [ID!]', 'propertyCodes: $codes', { codes: [place.carCode] }] as const)
      : (['$bb: [Float!]', 'boundingBox: $bb', { bb: latitudeFirst(place.bbox) }] as const);
  const query = `query alerts(${declared}, $startDate: ISO8601Date, $limit: Int) { alerts(${filter}, startDate: $startDate, dateType: PublishedAt, limit: $limit) { collection { ${alertQueryFields} } } }`;
  const startDate = new Date(Date.now() - days * dayMs).toISOString().slice(0, 10);
  const data = await mapbiomasGraphql<{ alerts?: { collection?: RawAlert[] } }>(
    query,
    { ...value, startDate, limit: alertLimit },
    { token },
  );
  if (!data.alerts?.collection) throw new Error('resposta sem alertas');
  return data.alerts.collection;
}

/** The alerts of the last year; null without an account or an answer. Never throws. */
export async function fetchDeforestationAlerts(
  place: AlertsPlace,
): Promise<{ alerts: DeforestationAlert[] } | 'login-refused' | null> {
  const account = await loadMapbiomasAccount();
  if (!account) return null;
  try {
    const token = await mapbiomasSignIn(account);
    if (account.isRefused) await noteRefusal(account, false);
    return { alerts: await listAlerts(place, token) };
  } catch (error) {
    logClientError(`mapbiomas: alertas falharam (${(error as Error)?.message ?? error})`);
    if (!(error instanceof LoginRefusal)) return null;
    await noteRefusal(account, true);
    return 'login-refused';
  }
}

/** Unless the user has connected with something else meanwhile. */
async function noteRefusal({ email, senha }: MapbiomasAccount, isRefused: boolean): Promise<void> {
  const stored = await loadMapbiomasAccount();
  if (stored?.email === email && stored.senha === senha) {
    await saveMapbiomasAccount({ email, senha, ...(isRefused && { isRefused }) });
  }
}

const latitudeFirst = ({ minLon, minLat, maxLon, maxLat }: LatLonBounds) => [minLat, minLon, maxLat, maxLon];

export function looksLikeCarCode(text: string): boolean {
  return /^[a-z]{2}-\d{7}-[\da-f]{6}/i.test(text);
}
