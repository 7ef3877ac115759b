import { outlineOrBox } from '../farmGeometry';
import { fetchMiningProcesses } from '../sources/mining';
import type { SourceCheck } from './sourceCheck';

export const miningCheck: SourceCheck = {
  source: 'ANM/SIGMINE',
  logName: 'ANM',
  async check({ snapshot, ...farm }) {
    const answer = await fetchMiningProcesses(outlineOrBox(farm), { isAnew: true });
    if (!answer || answer.stale) return 'failed';
    const known = snapshot.anmProcessos;
    const added = known ? answer.data.filter(({ processo }) => !known.includes(processo)) : [];
    return {
      news: added.map(({ familia, substancia, faseLeigo, titular, processo, aneis }) => ({
        kind: 'mineracao',
        severity: 'critico',
        titulo: `Novo processo minerário: ${familia}`,
        detalhe: `${substancia} — ${faseLeigo} · titular ${titular} (ANM ${processo})`,
        ...(aneis && { local: { type: 'Polygon', coordinates: aneis } }),
      })),
      seen: { anmProcessos: answer.data.map(({ processo }) => processo).sort() },
    };
  },
};
