import { dayMs, toIsoDay } from '../../core/dates';
import { isFiniteNumber } from '../../core/numbers';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import type { LatLonBounds } from '../farmRecords';
import {
  LoginRefusal,
  loadMapbiomasAccount,
  mapbiomasGraphql,
  mapbiomasSignIn,
  noteRefusal,
} from './mapbiomasAccount';

export const mapbiomasAttribution =
  'MapBiomas Alerta — Sistema de Validação e Refinamento de Alertas de Desmatamento com Imagens de Alta Resolução (CC-BY).';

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

/** As the service sends it. */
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

const alertQueryFields =
  'alertCode areaHa detectedAt publishedAt isInEmbargoedArea crossedIndigenousLands { name } crossedConservationUnits { name } publishedImages { url urlMedium acquiredAt }';

/** A property is named by its CAR code, or by a box around it. */
type AlertsPlace = { carCode: string } | { bbox: LatLonBounds };

const longestPeriodDays = 365;
const alertLimit = 50;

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
    logClientError(`mapbiomas: alertas falharam (${failureText(error)})`);
    if (!(error instanceof LoginRefusal)) return null;
    await noteRefusal(account, true);
    return 'login-refused';
  }
}

/**
 * When there are more alerts than the service sends at once, it may send the oldest: then shorter periods are asked for,
 * until one is answered whole.
 */
async function listAlerts(place: AlertsPlace, token: string): Promise<DeforestationAlert[]> {
  const found = new Map<string, DeforestationAlert>();
  for (let days = longestPeriodDays; days >= 1; days = Math.floor(days / 2)) {
    const collection = await askForAlerts(place, days, token);
    const alerts = collection.flatMap((raw) => readAlert(raw) ?? []);
    // Alerts that can't be read must not pass for no alerts.
    if (alerts.length === 0 && collection.length > 0) throw new Error('resposta sem alertas');
    for (const alert of alerts) found.set(alert.id, alert);
    if (collection.length < alertLimit) break;
  }
  return [...found.values()];
}

async function askForAlerts(place: AlertsPlace, days: number, token: string): Promise<RawAlert[]> {
  const { declaration, filter, variables } = filterByPlace(place);
  const query = `query alerts(${declaration}, $startDate: ISO8601Date, $limit: Int) { alerts(${filter}, startDate: $startDate, dateType: PublishedAt, limit: $limit) { collection { ${alertQueryFields} } } }`;
  const startDate = toIsoDay(Date.now() - days * dayMs);
  const data = await mapbiomasGraphql<{ alerts?: { collection?: RawAlert[] } }>(
    query,
    { ...variables, startDate, limit: alertLimit },
    { token },
  );
  if (!data.alerts?.collection) throw new Error('resposta sem alertas');
  return data.alerts.collection;
}

/** The service wants each variable declared, and latitudes before longitudes. */
function filterByPlace(place: AlertsPlace) {
  if ('carCode' in place) {
    const variables = { codes: [place.carCode] };
    return { declaration: '$codes: [ID!]', filter: 'propertyCodes: $codes', variables };
  }
  const { minLon, minLat, maxLon, maxLat } = place.bbox;
  const variables = { bb: [minLat, minLon, maxLat, maxLon] };
  return { declaration: '$bb: [Float!]', filter: 'boundingBox: $bb', variables };
}

/** None without a code: nobody could tell it from the others. */
function readAlert(raw: RawAlert): DeforestationAlert | undefined {
  const id = String(raw.alertCode ?? '');
  if (!id) return undefined;
  const [imagemAntes, imagemDepois] = (raw.publishedImages ?? []).map(
    ({ url, urlMedium }) => urlMedium || url,
  );
  return {
    id,
    areaHa: isFiniteNumber(raw.areaHa) ? raw.areaHa : null,
    data: raw.publishedAt ?? raw.detectedAt ?? null,
    classe: 'Desmatamento validado (MapBiomas Alerta)',
    ...(imagemAntes && { imagemAntes }),
    ...(imagemDepois && { imagemDepois }),
    emTerraIndigena: (raw.crossedIndigenousLands ?? []).length > 0,
    emUnidadeConservacao: (raw.crossedConservationUnits ?? []).length > 0,
    emAreaEmbargada: raw.isInEmbargoedArea === true,
  };
}

export function looksLikeCarCode(text: string): boolean {
  return /^[a-z]{2}-\d{7}-[\da-f]{6}/i.test(text);
}
