import { logClientError } from '../platform/errorLog';
import { limitTime } from '../platform/limitTime';
import { readSecret, removeSecret, writeSecret } from '../platform/protectedStore';
import { serviceUrl } from '../platform/settings';
import type { LatLonBounds } from './farmGeometry';

export const mapbiomasAttribution =
  'MapBiomas Alerta — Sistema de Validação e Refinamento de Alertas de Desmatamento com Imagens de Alta Resolução (CC-BY).';

/** The user's own account at the alerts service. */
export interface MapbiomasAccount {
  email: string;
  senha: string;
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

const secretName = 'velunor:mapbiomas:cred:v1';
const limitMs = 30_000;
const alertLimit = 50;
const yearMs = 365 * 86_400_000;

export async function loadMapbiomasAccount(): Promise<MapbiomasAccount | null> {
  try {
    const { email, senha } = JSON.parse((await readSecret(secretName)) ?? '{}');
    return email && senha ? { email, senha } : null;
  } catch {
    return null;
  }
}

/** Null removes it. False when the device keeps no secrets. */
export async function saveMapbiomasAccount(account: MapbiomasAccount | null): Promise<boolean> {
  if (account) return writeSecret(secretName, JSON.stringify(account));
  await removeSecret(secretName);
  return true;
}

interface GraphqlAnswer<Data> {
  data?: Data | null;
  errors?: { message?: string }[];
}

export async function mapbiomasGraphql<Data>(
  query: string,
  variables: Record<string, unknown>,
  token?: string,
): Promise<Data> {
  const answer = await fetch(serviceUrl('mapbiomas', '/api/v2/graphql'), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    signal: limitTime(limitMs),
    body: JSON.stringify({ query, variables }),
  });
  const { data, errors }: GraphqlAnswer<Data> = await answer.json();
  if (errors?.[0]) throw new Error(errors[0].message);
  if (!data) throw new Error('resposta vazia');
  return data;
}

export async function mapbiomasSignIn({ email, senha }: MapbiomasAccount): Promise<string> {
  const query =
    'mutation signIn($email: String!, $password: String!) { signIn(email: $email, password: $password) { token } }';
  const data = await mapbiomasGraphql<{ signIn?: { token?: string } }>(query, { email, password: senha });
  if (!data.signIn?.token) throw new Error('signIn sem token');
  return data.signIn.token;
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

const alertFields =
  'alertCode areaHa detectedAt publishedAt isInEmbargoedArea crossedIndigenousLands { name } crossedConservationUnits { name } publishedImages { url urlMedium acquiredAt }';

/** A property is named by its CAR code, or by a box around it. */
export type AlertsPlace = { carCode: string } | { bbox: LatLonBounds };

/** The alerts of the last year; null without an account or an answer. Never throws. */
export async function fetchDeforestationAlerts(
  place: AlertsPlace,
): Promise<{ alerts: DeforestationAlert[] } | null> {
  const account = await loadMapbiomasAccount();
  if (!account) return null;
  try {
    const token = await mapbiomasSignIn(account);
    const [declared, filter, value] =
      'carCode' in place
        ? (['$codes: [ID!]', 'propertyCodes: $codes', { codes: [place.carCode] }] as const)
        : (['$bb: [Float!]', 'boundingBox: $bb', { bb: latitudeFirst(place.bbox) }] as const);
    const query = `query alerts(${declared}, $startDate: ISO8601Date, $limit: Int) { alerts(${filter}, startDate: $startDate, dateType: PublishedAt, limit: $limit) { collection { ${alertFields} } } }`;
    const startDate = new Date(Date.now() - yearMs).toISOString().slice(0, 10);
    const variables = { ...value, startDate, limit: alertLimit };
    const data = await mapbiomasGraphql<{ alerts?: { collection?: RawAlert[] } }>(query, variables, token);
    if (!Array.isArray(data.alerts?.collection)) throw new Error('resposta sem alertas');
    return { alerts: data.alerts.collection.flatMap(readAlert) };
  } catch (error) {
    const message = String((error as Error)?.message ?? error);
    logClientError(`mapbiomas: alertas falharam (${hideAccount(message, account)})`);
    return null;
  }
}

const latitudeFirst = ({ minLon, minLat, maxLon, maxLat }: LatLonBounds) => [minLat, minLon, maxLat, maxLon];

/** The service may repeat in its complaint what it was sent. */
function hideAccount(message: string, { email, senha }: MapbiomasAccount): string {
  const secrets = [senha, email].flatMap((secret) => [
    secret,
    encodeURIComponent(secret),
    JSON.stringify(secret).slice(1, -1),
  ]);
  const hide = (text: string, secret: string) =>
    text.replace(new RegExp(secret.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'gi'), '…');
  return secrets.reduce(hide, message);
}

export function looksLikeCarCode(text: string): boolean {
  return /^[a-z]{2}-\d{7}-[\da-f]{6}/i.test(text);
}
