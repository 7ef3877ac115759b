import { type FarmAlert, isFarmChecked, loadFarmAlerts, type WatchedFarm } from './watchlist';

export interface FarmRisk {
  /** 0 to 100. */
  score: number;
  nivel: 'tranquilo' | 'atencao' | 'alto';
  /** At least one. */
  motivos: string[];
}

const dayMs = 86_400_000;
const riskPeriodDays = 30;
export const riskPeriodMs = riskPeriodDays * dayMs;
const highRisk = 40;

/** How much has happened on a farm of late. */
export function farmRiskScore(farmId: string, alerts: readonly FarmAlert[] = loadFarmAlerts()): FarmRisk {
  const now = Date.now();
  // Raised while the clock ran ahead, an alert would be recent for years.
  const recent = alerts.filter(
    (alert) => alert.farmId === farmId && Math.abs(now - alert.detectedAt) < riskPeriodMs,
  );
  const ofKind = (kind: FarmAlert['kind']) => recent.filter((alert) => alert.kind === kind);
  const motivos: string[] = [];
  let score = 0;
  const add = (points: number, reason: string) => {
    score += points;
    motivos.push(reason);
  };

  const clearings = ofKind('desmatamento');
  const fires = ofKind('queimada');
  const claims = ofKind('mineracao').length;
  if (clearings.length > 0) {
    add(Math.min(40 + (clearings.length - 1) * 15, 60), describeClearings(clearings, now));
  }
  if (fires.some(({ severity }) => severity === 'critico')) add(30, 'Queimadas intensas na região');
  else if (fires.length > 0) add(15, 'Focos de calor na região');
  if (claims > 0) add(Math.min(12 * claims, 30), `${claims} novo(s) processo(s) minerário(s)`);
  if (ofKind('ndvi').length > 0) add(12, 'Queda de vigor da vegetação (NDVI)');

  if (motivos.length === 0) motivos.push(`Nenhuma ocorrência nos últimos ${riskPeriodDays} dias`);
  score = Math.min(score, 100);
  const nivel = score === 0 ? 'tranquilo' : score < highRisk ? 'atencao' : 'alto';
  return { score, nivel, motivos };
}

/**
 * Clearings count from the day on which they were noticed. If one was published before the period, the text names the
 * latest publication and not the period.
 */
function describeClearings(alerts: readonly FarmAlert[], now: number): string {
  const text = `${alerts.length} alerta(s) de desmatamento`;
  const published = alerts.flatMap(({ publicadoEm }) => publicadoEm ?? []).sort();
  if (!published.some((day) => now - Date.parse(day) >= riskPeriodMs))
    return `${text} em ${riskPeriodDays} dias`;
  const last = new Date(published.at(-1)!).toLocaleDateString('pt-BR', { timeZone: 'UTC' });
  return `${text}, o último publicado em ${last}`;
}

/** What may be said of a farm: its risk, or why silence is no all-clear. */
export type FarmVerdict = FarmRisk['nivel'] | 'sem-desmatamento' | 'nao-verificada' | 'em-parte' | 'antiga';

/** An older check says nothing about today. */
const recentCheckMs = 7 * dayMs;

export function judgeFarm(farm: WatchedFarm, { score, nivel }: FarmRisk): FarmVerdict {
  if (score > 0) return nivel;
  if (typeof farm.lastCheckAt !== 'number') return 'nao-verificada';
  if (Math.abs(Date.now() - farm.lastCheckAt) > recentCheckMs) return 'antiga';
  if (!isFarmChecked(farm) || farm.semResposta?.length) return 'em-parte';
  return farm.semDesmatamento ? 'sem-desmatamento' : 'tranquilo';
}
