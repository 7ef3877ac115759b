import { formatDecimal } from '../../core/format';
import { riskPeriodMs } from '../farmRisk';
import { formatDay } from '../farmTexts';
import type { DeforestationAlert } from '../mapbiomasAlerts';
import { loadFarmAlerts } from '../watchlist';
import { type FarmNews, mayBeBeside, type SourceCheck } from './sourceCheck';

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
    const { deterAlertIds: known = [], deterVistoEm: heardAt } = farm.snapshot;
    const now = Date.now();
    // Of many alerts the service sends some today and others tomorrow, so an old one is no news.
    const newsFrom = Math.min(heardAt ?? now, now - riskPeriodMs);
    const isNews = ({ id, data }: DeforestationAlert) => {
      if (heardAt !== undefined && known.includes(id)) return false;
      const publishedAt = Date.parse(data ?? '');
      return Number.isNaN(publishedAt) ? heardAt !== undefined : publishedAt >= newsFrom;
    };
    // Older records don't know when they heard of them, but have what was raised.
    const raised = heardAt === undefined ? loadFarmAlerts().filter(({ farmId }) => farmId === farm.id) : [];
    const isRaised = (news: FarmNews) =>
      raised.some(({ titulo, detalhe }) => titulo === news.titulo && detalhe === news.detalhe);
    const news = answer.alerts.filter(isNews).map((alert) => describeClearing(alert, answer.emVolta));
    return {
      news: news.filter((one) => !isRaised(one)),
      seen: { deterAlertIds: answer.alerts.map(({ id }) => id), deterVistoEm: now },
    };
  },
};
