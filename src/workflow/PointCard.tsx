/*
 * Draws one survey point as a card that shows its GNSS quality in up to three ways. The compact
 * badge is there in each case; a failed solution, HRMS or VRMS check adds the full badge, and an
 * alert for another reason adds just a line that names it. The card keeps no copy of the point: a
 * new name goes straight to the parent and comes back through the props.
 */
import { formatCoordinate } from '../core/format/format';
import { missingMark } from '../core/format/formatText';
import type { SurveyPoint } from '../core/records';
import { pointHasGnssData } from '../core/survey/gnssSolution';
import { isHeightKnown } from '../core/survey/vertexHeights';
import { GnssBadge } from '../quality/gnss/GnssBadge';
import { gnssChecks, hasGnssAlert, listGnssAlertReasons } from '../quality/gnss/gnssAlerts';
import { InlineRename } from './InlineRename';
import styles from './PointCard.module.css';

/** A high PDOP alone is marked in the small badge and only named below. */
export function showsFullBadge(point: SurveyPoint): boolean {
  // Without GNSS data the checks are not even asked, so missing figures don't count as failed
  // ones.
  if (!pointHasGnssData(point)) return false;
  return gnssChecks.solution.fails(point) || gnssChecks.hrms.fails(point) || gnssChecks.vrms.fails(point);
}

interface PointCardProps {
  point: SurveyPoint;
  /**
   * Counted from 1 in the whole survey, so it stays the same while a search shortens the list.
   */
  position: number;
  onRename: (name: string) => void;
}

/** One point of the survey: its name, place and quality. */
export function PointCard({ point, position, onRename }: PointCardProps) {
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
        <Value
          label="Altitude"
          text={isHeightKnown(point) ? `${formatCoordinate(point.h)} m` : missingMark}
        />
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
