/*
 * Draws an elevation profile as a filled SVG area with a line on top, and a vertical stroke at
 * each corner. The drawing is stretched to its box without keeping proportions, so the corner
 * names are HTML laid out beside it, where they are not distorted. Strokes and names get their
 * horizontal place from the same function and therefore line up at any width.
 */
import styles from './ElevationProfileSheet.module.css';
import {
  buildProfilePaths,
  type ChartPoint,
  chart,
  findChartX,
  formatMetres,
  type ProfileCorner,
  pickNamedCorners,
} from './elevationChart';
import type { ElevationStats } from './elevationProfile';

interface ProfileChartProps {
  points: readonly ChartPoint[];
  /**
   * The distance serves as React key for both strokes and names, so no two corners may share one.
   */
  corners: readonly ProfileCorner[];
  stats: ElevationStats;
  totalM: number;
}

/** The line of the ground with the corners that it passes. */
export function ProfileChart({ points, corners, stats, totalM }: ProfileChartProps) {
  // Gives x in viewBox units. The names divide it by the chart's width to get a percentage: an x
  // at a quarter of the width becomes left 25%.
  const xOf = ({ distM }: ProfileCorner) => findChartX(distM, totalM);
  const { line, area } = buildProfilePaths(points);
  return (
    <figure className={styles.figure}>
      <svg
        className={styles.chart}
        viewBox={`0 0 ${chart.width} ${chart.height}`}
        preserveAspectRatio="none"
        role="img"
        aria-label={`Terreno de ${formatMetres(stats.minM)} a ${formatMetres(stats.maxM)}`}
      >
        <defs>
          <linearGradient id="elevation-fill" x1="0" x2="0" y1="0" y2="1">
            <stop offset="0" stopColor="#34d399" stopOpacity="0.6" />
            <stop offset="1" stopColor="#34d399" stopOpacity="0.08" />
          </linearGradient>
        </defs>
        <path d={area} fill="url(#elevation-fill)" />
        {corners.map((corner) => (
          <path
            key={corner.distM}
            d={`M${xOf(corner).toFixed(1)} 0V${chart.height}`}
            className={styles.corner}
          />
        ))}
        <path d={line} className={styles.line} />
      </svg>
      <div className={styles.names} aria-hidden="true">
        {pickNamedCorners(corners, totalM).map((corner) => (
          <span key={corner.distM} style={{ left: `${(100 * xOf(corner)) / chart.width}%` }}>
            {corner.name}
          </span>
        ))}
      </div>
      <figcaption className={styles.scale}>
        <span>0 m</span>
        <span>{formatMetres(stats.lengthM)}</span>
      </figcaption>
    </figure>
  );
}
