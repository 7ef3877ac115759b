import { formatDay } from '../../core/dates';
import type { LonLatRing } from '../../core/earth/publicFeature';
import { formatDecimal } from '../../core/format/format';
import { hashText } from '../../core/hashText';
import type { LatLon } from '../../core/records';
import { fetchFarmMining } from '../farmMining';
import { knownOutline } from '../farmOutline';
import type { FarmAlert, WatchedFarm, WatchedFarmSnapshot } from '../farmRecords';
import type { DeforestationAlert } from '../mapbiomas/mapbiomasAlerts';
import { type FireSpot, fetchFireSpots, fireReachKm } from '../sources/fireSpots';
import { loadFarmAlerts } from '../watchlist';
import { riskPeriodMs } from './farmRisk';
import type { MonitorSources } from './monitorSources';

export type FarmNews = Pick<
  FarmAlert,
  'kind' | 'severity' | 'titulo' | 'detalhe' | 'publicadoEm' | 'imagens' | 'local'
>;

/**
 * `failed`: the source gave no answer now; what it said before is none. `login-refused`: it doesn't take the user's
 * account. `not-asked`: it has no part in this farm's check.
 */
export type SourceAnswer =
  'failed' | 'login-refused' | 'not-asked' | { news: FarmNews[]; seen: WatchedFarmSnapshot };

/**
 * One source of a farm's check. Its answer is compared with the one before. When it answers for the first time, only
 * entries dated within the days that count for the risk are news, and not years of old ones.
 */
export interface SourceCheck {
  /** The source's name as the user knows it. */
  source: string;
  logName: string;
  check: (farm: WatchedFarm, sources: MonitorSources) => Promise<SourceAnswer>;
}

/** Said behind news that are of the box around a farm. */
export const mayBeBeside = ' · pode estar num imóvel vizinho';

export const miningCheck: SourceCheck = {
  source: 'ANM/SIGMINE',
  logName: 'ANM',
  async check(farm) {
    const answer = await fetchFarmMining(farm, { isAnew: true });
    if (!answer || answer.stale) return 'failed';
    const known = farm.snapshot.anmProcessos;
    const added = answer.data.filter(({ processo, pedidoEm }) =>
      known ? !known.includes(processo) : Date.now() - Date.parse(pedidoEm ?? '') < riskPeriodMs,
    );
    return {
      news: added.map(({ familia, substancia, faseLeigo, titular, processo, aneis, emVolta }) => ({
        kind: 'mineracao',
        severity: 'critico',
        titulo: `Novo processo minerário${emVolta ? ' na região' : ''}: ${familia}`,
        detalhe: `${substancia} — ${faseLeigo} · titular ${titular} (ANM ${processo})${emVolta ? mayBeBeside : ''}`,
        ...(aneis && { local: { type: 'Polygon', coordinates: aneis } }),
      })),
      seen: { anmProcessos: answer.data.map(({ processo }) => processo).sort() },
    };
  },
};

const manyFires = 3;

/** Degrees: the satellite sees a fire in a square of about a kilometre. */
const fireRadius = 0.0045;

function circleAround({ lat, lon }: LatLon): LonLatRing {
  const corners = 12;
  return Array.from({ length: corners + 1 }, (_, step) => {
    const angle = (step / corners) * 2 * Math.PI;
    return [lon + fireRadius * Math.cos(angle), lat + fireRadius * Math.sin(angle)];
  });
}

/** Fires of the last two days are news also at the first answer, and again when there are more, fewer or others. */
export const fireCheck: SourceCheck = {
  source: 'INPE TerraBrasilis',
  logName: 'queimadas',
  async check(farm) {
    const answer = await fetchFireSpots(farm.bbox, { isAnew: true, around: knownOutline(farm) });
    if (!answer || answer.stale) return 'failed';
    const spots = answer.data.focosProximos;
    const places = spots.map(({ lon, lat }) => `${lon.toFixed(4)},${lat.toFixed(4)}`);
    return {
      news: haveChanged(places, farm.snapshot) ? [describeFires(spots)] : [],
      seen: { focos48h: spots.length, focosVistos: places.map((place) => hashText(place)) },
    };
  },
};

function haveChanged(
  places: readonly string[],
  { focosVistos, focos48h, focosLocais }: WatchedFarmSnapshot,
): boolean {
  if (places.length === 0) return false;
  if (places.length !== focos48h) return true;
  if (focosVistos) return places.some((place) => !focosVistos.includes(hashText(place)));
  // Older records have one hash of all fires, and the oldest only their number.
  return focosLocais !== undefined && focosLocais !== hashText(places.toSorted().join(' '));
}

function describeFires(spots: readonly FireSpot[]): FarmNews {
  return {
    kind: 'queimada',
    severity: spots.length >= manyFires ? 'critico' : 'atencao',
    titulo: `${spots.length} foco(s) de calor em 48h`,
    detalhe: `Focos detectados pelo INPE na região do imóvel (raio ~${fireReachKm} km).`,
    local: { type: 'MultiPolygon', coordinates: spots.map((spot) => [circleAround(spot)]) },
  };
}

function describeClearing(
  { areaHa, classe, data, imagemAntes, imagemDepois }: DeforestationAlert,
  isAround = false,
): FarmNews {
  const title = isAround ? 'Desmatamento na região' : 'Desmatamento detectado';
  const details = data ? `${classe} · publicado em ${formatDay(data)}` : classe;
  return {
    kind: 'desmatamento',
    severity: 'critico',
    titulo: areaHa === null ? title : `${title}: ${formatDecimal(areaHa, 1)} ha`,
    detalhe: isAround ? details + mayBeBeside : details,
    ...(data && { publicadoEm: data }),
    ...((imagemAntes || imagemDepois) && { imagens: { antes: imagemAntes, depois: imagemDepois } }),
  };
}

export const deforestationCheck: SourceCheck = {
  source: 'MapBiomas Alerta',
  logName: 'desmatamento',
  async check(farm, { fetchDeter }) {
    const answer = await fetchDeter?.(farm);
    if (answer === 'login-refused') return answer;
    if (!answer) return answer === null ? 'failed' : 'not-asked';
    const now = Date.now();
    const { deterAlertIds: known = [], deterVistoEm } = farm.snapshot;
    const news = answer.alerts
      .filter((alert) => isNewClearing(alert, farm.snapshot, now))
      .map((alert) => describeClearing(alert, answer.emVolta));
    return {
      // Older records don't know when they heard of them, but have what was raised.
      news: deterVistoEm === undefined ? dropRaised(news, farm.id) : news,
      // An alert that is left out of an answer, and comes with a later one, is no news then.
      seen: {
        deterAlertIds: [...new Set([...known, ...answer.alerts.map(({ id }) => id)])],
        deterVistoEm: now,
      },
    };
  },
};

/** Whether an alert is news to a farm that last heard the service as its snapshot says, perhaps never. */
export function isNewClearing(
  { id, data }: Pick<DeforestationAlert, 'id' | 'data'>,
  { deterAlertIds: known = [], deterVistoEm: heardAt }: WatchedFarm['snapshot'],
  now: number,
): boolean {
  if (heardAt !== undefined && known.includes(id)) return false;
  const publishedAt = Date.parse(data ?? '');
  if (Number.isNaN(publishedAt)) return heardAt !== undefined;
  // Of many alerts the service sends some today and others tomorrow, so an old one is no news.
  return publishedAt >= Math.min(heardAt ?? now, now - riskPeriodMs);
}

function dropRaised(news: readonly FarmNews[], farmId: string): FarmNews[] {
  const raised = loadFarmAlerts().filter((alert) => alert.farmId === farmId);
  return news.filter(
    (one) => !raised.some(({ titulo, detalhe }) => titulo === one.titulo && detalhe === one.detalhe),
  );
}

/** Below it a field may simply lie fallow. */
const leastGreen = 0.4;
const sharpDrop = 0.7;

export const vegetationCheck: SourceCheck = {
  source: 'INPE Brazil Data Cube',
  logName: 'NDVI',
  async check(farm, { fetchNdvi }) {
    const answer = await fetchNdvi?.(farm);
    if (!answer) return answer === null ? 'failed' : 'not-asked';
    const { ndviUltimo: before } = farm.snapshot;
    const now = answer.ultimo;
    const hasDropped = before !== undefined && before > leastGreen && now < sharpDrop * before;
    return {
      news: hasDropped
        ? [
            {
              kind: 'ndvi',
              severity: 'atencao',
              titulo: 'Queda acentuada de vigor da vegetação (NDVI)',
              detalhe: `A média do NDVI no imóvel caiu de ${formatDecimal(before, 2)} para ${formatDecimal(now, 2)}.`,
            },
          ]
        : [],
      seen: { ndviUltimo: now },
    };
  },
};
