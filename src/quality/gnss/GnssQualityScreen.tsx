/*
 * Shows the step of the wizard that rates the GNSS measurement of a survey. The points are
 * condensed into one summary, and that summary decides between a plain notice, when there are no
 * GNSS data, and the detailed view. The detailed view passes parts of the summary down to small
 * cards, which keep no state and only translate ratings and limits into colours and text. Nothing
 * here holds the user back: both buttons are available whatever the score.
 */
import { type CSSProperties, useMemo } from 'react';
import { countOf, formatDecimal, type MinAvgMax } from '../../core/format/format';
import type { GnssAlertPoint, GnssQualitySummary } from '../../core/memorial/documentContext';
import type { SurveyPoint } from '../../core/records';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon, type IconName } from '../../ui/drawing/icons';
import { Notice, type Tone } from '../../ui/Notice';
import { WindowedList } from '../../ui/WindowedList';
import { WizardScreen } from '../../ui/WizardScreen';
import { ScoreSummary, type StatusStyle, statusColors } from '../ScoreSummary';
import styles from './GnssQualityScreen.module.css';
import { listSolutionCounts, type SolutionCount, summarizeGnssQuality } from './gnssQuality';
import { type GnssStatus, gnssStatusLabels, meanLimits } from './gnssScore';

/**
 * The shared palette has three levels and there are four statuses, so "excellent" takes the shared
 * good colours and "good" gets a blue of its own. A new status needs an entry here before the code
 * compiles.
 */
const gnssStatusStyles: Record<GnssStatus, StatusStyle> = {
  excellent: { label: gnssStatusLabels.excellent, ...statusColors.good },
  good: { label: gnssStatusLabels.good, color: '#2563eb', bgColor: '#dbeafe', tone: 'info' },
  attention: { label: gnssStatusLabels.attention, ...statusColors.attention },
  critical: { label: gnssStatusLabels.critical, ...statusColors.bad },
};

/**
 * Each key must name a field of the summary, because the details look the statistics up by it. The
 * spread adds the limits `good` and `bad`. HRMS and VRMS have limits in metres even though their
 * unit says "cm", which only affects the display.
 */
const metrics = [
  { key: 'pdop', label: 'PDOP', ...meanLimits.pdop },
  { key: 'hrms', label: 'HRMS — Precisão horizontal', unit: 'cm', ...meanLimits.hrmsM },
  { key: 'vrms', label: 'VRMS — Precisão vertical', unit: 'cm', ...meanLimits.vrmsM },
] as const;

interface GnssQualityScreenProps {
  /** All points of the survey, not only the perimeter. */
  points: SurveyPoint[];
  onBack: () => void;
  onContinue: () => void;
}

/** How well the collector measured the survey. */
export function GnssQualityScreen({ points, onBack, onContinue }: GnssQualityScreenProps) {
  // Recomputed only when the array itself is another one. Points changed in place would leave the
  // old summary on the screen.
  const summary = useMemo(() => summarizeGnssQuality(points), [points]);
  return (
    <WizardScreen
      title="Qualidade GNSS"
      subtitle="Análise da coleta de pontos"
      onBack={onBack}
      backLabel="Voltar ao Diagnóstico"
      footer={
        <>
          <Button variant="primary" block onClick={onContinue}>
            Continuar para exportação →
          </Button>
          <Button block onClick={onBack}>
            ← Voltar ao Diagnóstico
          </Button>
        </>
      }
    >
      {summary.hasGnssData ? (
        <GnssDetails summary={summary} />
      ) : (
        <IconNotice tone="info" icon="gnss" title="Levantamento sem dados GNSS avançados">
          Este levantamento não possui informações GNSS avançadas (PDOP, HRMS, VRMS ou tipo de solução). A
          planta e o memorial podem ser gerados normalmente a partir das coordenadas.
        </IconNotice>
      )}
    </WizardScreen>
  );
}

/**
 * Expects a summary that has GNSS data. Solutions and score are always shown, metrics and the
 * altitude notice only if there is something to tell. Without alerts the wording depends on the
 * solutions: only if every point is fixed does it say that all of them meet the standards;
 * otherwise it merely says that no given value exceeds a limit.
 */
function GnssDetails({ summary }: { summary: GnssQualitySummary }) {
  const { score, status, totalPoints, noAltitudeCount, alertPoints } = summary;
  const look = gnssStatusStyles[status];
  // An indicator without statistics returns an empty array, which flatMap drops. The remaining
  // ones carry their figures along, so the cards need no null check.
  const measured = metrics.flatMap((metric) => {
    const stats = summary[metric.key];
    return stats ? { ...metric, stats } : [];
  });
  return (
    <>
      <ScoreSummary
        score={score}
        status={look}
        badge={`Qualidade ${look.label} — ${countOf(totalPoints, 'ponto')}`}
      />
      <Card title="Tipo de solução">
        <div className={styles.solutions}>
          {listSolutionCounts(summary).map((solution) => (
            <SolutionCountCard key={solution.label} {...solution} />
          ))}
        </div>
      </Card>
      {measured.length > 0 && (
        <Card title="Métricas de precisão">
          {measured.map(({ key, ...metric }) => (
            <MetricCard key={key} {...metric} />
          ))}
        </Card>
      )}
      {noAltitudeCount > 0 && (
        <IconNotice
          tone="warn"
          icon="alert-triangle"
          title={`${countOf(noAltitudeCount, 'ponto')} sem altitude`}
        >
          No memorial, um traço fica no lugar da altitude.
        </IconNotice>
      )}
      {alertPoints.length > 0 ? (
        <AlertList points={alertPoints} />
      ) : (
        <IconNotice tone="success" icon="check-circle" title="Nenhum alerta de qualidade">
          {summary.fixedCount === totalPoints
            ? 'Todos os pontos estão dentro dos padrões GNSS.'
            : 'Nenhum valor informado ultrapassa os limites de alerta.'}
        </IconNotice>
      )}
    </>
  );
}

/**
 * The position serves as id, since names may repeat. The list is windowed to cope with many
 * alerts; 78 is the height assumed for a row before it is known.
 */
function AlertList({ points }: { points: readonly GnssAlertPoint[] }) {
  return (
    <section>
      <h2 className={styles.heading}>Pontos com baixa qualidade ({points.length})</h2>
      <WindowedList
        // Several points may have one name.
        items={points.map((point, index) => ({ ...point, id: String(index) }))}
        idOf={({ id }) => id}
        estimateHeight={() => 78}
        renderItem={({ name, reason }) => (
          <div className={styles.alert}>
            <span className={styles.mark}>!</span>
            <div>
              <strong>{name}</strong>
              <p>{reason}</p>
            </div>
          </div>
        )}
      />
    </section>
  );
}

interface IconNoticeProps {
  tone: Tone;
  icon: IconName;
  title: string;
  /**
   * Plain text only, because it is placed inside a paragraph.
   */
  children: string;
}

function IconNotice({ tone, icon, title, children }: IconNoticeProps) {
  return (
    <Notice tone={tone}>
      <div className={styles.notice}>
        <Icon name={icon} />
        <div>
          <strong>{title}</strong>
          <p>{children}</p>
        </div>
      </div>
    </Notice>
  );
}

/**
 * Keyed by rating and not by label, so several solutions can share a colour.
 */
const solutionColors: Record<SolutionCount['rating'], string> = {
  good: 'var(--green)',
  fair: 'var(--amber)',
  none: 'var(--text-soft)',
};

function SolutionCountCard({ label, count, percent, rating }: SolutionCount) {
  return (
    <div className={styles.solution}>
      <strong style={{ color: solutionColors[rating] }}>{count}</strong>
      <span>{label}</span>
      <span>{percent}%</span>
    </div>
  );
}

interface MetricCardProps {
  label: string;
  /** With "cm" the values are metres, shown as centimetres. */
  unit?: 'cm';
  /**
   * In the same unit as the limits, that is in metres where `unit` is "cm".
   */
  stats: MinAvgMax;
  /** Up to here the mean is good, up to `bad` it deserves attention. */
  good: number;
  /**
   * Also the length at which the bar is full, so it must be greater than 0.
   */
  bad: number;
}

/** One indicator of the measurement: its mean on a bar, between its least and its greatest value. */
export function MetricCard({ label, unit, stats, good, bad }: MetricCardProps) {
  // Colour and bar width use the unconverted mean, as the limits are unconverted too. With a mean
  // of 0.03 and a `bad` of 0.05 the bar fills 60 %; from 0.05 on it stays at 100 %.
  const color = pickMetricColor(stats.avg, good, bad);
  // The unit also sets the decimals: 0.012 m is shown as 1,2 with "cm", while a PDOP of 1.8 is
  // shown as 1,80.
  const format = (value: number) => (unit ? formatDecimal(value * 100, 1) : formatDecimal(value, 2));
  return (
    <div className={styles.metric} style={{ '--state': color } as CSSProperties}>
      <div className={styles.metricHead}>
        <span>{label}</span>
        <strong>
          {format(stats.avg)} {unit}
        </strong>
      </div>
      <div className={styles.track}>
        <div style={{ width: `${Math.min(100, (stats.avg / bad) * 100)}%` }} />
      </div>
      <dl>
        <div>
          <dd>{format(stats.min)}</dd>
          <dt>mín</dt>
        </div>
        <div className={styles.mean}>
          <dd>{format(stats.avg)}</dd>
          <dt>média</dt>
        </div>
        <div>
          <dd>{format(stats.max)}</dd>
          <dt>máx</dt>
        </div>
      </dl>
    </div>
  );
}

/**
 * Both limits belong to the better side: a mean equal to `good` is still good, and one equal to
 * `bad` still only deserves attention.
 */
function pickMetricColor(value: number, good: number, bad: number): string {
  if (value <= good) return statusColors.good.color;
  return value <= bad ? statusColors.attention.color : statusColors.bad.color;
}
