import { formatCoordinate } from '../core/format';
import { lacksTerrainHeight } from '../core/geo';
import { fixedSolution } from '../core/gnssSolution';
import type { ParsedData, SurveyPoint } from '../core/records';
import { GnssBadge } from '../quality/GnssBadge';
import { gnssChecks, hasGnssAlert, listGnssAlertReasons } from '../quality/gnssAlerts';
import { Button } from '../ui/Button';
import { StatCard, StatRow } from '../ui/Card';
import { Notice } from '../ui/Notice';
import { WindowedList } from '../ui/WindowedList';
import { WizardScreen } from '../ui/WizardScreen';
import { AutoRenamePanel } from './AutoRenamePanel';
import { InlineRename } from './InlineRename';
import styles from './PointsListScreen.module.css';
import { renamePoint, renamePointsSequentially } from './pointNames';

interface PointsListScreenProps {
  data: ParsedData;
  onChangePoints: (points: SurveyPoint[]) => void;
  onNext: () => void;
  onBack: () => void;
}

/** Every point of the survey with its quality, before the perimeter is chosen. */
export function PointsListScreen({ data, onChangePoints, onNext, onBack }: PointsListScreenProps) {
  const { info, points, format } = data;
  const fixedCount = points.filter(({ solution }) => solution === fixedSolution).length;
  const alertCount = points.filter(hasGnssAlert).length;
  const heightlessCount = points.filter(lacksTerrainHeight).length;
  return (
    <WizardScreen
      title="Pontos Encontrados"
      subtitle={<span className={styles.survey}>{info.name}</span>}
      onBack={onBack}
      footer={
        <Button variant="primary" block onClick={onNext}>
          Selecionar Pontos do Perímetro →
        </Button>
      }
    >
      <StatRow>
        <StatCard label="Pontos" value={points.length} />
        <StatCard label="Fixo" value={fixedCount} color="var(--green)" />
        <StatCard
          label="Alertas"
          value={alertCount}
          color={alertCount > 0 ? 'var(--amber)' : 'var(--text-faint)'}
        />
        <StatCard label={info.coordinateSystem.trim().split(/\s+/, 4).join(' ')} value={format} />
      </StatRow>
      {alertCount > 0 && (
        <Notice tone="warn">
          <strong>{alertCount} ponto(s)</strong> com qualidade GNSS abaixo do recomendado. Revise antes de
          usar no perímetro.
        </Notice>
      )}
      {heightlessCount > 0 && (
        <Notice tone="warn">
          <strong>{heightlessCount} ponto(s)</strong> sem altitude: o relevo não pôde ser lido e ficou 0.
        </Notice>
      )}
      {points.length > 0 && (
        <AutoRenamePanel
          count={points.length}
          onApply={(options) => onChangePoints(renamePointsSequentially(points, options))}
        />
      )}
      <WindowedList
        items={points}
        idOf={({ id }) => id}
        estimateHeight={(point) => (showsFullBadge(point) ? 333 : 205)}
        renderItem={(point, index) => (
          <PointCard
            point={point}
            position={index + 1}
            onRename={(name) => onChangePoints(renamePoint(points, point.id, name))}
          />
        )}
      />
    </WizardScreen>
  );
}

/** A high PDOP alone is marked in the small badge and only named below. */
function showsFullBadge(point: SurveyPoint): boolean {
  return gnssChecks.solution.fails(point) || gnssChecks.hrms.fails(point) || gnssChecks.vrms.fails(point);
}

interface PointCardProps {
  point: SurveyPoint;
  position: number;
  onRename: (name: string) => void;
}

function PointCard({ point, position, onRename }: PointCardProps) {
  return (
    <article className={styles.card}>
      <div className={styles.head}>
        <div className={styles.identity}>
          <span className={styles.position}>{position}</span>
          <div>
            <InlineRename value={point.name} onChange={onRename} />
            {point.date && (
              <p>
                {point.date} {point.time}
              </p>
            )}
          </div>
        </div>
        <GnssBadge point={point} compact />
      </div>
      <dl className={styles.values}>
        <Value label="E (m)" text={formatCoordinate(point.e)} />
        <Value label="N (m)" text={formatCoordinate(point.n)} />
        <Value label="Altitude" text={`${point.h.toFixed(3)} m`} />
        <Value label="Solução" text={point.solution} />
      </dl>
      {showsFullBadge(point) ? (
        <div className={styles.quality}>
          <GnssBadge point={point} />
        </div>
      ) : (
        // A finger can't reach the text that the badge's mark shows under a mouse.
        hasGnssAlert(point) && <p className={styles.reason}>⚠ {listGnssAlertReasons(point).join(' · ')}</p>
      )}
    </article>
  );
}

function Value({ label, text }: { label: string; text: string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{text}</dd>
    </div>
  );
}
