import { hashText } from '../../core/hashText';
import type { LonLatRing } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { knownOutline } from '../farmOutline';
import type { WatchedFarmSnapshot } from '../farmRecords';
import { type FireSpot, fetchFireSpots, fireReachKm } from '../sources/fireSpots';
import type { FarmNews, SourceCheck } from './sourceCheck';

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
