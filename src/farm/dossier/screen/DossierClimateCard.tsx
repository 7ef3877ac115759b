/*
 * Shows the recent weather of a property: the extremes of temperature, the total rain and a small
 * chart with a bar per day. `SourceSection` draws the content only once there is an answer, so the
 * parts below work on a complete summary. The CSV is left to the parent, which gets that same
 * summary through `onCsv`.
 */
import { formatDecimal, formatReading } from '../../../core/format/format';
import { missingMark } from '../../../core/format/formatText';
import { Button } from '../../../ui/Button';
import {
  type ClimateDay,
  type ClimateSummary,
  climateFigureDays,
  countRainDays,
  findRainScaleMm,
  listFigureDays,
  rainyDayMm,
} from '../../sources/climate';
import { type SourceCardProps, SourceSection, Unavailable } from './DossierSection';
import styles from './dossier.module.css';

interface ClimateCardProps extends SourceCardProps<ClimateSummary> {
  onCsv: (summary: ClimateSummary) => void;
}

/**
 * Compares with null because 0 is a real temperature. Without decimals, -0.3 reads `0°C` and -0.6
 * reads `-1°C`.
 */
const formatDegrees = (value: number | null) =>
  value === null ? missingMark : `${formatReading(value, 0)}°C`;

/**
 * The rain figure takes its number of days from `countRainDays`, while the temperatures are
 * labelled with `climateFigureDays`.
 */
export function DossierClimateCard({ source, onCsv }: ClimateCardProps) {
  return (
    <SourceSection
      icon="🌦"
      title={`Clima — últimos ${climateFigureDays} dias`}
      accent="#38bdf8"
      source={source}
      lines={3}
      missing={<Unavailable what="Clima" />}
    >
      {(summary) => (
        <>
          <div className={styles.figures}>
            <Figure value={formatDegrees(summary.tMaxAbs)} label={`Máxima ${climateFigureDays}d`} />
            <Figure value={formatDegrees(summary.tMinAbs)} label={`Mínima ${climateFigureDays}d`} />
            <Figure
              value={`${formatDecimal(summary.chuvaTotalMm, 0)} mm`}
              label={`Chuva ${countRainDays(summary)}d`}
            />
          </div>
          <p className={styles.muted}>Chuva diária · {summary.diasComChuva} dia(s) com chuva</p>
          <RainBars days={listFigureDays(summary)} />
          <Button block onClick={() => onCsv(summary)}>
            ⬇ Baixar CSV (chuva + temperatura)
          </Button>
        </>
      )}
    </SourceSection>
  );
}

function Figure({ value, label }: { value: string; label: string }) {
  return (
    <div className={styles.figure}>
      <strong>{value}</strong>
      <span>{label}</span>
    </div>
  );
}

/**
 * The tallest bar ends at y = 32 - 30 = 2, which leaves 2 units free above and 2 below the base. A
 * bar of 4 in a day of 6, moved by 1, has a unit of air on each side.
 */
const chart = { height: 34, baseY: 32, tallestBar: 30, dayWidth: 6, barWidth: 4 };
const [rainyColor, dryColor] = ['var(--green)', 'rgba(255,255,255,0.22)'];

function RainBars({ days }: { days: readonly ClimateDay[] }) {
  const scaleMm = findRainScaleMm(days);
  return (
    <svg
      className={styles.rain}
      viewBox={`0 0 ${days.length * chart.dayWidth} ${chart.height}`}
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      {days.map(({ date, chuvaMm }, day) => {
        // A dry day, or one that nobody knows, still has its mark.
        const height = Math.max(1, (chart.tallestBar * (chuvaMm ?? 0)) / scaleMm);
        // SVG counts y downwards, so a bar starts at the base less its height. On a scale of 20
        // mm, 5 mm gives a height of 30 × 5 / 20 = 7.5 and y = 24.5.
        return (
          <rect
            key={date}
            x={chart.dayWidth * day + 1}
            y={chart.baseY - height}
            width={chart.barWidth}
            height={height}
            fill={(chuvaMm ?? 0) >= rainyDayMm ? rainyColor : dryColor}
          />
        );
      })}
    </svg>
  );
}
