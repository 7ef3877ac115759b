import { formatDecimal } from '../../core/format';
import { formatDay } from '../farmTexts';
import type { DeforestationAlert } from '../mapbiomas';
import { type FarmNews, mayBeBeside, type SourceCheck } from './sourceCheck';

function describeClearing(
  { areaHa, classe, data, imagemAntes, imagemDepois }: DeforestationAlert,
  isAround = false,
): FarmNews {
  return {
    kind: 'desmatamento',
    severity: 'critico',
    titulo: `Desmatamento ${isAround ? 'na região' : 'detectado'}${areaHa === null ? '' : `: ${formatDecimal(areaHa, 1)} ha`}`,
    detalhe: `${classe}${data ? ` · publicado em ${formatDay(data)}` : ''}${isAround ? mayBeBeside : ''}`,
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
    const known = farm.snapshot.deterAlertIds;
    return {
      news: known
        ? answer.alerts
            .filter(({ id }) => !known.includes(id))
            .map((alert) => describeClearing(alert, answer.emVolta))
        : [],
      seen: { deterAlertIds: answer.alerts.map(({ id }) => id) },
    };
  },
};
