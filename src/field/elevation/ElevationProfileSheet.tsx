/*
 * Shows the ground's height along an outline as a chart with a table of figures. The caller hands
 * in a profile that is already sampled, or undefined while it is being read. One summary of the
 * samples scales the chart and fills the table, so both show the same extremes.
 */
import { useConnectivity } from '../../platform/network/fieldMode';
import { Progress } from '../../ui/Notice';
import { MapSheet, ValueCells } from '../MapSheet';
import styles from './ElevationProfileSheet.module.css';
import { roundTenth } from './elevation';
import {
  buildProfilePaths,
  type ChartPoint,
  chart,
  type ElevationSample,
  type ElevationStats,
  findChartX,
  formatMetres,
  type ProfileCorner,
  pickNamedCorners,
  placeOnChart,
  summarizeElevationProfile,
} from './elevationProfile';

interface ElevationProfileSheetProps {
  /** Nothing until it is read. */
  profile: readonly ElevationSample[] | undefined;
  /** In their order along it. */
  corners: readonly ProfileCorner[];
  onClose: () => void;
}

/** How the ground rises and falls around the drawn area. */
export function ElevationProfileSheet({ profile, corners, onClose }: ElevationProfileSheetProps) {
  // Undefined means still waiting. An empty array counts as read and leads to the message in
  // Profile instead.
  return (
    <MapSheet
      kicker="Topografia do terreno"
      title="Perfil de elevação"
      closeLabel="Fechar perfil de elevação"
      onClose={onClose}
    >
      {profile ? (
        <Profile profile={profile} corners={corners} />
      ) : (
        <Progress label="Lendo altitudes do terreno…" />
      )}
    </MapSheet>
  );
}

interface ProfileProps {
  profile: readonly ElevationSample[];
  corners: readonly ProfileCorner[];
}

function Profile({ profile, corners }: ProfileProps) {
  const { effectiveOffline } = useConnectivity();
  // Has to come before placeOnChart, which takes its vertical scale from minM and maxM.
  const stats = summarizeElevationProfile(profile);
  const points = placeOnChart(profile, stats);
  // A line needs two known heights. An empty profile and one without any heights both end here, so
  // below this check the profile has a last sample and a length to divide by.
  if (points.length < 2) {
    return (
      <p className={styles.text}>
        {effectiveOffline
          ? 'Altitudes indisponíveis nesta área (sem internet e fora do pacote baixado). Conecte-se uma vez sobre a área para usar offline depois.'
          : 'Não foi possível ler as altitudes desta área agora. Feche e tente de novo daqui a pouco.'}
      </p>
    );
  }
  // A share of the samples, not of the metres. Rounded up, so that one gap among 240 samples shows
  // as 1% rather than vanishing as 0.4%.
  const missingPercent = Math.ceil((1 - points.length / profile.length) * 100);
  return (
    <>
      {missingPercent > 0 && (
        <p className={styles.text} role="status">
          Sem altitude em {missingPercent}% do percurso: ali a linha só liga os trechos lidos. Feche e abra
          para tentar de novo.
        </p>
      )}
      <ProfileChart points={points} corners={corners} stats={stats} totalM={profile.at(-1)!.distM} />
      <ProfileFigures stats={stats} />
    </>
  );
}

function ProfileFigures({ stats }: { stats: ElevationStats }) {
  const { minM, maxM, gainM, lossM, avgSlopePct, maxSlopePct } = stats;
  // Rounded again because a difference of tenths can leave a binary remainder, as 0.3 − 0.1 does.
  const rangeM = minM === null || maxM === null ? null : roundTenth(maxM - minM);
  return (
    <>
      <ValueCells
        cells={[
          ['Altitude mín.', formatMetres(minM)],
          ['Altitude máx.', formatMetres(maxM)],
          ['Desnível', formatMetres(rangeM)],
          ['Subida', formatMetres(gainM)],
          ['Descida', formatMetres(lossM)],
          ['Decliv. máx.', `${maxSlopePct.toLocaleString('pt-BR')}%`],
        ]}
      />
      <p className={styles.text}>
        Altitude do modelo digital de elevação (SRTM ~30 m, terrarium/AWS). Declividade média{' '}
        {avgSlopePct.toLocaleString('pt-BR')}%. Referência para análise — não substitui nivelamento
        geométrico.
      </p>
    </>
  );
}

interface ProfileChartProps {
  points: readonly ChartPoint[];
  corners: readonly ProfileCorner[];
  stats: ElevationStats;
  /**
   * The unrounded distance of the last sample, by which placeOnChart has placed the points too;
   * stats.lengthM is rounded and only labels the scale.
   */
  totalM: number;
}

/** The line of the ground with the corners that it passes. */
export function ProfileChart({ points, corners, stats, totalM }: ProfileChartProps) {
  // Corners use the same formula as the points, so both line up: 500 m of 1000 m stands at 4 + 0.5
  // × 312 = 160.
  const xOf = ({ distM }: ProfileCorner) => findChartX(distM, totalM);
  const { line, area } = buildProfilePaths(points);
  // The drawing is stretched without keeping its proportions, which would distort letters, so the
  // names are HTML below it, placed by percentage: 160 of 320 gives 50%. The distances serve as
  // React keys, so no two corners may share one.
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
