/*
 * Words a farm's newly found mining processes as critical news, with their outline where there is
 * one. Those marked emVolta are announced as being in the region, perhaps on a neighbour's land.
 */
import { fetchFarmMining } from '../farmMining';
import { riskPeriodMs } from '../farmRisk';
import { mayBeBeside, type SourceCheck } from './sourceCheck';

export const miningCheck: SourceCheck = {
  source: 'ANM/SIGMINE',
  logName: 'ANM',
  async check(farm) {
    const answer = await fetchFarmMining(farm, { isAnew: true });
    if (!answer || answer.stale) return 'failed';
    const known = farm.snapshot.anmProcessos;
    // Once numbers are stored, only they decide. At the first answer a process requested 10 days
    // ago is news and one of 40 days isn't; without a date the comparison is with NaN, hence
    // false.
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
