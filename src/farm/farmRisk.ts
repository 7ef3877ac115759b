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
  const findings = listFindings(recent, now);
  const score = Math.min(
    findings.reduce((sum, { points }) => sum + points, 0),
    100,
  );
  return {
    score,
    nivel: score === 0 ? 'tranquilo' : score < highRisk ? 'atencao' : 'alto',
    motivos:
      findings.length > 0
        ? findings.map(({ reason }) => reason)
        : [`Nenhuma ocorrência nos últimos ${riskPeriodDays} dias`],
  };
}

/** What speaks against a farm, each finding with its points. */
function listFindings(recent: readonly FarmAlert[], now: number): { points: number; reason: string }[] {
  const ofKind = (kind: FarmAlert['kind']) => recent.filter((alert) => alert.kind === kind);
  const clearings = ofKind('desmatamento');
  const fires = ofKind('queimada');
  const claims = ofKind('mineracao').length;
  const findings = [
    clearings.length > 0 && {
      points: Math.min(40 + (clearings.length - 1) * 15, 60),
      reason: describeClearings(clearings, now),
    },
    fires.length > 0 &&
      (fires.some(({ severity }) => severity === 'critico')
        ? { points: 30, reason: 'Queimadas intensas na região' }
        : { points: 15, reason: 'Focos de calor na região' }),
    claims > 0 && { points: Math.min(12 * claims, 30), reason: `${claims} novo(s) processo(s) minerário(s)` },
    ofKind('ndvi').length > 0 && { points: 12, reason: 'Queda de vigor da vegetação (NDVI)' },
  ];
  return findings.filter((finding) => finding !== false);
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
