/*
 * Compares the ids of a farm's deforestation alerts with those in its snapshot, words the added
 * ones as critical news and returns this answer's ids for the next comparison.
 */
import { formatDecimal } from '../../core/format';
import { formatDay } from '../farmTexts';
import type { DeforestationAlert } from '../mapbiomas';
import type { FarmNews, SourceCheck } from './sourceCheck';

function describeClearing({ areaHa, classe, data, imagemAntes, imagemDepois }: DeforestationAlert): FarmNews {
  return {
    kind: 'desmatamento',
    severity: 'critico',
    titulo: `Desmatamento detectado${areaHa === null ? '' : `: ${formatDecimal(areaHa, 1)} ha`}`,
    detalhe: `${classe}${data ? ` · publicado em ${formatDay(data)}` : ''}`,
    ...((imagemAntes || imagemDepois) && { imagens: { antes: imagemAntes, depois: imagemDepois } }),
  };
}

export const deforestationCheck: SourceCheck = {
  source: 'MapBiomas Alerta',
  logName: 'desmatamento',
  async check(farm, { fetchDeter }) {
    const answer = await fetchDeter?.(farm);
    if (answer === 'login-refused') return answer;
    // Null means that the request failed; undefined, that there was nothing to ask or no
    // fetchDeter at all.
    if (!answer) return answer === null ? 'failed' : 'not-asked';
    // Without a stored list the first answer raises nothing and only fills it. An empty list does
    // count as stored: after it, each alert is news.
    const known = farm.snapshot.deterAlertIds;
    return {
      news: known ? answer.alerts.filter(({ id }) => !known.includes(id)).map(describeClearing) : [],
      seen: { deterAlertIds: answer.alerts.map(({ id }) => id) },
    };
  },
};
