/*
 * Reports the mining processes whose number the farm's snapshot lacks, and returns the numbers of
 * this answer as the next snapshot.
 */
import { fetchMiningProcesses } from '../sources/mining';
import type { SourceCheck } from './sourceCheck';

export const miningCheck: SourceCheck = {
  source: 'ANM/SIGMINE',
  logName: 'ANM',
  async check({ bbox, snapshot }) {
    const answer = await fetchMiningProcesses(bbox);
    // Stale data ends here too, so it never replaces the stored numbers.
    if (!answer || answer.stale) return 'failed';
    const known = snapshot.anmProcessos;
    // With no numbers stored yet, the answer only sets what later ones are compared with.
    const added = known ? answer.data.filter(({ processo }) => !known.includes(processo)) : [];
    return {
      news: added.map(({ familia, substancia, faseLeigo, titular, processo }) => ({
        kind: 'mineracao',
        severity: 'critico',
        titulo: `Novo processo minerário: ${familia}`,
        detalhe: `${substancia} — ${faseLeigo} · titular ${titular} (ANM ${processo})`,
      })),
      seen: { anmProcessos: answer.data.map(({ processo }) => processo).sort() },
    };
  },
};
