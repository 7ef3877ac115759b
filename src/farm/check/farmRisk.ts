import { dayMs, formatDay } from '../../core/dates';
import type { FarmAlert, WatchedFarm } from '../farmRecords';

export interface FarmRisk {
  /** 0 to 100. */
  score: number;
  nivel: 'tranquilo' | 'atencao' | 'alto';
  /** At least one. */
  motivos: string[];
}

const riskPeriodDays = 30;
export const riskPeriodMs = riskPeriodDays * dayMs;
const highRisk = 40;

/** How much has happened on a farm of late. */
export function farmRiskScore(farmId: string, alerts: readonly FarmAlert[]): FarmRisk {
  const now = Date.now();
  // Raised while the clock ran ahead, an alert would be recent for years.
  const recent = alerts.filter(
    (alert) => alert.farmId === farmId && Math.abs(now - alert.detectedAt) < riskPeriodMs,
  );
  const reasons = listRiskReasons(recent, now);
  const score = Math.min(
    reasons.reduce((sum, { points }) => sum + points, 0),
    100,
  );
  return {
    score,
    nivel: rankScore(score),
    motivos:
      reasons.length > 0
        ? reasons.map(({ text }) => text)
        : [`Nenhuma ocorrência nos últimos ${riskPeriodDays} dias`],
  };
}

function rankScore(score: number): FarmRisk['nivel'] {
  if (score === 0) return 'tranquilo';
  return score < highRisk ? 'atencao' : 'alto';
}

interface RiskReason {
  points: number;
  text: string;
}

/** The gravest kind first; of many alerts of one kind the further ones count less, or not at all. */
function listRiskReasons(recent: readonly FarmAlert[], now: number): RiskReason[] {
  const ofKind = (kind: FarmAlert['kind']) => recent.filter((alert) => alert.kind === kind);
  const clearings = ofKind('desmatamento');
  const fires = ofKind('queimada');
  const areFiresMany = fires.some(({ severity }) => severity === 'critico');
  const claims = ofKind('mineracao').length;
  const reasons: (RiskReason | false)[] = [
    clearings.length > 0 && {
      points: Math.min(40 + (clearings.length - 1) * 15, 60),
      text: describeClearings(clearings, now),
    },
    fires.length > 0 &&
      (areFiresMany
        ? { points: 30, text: 'Queimadas intensas na região' }
        : { points: 15, text: 'Focos de calor na região' }),
    claims > 0 && { points: Math.min(12 * claims, 30), text: `${claims} novo(s) processo(s) minerário(s)` },
    ofKind('ndvi').length > 0 && { points: 12, text: 'Queda de vigor da vegetação (NDVI)' },
  ];
  return reasons.filter((reason) => reason !== false);
}

/**
 * Clearings count from the day on which they were noticed. If one was published before the period, the text names the
 * latest publication and not the period.
 */
function describeClearings(alerts: readonly FarmAlert[], now: number): string {
  const text = `${alerts.length} alerta(s) de desmatamento`;
  const published = alerts.flatMap(({ publicadoEm }) => publicadoEm ?? []).sort();
  return published.some((day) => now - Date.parse(day) >= riskPeriodMs)
    ? `${text}, o último publicado em ${formatDay(published.at(-1)!)}`
    : `${text} em ${riskPeriodDays} dias`;
}

/** What may be said of a farm: its risk, or why silence is no all-clear. */
export type FarmVerdict = FarmRisk['nivel'] | 'sem-desmatamento' | 'nao-verificada' | 'em-parte' | 'antiga';

/** An older check says nothing about today. */
const recentCheckMs = 7 * dayMs;

/** Mining and fires were answered at least once: without them, silence is no all-clear. */
export function isFarmChecked({ lastCheckAt, snapshot }: WatchedFarm): boolean {
  return typeof lastCheckAt === 'number' && !!snapshot?.anmProcessos && snapshot.focos48h !== undefined;
}

export function judgeFarm(farm: WatchedFarm, { score, nivel }: FarmRisk): FarmVerdict {
  if (score > 0) return nivel;
  if (typeof farm.lastCheckAt !== 'number') return 'nao-verificada';
  if (Math.abs(Date.now() - farm.lastCheckAt) > recentCheckMs) return 'antiga';
  if (!isFarmChecked(farm) || farm.semResposta?.length) return 'em-parte';
  return farm.semDesmatamento ? 'sem-desmatamento' : 'tranquilo';
}
