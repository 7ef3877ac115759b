import { formatDecimal } from '../../core/format';
import { formatDay } from '../../core/formatDate';
import { loadFarmAlerts } from '../farmAlerts';
import type { WatchedFarm } from '../farmRecords';
import { riskPeriodMs } from '../farmRisk';
import type { DeforestationAlert } from '../sources/mapbiomasAlerts';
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
    const now = Date.now();
    const { deterAlertIds: known = [], deterVistoEm } = farm.snapshot;
    const news = answer.alerts
      .filter((alert) => isNewClearing(alert, farm.snapshot, now))
      .map((alert) => describeClearing(alert, answer.emVolta));
    return {
      // Older records don't know when they heard of them, but have what was raised.
      news: deterVistoEm === undefined ? dropRaised(news, farm.id) : news,
      // An alert that is left out of an answer, and comes with a later one, is no news then.
      seen: {
        deterAlertIds: [...new Set([...known, ...answer.alerts.map(({ id }) => id)])],
        deterVistoEm: now,
      },
    };
  },
};

/** Whether an alert is news to a farm that last heard the service as its snapshot says, perhaps never. */
export function isNewClearing(
  { id, data }: Pick<DeforestationAlert, 'id' | 'data'>,
  { deterAlertIds: known = [], deterVistoEm: heardAt }: WatchedFarm['snapshot'],
  now: number,
): boolean {
  if (heardAt !== undefined && known.includes(id)) return false;
  const publishedAt = Date.parse(data ?? '');
  if (Number.isNaN(publishedAt)) return heardAt !== undefined;
  // Of many alerts the service sends some today and others tomorrow, so an old one is no news.
  return publishedAt >= Math.min(heardAt ?? now, now - riskPeriodMs);
}

function dropRaised(news: readonly FarmNews[], farmId: string): FarmNews[] {
  const raised = loadFarmAlerts().filter((alert) => alert.farmId === farmId);
  return news.filter(
    (one) => !raised.some(({ titulo, detalhe }) => titulo === one.titulo && detalhe === one.detalhe),
  );
}
