import { formatCoordinate } from '../core/format/format';
import type { SurveyPoint } from '../core/records';
import styles from './PlaneCoordinates.module.css';

/** Easting and northing on one line; where it is too narrow for both it breaks between them. */
export function PlaneCoordinates({ point: { e, n } }: { point: SurveyPoint }) {
  return (
    <p className={styles.line}>
      <span>E {formatCoordinate(e)}</span> · <span>N {formatCoordinate(n)}</span>
    </p>
  );
}
