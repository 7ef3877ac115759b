import { isYoungerThan } from '../dossierCache';
import { circleAround } from '../farmGeometry';
import { fetchFireSpots, fireReachKm } from '../sources/fireSpots';
import type { SourceCheck } from './sourceCheck';

const manyFires = 3;
/** So long the service lists a fire. */
const listedMs = 48 * 3_600_000;

/** Fires of the last two days are news also at the first answer. */
export const fireCheck: SourceCheck = {
  source: 'INPE TerraBrasilis',
  logName: 'queimadas',
  async check({ bbox, snapshot }) {
    const answer = await fetchFireSpots(bbox, { isAnew: true });
    if (!answer || answer.stale) return 'failed';
    const spots = answer.data.focosProximos;
    const count = spots.length;
    // As many as the last time may still be others: none of those is listed any more.
    const areSame =
      count === snapshot.focos48h && isYoungerThan(listedMs, snapshot.focosEm ?? snapshot.atualizadoEm ?? 0);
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
      seen: { focos48h: count, focosEm: Date.now() },
    };
  },
};
