/*
 * Shows the vegetation index of a property over the period as a figure and a line chart. `Vigour`
 * turns away a series that is too short, picks one colour for figure and line, and hands the
 * series to `VigourLine`, which draws what `placeVigour` computes. The chart shows shape rather
 * than level: it is scaled to the series' own least and greatest values.
 */
import { dayMs, formatDay, isYoungerThan } from '../../../core/dates';
import { formatReading } from '../../../core/format/format';
import type { NdviSeries } from '../../sources/ndvi';
import { MutedNote, type SourceCardProps, SourceSection, Unavailable } from './DossierSection';
import styles from './dossier.module.css';

export function DossierNdviCard({ source }: SourceCardProps<NdviSeries>) {
  return (
    <SourceSection
      icon="🛰"
      title="NDVI — vigor da vegetação (12 meses)"
      accent="var(--green)"
      source={source}
      lines={2}
      missing={<Unavailable what="NDVI" />}
    >
      {(series) => <Vigour {...series} />}
    </SourceSection>
  );
}

/** Under months of clouds the last picture is an old one. */
const recentPictureMs = 45 * dayMs;

function Vigour({ serie, ultimo, coverage }: NdviSeries) {
  const [first, last] = [serie[0], serie.at(-1)];
  // Two points are the least that make a line. This also protects `placeVigour`, which divides by
  // the length less one and would give NaN for a single value.
  if (!first || !last || serie.length < 2) return <MutedNote>Série curta demais no período.</MutedNote>;
  const color = pickVigourColor(ultimo);
  // The figure comes from `ultimo` but its date from the end of `serie`, so the sentence holds
  // only while both belong to the same picture.
  const isRecent = isYoungerThan(recentPictureMs, Date.parse(last.date));
  return (
    <>
      <div className={styles.now}>
        <strong style={{ color }}>{formatReading(ultimo, 2)}</strong>
        <p>
          vigor da vegetação {isRecent ? 'agora' : `em ${formatDay(last.date)}`}
          <span className={styles.muted}>(0 = solo exposto · 1 = mata vigorosa)</span>
        </p>
      </div>
      <div className={styles.series}>
        <VigourLine serie={serie} color={color} />
      </div>
      <div className={styles.split}>
        <span className={styles.muted}>{formatDay(first.date)}</span>
        <span className={styles.muted}>{formatDay(last.date)}</span>
      </div>
      <MutedNote>Média do polígono · INPE Brazil Data Cube ({coverage}) · máscara de nuvem.</MutedNote>
    </>
  );
}

/**
 * The limits belong to the better colour: exactly 0.6 is green and exactly 0.35 is amber.
 */
function pickVigourColor(ndvi: number): string {
  if (ndvi >= 0.6) return 'var(--green)';
  return ndvi >= 0.35 ? 'var(--amber)' : 'var(--red)';
}

function VigourLine({ serie, color }: { serie: NdviSeries['serie']; color: string }) {
  const { width, height } = vigourChart;
  const points = placeVigour(serie);
  // The same points serve twice: as the line, and between the two bottom corners as the closed
  // area under it. The last point has x equal to the width, which is where the dot goes.
  const line = points.map(({ x, y }) => `${x},${y}`).join(' ');
  return (
    <svg viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none" aria-hidden="true">
      <polygon points={`0,${height} ${line} ${width},${height}`} fill={color} fillOpacity="0.12" />
      <polyline
        points={line}
        fill="none"
        stroke={color}
        strokeWidth="1.8"
        vectorEffect="non-scaling-stroke"
      />
      <circle cx={width} cy={points.at(-1)?.y} r="3" fill={color} />
    </svg>
  );
}

/** Units of the drawing, which is stretched to the card's width. */
export const vigourChart = { width: 300, height: 54 };
/** Where the least value stands, and how far above it the greatest can be. */
const [lowestY, reach] = [48, 40];
/** Between the least and the greatest value: smaller changes are no ups and downs. */
const leastRange = 0.05;

/**
 * Points are spaced by index, not by date.
 */
export function placeVigour(serie: NdviSeries['serie']): { x: number; y: number }[] {
  const values = serie.map(({ ndvi }) => ndvi);
  const least = Math.min(...values);
  // The floor also prevents a division by zero when all values are equal. For 0.50 and 0.52 the
  // range is 0.05 instead of 0.02, so the line climbs 40 × 0.02 / 0.05 = 16 units, not the full
  // 40.
  const range = Math.max(Math.max(...values) - least, leastRange);
  return values.map((value, index) => ({
    x: (vigourChart.width * index) / (values.length - 1),
    y: lowestY - (reach * (value - least)) / range,
  }));
}
