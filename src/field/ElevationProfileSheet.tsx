/*
 * Shows the heights along a drawn area as a chart with key figures, in a sheet over the map. The
 * samples come in from outside; their statistics are computed first, since placing the points on
 * the chart needs them, and both then go to the chart. While samples are awaited there is a
 * progress line, and with too few heights an explanation that depends on the connection.
 */
import { useConnectivity } from '../platform/fieldMode';
import { Progress } from '../ui/Notice';
import styles from './ElevationProfileSheet.module.css';
import { roundTenth } from './elevation';
import { formatMetres, type ProfileCorner, placeOnChart } from './elevationChart';
import { type ElevationSample, type ElevationStats, summarizeElevationProfile } from './elevationProfile';
import { MapSheet, ValueCells } from './MapSheet';
import { ProfileChart } from './ProfileChart';

interface ElevationProfileSheetProps {
  /** Nothing until it is read. */
  profile: readonly ElevationSample[] | undefined;
  /** In their order along it. */
  corners: readonly ProfileCorner[];
  onClose: () => void;
}

/** How the ground rises and falls around the drawn area. */
export function ElevationProfileSheet({ profile, corners, onClose }: ElevationProfileSheetProps) {
  // Only a missing profile counts as still loading. An empty array is truthy, so it reaches
  // Profile and ends in the message that nothing could be read.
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
  const stats = summarizeElevationProfile(profile);
  const points = placeOnChart(profile, stats);
  // A line needs at least two points. What follows also relies on this exit: the division by the
  // profile's length and the `!` on its last sample both take the profile to be non-empty.
  if (points.length < 2) {
    return (
      <p className={styles.text}>
        {effectiveOffline
          ? 'Altitudes indisponíveis nesta área (sem internet e fora do pacote baixado). Conecte-se uma vez sobre a área para usar offline depois.'
          : 'Não foi possível ler as altitudes desta área agora. Feche e tente de novo daqui a pouco.'}
      </p>
    );
  }
  // Rounded up so that even a small gap is told: 199 points from 200 samples miss 0.5%, shown as
  // 1%. Only a complete profile gives 0 and hides the notice.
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
  // Compared with null because an altitude of 0 is a real value that a truthiness test would lose.
  // The rounding follows the subtraction, which can leave binary remainders, as 0.3 - 0.1 does.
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
