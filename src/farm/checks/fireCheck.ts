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

/** Fires of the last two days are news also at the first answer; once known, they are none when others go out. */
export const fireCheck: SourceCheck = {
  source: 'INPE TerraBrasilis',
  logName: 'queimadas',
  async check(farm) {
    const answer = await fetchFireSpots(farm.bbox, { isAnew: true, around: knownOutline(farm) });
    if (!answer || answer.stale) return 'failed';
    const spots = answer.data.focosProximos;
    const places = spots.map(({ lon, lat }) => `${lon.toFixed(4)},${lat.toFixed(4)}`);
    return {
      news: hasNewFire(places, farm.snapshot) ? [describeFires(spots)] : [],
      seen: { focos48h: spots.length, focosVistos: places.map((place) => hashText(place)) },
    };
  },
};

function hasNewFire(
  places: readonly string[],
  { focosVistos: known, focos48h, focosLocais }: WatchedFarmSnapshot,
): boolean {
  if (known) return places.some((place) => !known.includes(hashText(place)));
  // Older records tell whether all fires are the same, and the oldest only whether there are as many.
  const areSame =
    places.length === focos48h &&
    (focosLocais === undefined || focosLocais === hashText(places.toSorted().join(' ')));
  return places.length > 0 && !areSame;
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
