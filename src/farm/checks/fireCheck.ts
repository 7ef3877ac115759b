import { hashText } from '../../core/hashText';
import type { LonLatRing } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { knownOutline } from '../farmGeometry';
import { fetchFireSpots, fireReachKm } from '../sources/fireSpots';
import type { SourceCheck } from './sourceCheck';

const manyFires = 3;

/** Degrees: the satellite sees a fire in a square of about a kilometre. */
const fireRadius = 0.0045;

export function circleAround({ lat, lon }: LatLon): LonLatRing {
  const corners = 12;
  return Array.from({ length: corners + 1 }, (_, step) => {
    const angle = (step / corners) * 2 * Math.PI;
    return [lon + fireRadius * Math.cos(angle), lat + fireRadius * Math.sin(angle)];
  });
}

/** Fires of the last two days are news also at the first answer. */
export const fireCheck: SourceCheck = {
  source: 'INPE TerraBrasilis',
  logName: 'queimadas',
  async check(farm) {
    const { bbox, snapshot } = farm;
    const answer = await fetchFireSpots(bbox, { isAnew: true, around: knownOutline(farm) });
    if (!answer || answer.stale) return 'failed';
    const spots = answer.data.focosProximos;
    const count = spots.length;
    const places = hashText(
      spots
        .map(({ lon, lat }) => `${lon.toFixed(4)},${lat.toFixed(4)}`)
        .sort()
        .join(' '),
    );
    // The number may be the same although the fires are others.
    const areSame = count === snapshot.focos48h && places === (snapshot.focosLocais ?? places);
    const isNews = count > 0 && !areSame;
    return {
      news: isNews
        ? [
            {
              kind: 'queimada',
              severity: count >= manyFires ? 'critico' : 'atencao',
              titulo: `${count} foco(s) de calor em 48h`,
              detalhe: `Focos detectados pelo INPE na região do imóvel (raio ~${fireReachKm} km).`,
              local: { type: 'MultiPolygon', coordinates: spots.map((spot) => [circleAround(spot)]) },
            },
          ]
        : [],
      seen: { focos48h: count, focosLocais: places },
    };
  },
};
