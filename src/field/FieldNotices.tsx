import { useEffect } from 'react';
import styles from './FieldNotices.module.css';
import { type FieldNotice, hideFieldNotice, hideLocationError, useFieldState } from './fieldState';

/** Why there is no position, and what the field tools last did. A tap closes either. */
export function FieldNotices() {
  const locationError = useFieldState((field) => field.locationError);
  const notice = useFieldState((field) => field.notice);
  return (
    <>
      {locationError && (
        <button
          type="button"
          className={`${styles.notice} ${styles.error}`}
          data-map-control
          onClick={hideLocationError}
        >
          <strong>Localização indisponível</strong>
          <span>{locationError}</span>
          <span>Toque para fechar</span>
        </button>
      )}
      {notice && <PassingNotice notice={notice} />}
    </>
  );
}

function PassingNotice({ notice }: { notice: FieldNotice }) {
  useEffect(() => {
    // The same text told again has its whole time again.
    const timer = setTimeout(hideFieldNotice, notice.lastsMs);
    return () => clearTimeout(timer);
  }, [notice]);
  return (
    <button type="button" className={styles.notice} data-map-control data-passing onClick={hideFieldNotice}>
      <span role="status">{notice.text}</span>
    </button>
  );
}
