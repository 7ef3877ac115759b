import { useConnectivity } from '../platform/fieldMode';
import { Progress } from '../ui/Notice';
import styles from './ElevationProfileSheet.module.css';
import type { ElevationSample, ElevationStats } from './elevationProfile';
import { MapSheet, ValueCells } from './MapSheet';

const chart = { width: 320, height: 110, side: 4, top: 8, bottom: 4 };

interface ChartPoint {
  x: number;
  y: number;
}

/** Where on the chart a place of the profile stands; a profile without length stands at its left edge. */
function findChartX(distM: number, totalM: number): number {
  const innerWidth = chart.width - 2 * chart.side;
  return chart.side + (totalM && (distM / totalM) * innerWidth);
}

export function placeOnChart(
  profile: readonly ElevationSample[],
  stats: ElevationStats | undefined,
): ChartPoint[] {
  const totalM = profile.at(-1)?.distM ?? 0;
  const highest = stats?.maxM ?? null;
  const spanM = highest === null ? 1 : Math.max(1, highest - (stats?.minM ?? highest));
  const innerHeight = chart.height - chart.top - chart.bottom;
  return profile.flatMap(({ distM, elevM }) => {
    if (elevM === null) return [];
    return {
      x: findChartX(distM, totalM),
      y: chart.top + (highest === null ? 0 : ((highest - elevM) / spanM) * innerHeight),
    };
  });
}

export function buildProfilePaths(points: readonly ChartPoint[]): { line: string; area: string } {
  const [first] = points;
  const last = points.at(-1);
  if (!first || !last) return { line: '', area: '' };
  const ground = (chart.height - chart.bottom).toFixed(1);
  const line = `M${points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' L')}`;
  return { line, area: `${line} L${last.x.toFixed(1)},${ground} L${first.x.toFixed(1)},${ground} Z` };
}

/** Where along the profile a corner of the outline lies. */
export interface ProfileCorner {
  name: string;
  distM: number;
}

/** The share of the profile that has to lie between two names, or they would overlap. */
const leastNameGap = 0.08;

/** The corners whose names find room under the chart. */
export function pickNamedCorners(corners: readonly ProfileCorner[], totalM: number): ProfileCorner[] {
  const named: ProfileCorner[] = [];
  for (const corner of corners) {
    const gapM = corner.distM - (named.at(-1)?.distM ?? Number.NEGATIVE_INFINITY);
    if (gapM >= leastNameGap * totalM) named.push(corner);
  }
  return named;
}

interface ElevationProfileSheetProps {
  profile: readonly ElevationSample[];
  /** In their order along it. */
  corners?: readonly ProfileCorner[];
  stats?: ElevationStats;
  loading: boolean;
  onClose: () => void;
}

/** How the ground rises and falls around the drawn area. */
export function ElevationProfileSheet({
  profile,
  corners = [],
  stats,
  loading,
  onClose,
}: ElevationProfileSheetProps) {
  const points = placeOnChart(profile, stats);
  const { effectiveOffline } = useConnectivity();
  return (
    <MapSheet
      kicker="Topografia do terreno"
      title="Perfil de elevação"
      closeLabel="Fechar perfil de elevação"
      onClose={onClose}
    >
      {loading ? (
        <Progress label="Lendo altitudes do terreno…" />
      ) : points.length < 2 ? (
        <p className={styles.text}>
          {effectiveOffline
            ? 'Altitudes indisponíveis nesta área (sem internet e fora do pacote baixado). Conecte-se uma vez sobre a área para usar offline depois.'
            : 'Não foi possível ler as altitudes desta área agora. Feche e tente de novo daqui a pouco.'}
        </p>
      ) : (
        <>
          {points.length < profile.length && (
            <p className={styles.text} role="status">
              Sem altitude em {Math.ceil((1 - points.length / profile.length) * 100)}% do percurso: ali a
              linha só liga os trechos lidos. Feche e abra para tentar de novo.
            </p>
          )}
          <ProfileChart points={points} corners={corners} stats={stats} totalM={profile.at(-1)!.distM} />
        </>
      )}
    </MapSheet>
  );
}

interface ProfileChartProps {
  points: readonly ChartPoint[];
  corners: readonly ProfileCorner[];
  stats?: ElevationStats;
  totalM: number;
}

function ProfileChart({ points, corners, stats, totalM }: ProfileChartProps) {
  const xOf = ({ distM }: ProfileCorner) => findChartX(distM, totalM);
  const { line, area } = buildProfilePaths(points);
  const { minM = null, maxM = null, gainM = null, lossM = null } = stats ?? {};
  const rangeM = minM === null || maxM === null ? null : Math.round((maxM - minM) * 10) / 10;
  return (
    <>
      <figure className={styles.figure}>
        <svg
          className={styles.chart}
          viewBox={`0 0 ${chart.width} ${chart.height}`}
          preserveAspectRatio="none"
          role="img"
          aria-label={`Terreno de ${formatMetres(minM)} a ${formatMetres(maxM)}`}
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
          <span>{formatMetres(stats?.lengthM ?? totalM)}</span>
        </figcaption>
      </figure>
      <ValueCells
        cells={[
          ['Altitude mín.', formatMetres(minM)],
          ['Altitude máx.', formatMetres(maxM)],
          ['Desnível', formatMetres(rangeM)],
          ['Subida', formatMetres(gainM)],
          ['Descida', formatMetres(lossM)],
          ['Decliv. máx.', stats ? `${stats.maxSlopePct.toLocaleString('pt-BR')}%` : '—'],
        ]}
      />
      <p className={styles.text}>
        Altitude do modelo digital de elevação (SRTM ~30 m, terrarium/AWS). Declividade média{' '}
        {(stats?.avgSlopePct ?? 0).toLocaleString('pt-BR')}%. Referência para análise — não substitui
        nivelamento geométrico.
      </p>
    </>
  );
}

function formatMetres(metres: number | null): string {
  return metres === null ? '—' : `${metres.toLocaleString('pt-BR')} m`;
}
