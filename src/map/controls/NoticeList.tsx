import { type MapNotices, type NoticeKind, type NoticeKindRow, noticeKinds } from '../useMapNotices';
import styles from './NoticeList.module.css';

const kinds = Object.keys(noticeKinds) as NoticeKind[];

interface NoticeListProps {
  notices: MapNotices;
  /** While one parcel is looked at, the number of parcels in view is of no interest. */
  isAboutOne: boolean;
}

/** The messages under the map's header, each of which a tap closes. */
export function NoticeList({ notices, isAboutOne }: NoticeListProps) {
  return (
    <div className={styles.notices} aria-live="polite">
      {kinds.map((kind) => {
        const notice = notices.shown[kind];
        const isMute = kind === 'layers' && isAboutOne && !notice?.retry;
        if (!notice || isMute) return null;
        const { text, retry } = notice;
        const { tone, title, lastsMs }: NoticeKindRow = noticeKinds[kind];
        return (
          <button
            key={kind}
            type="button"
            className={`${styles.notice} ${styles[retry ? 'warn' : tone]}`}
            // Where the ground is framed, what stays over it counts as a bar; what soon goes doesn't.
            data-map-control={(title && !lastsMs) || undefined}
            onClick={() => {
              notices.clear(kind);
              retry?.();
            }}
          >
            {title && <strong>{title}</strong>}
            <span>{text}</span>
            {retry ? <small>Toque para tentar de novo</small> : title && <small>Toque para fechar</small>}
          </button>
        );
      })}
    </div>
  );
}
