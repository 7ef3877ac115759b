import { AppliedDivisionBar } from '../../cad/division/map/AppliedDivisionBar';
import { FieldNotices, GpsStatusChip } from '../../field/FieldNotices';
import { FieldModeBanner } from '../../registries/offline/FieldModeBanner';
import { ImageryBadge } from '../../temporal/imagery/panel/ImageryBadge';
import type { MapGroups } from '../groups';
import { ImageOverlayBar } from '../import/ImageOverlayPanel';
import { ImportedBar } from '../import/ImportedBar';
import styles from '../map.module.css';
import { ProdesLegend } from '../registries/ProdesLegend';
import { type MapNotices, type NoticeKind, type NoticeKindRow, noticeKinds } from '../useMapNotices';
import type { ControlsArrangement } from './arrangeControls';
import noticeStyles from './StatusArea.module.css';

interface StatusAreaProps {
  map: MapGroups;
  arrangement: ControlsArrangement;
}

/** What comes and goes over the ground: states, bars and messages. */
export function StatusArea({ map, arrangement }: StatusAreaProps) {
  const { field, features } = map;
  const { work, isGroundFree, isAboutYears } = arrangement;
  return (
    <div className={`${styles.status} ${isGroundFree ? '' : styles.wide}`}>
      <GpsStatusChip />
      {/* While a track is recorded its panel shows the field mode. */}
      {!field.isRecording && <FieldModeBanner />}
      <ImageryBadge imagery={map.imagery} />
      {work === 'ground' && <Bars map={map} />}
      {isGroundFree && !features.selected && <ProdesLegend map={map} />}
      <NoticeList notices={map.notices} isAboutOne={features.selected !== undefined || isAboutYears} />
      <FieldNotices />
    </div>
  );
}

/** The bars for imported areas, a scanned plan and a division, each shown while there is one on the map. */
function Bars({ map }: { map: MapGroups }) {
  const { mode, features, plan } = map;
  const { applied } = map.division;
  return (
    <>
      {features.imported.length > 0 && <ImportedBar map={map} />}
      {plan.overlay && <ImageOverlayBar plan={plan} />}
      {!mode.areToolsHidden && applied && applied.selectedLot === undefined && (
        <AppliedDivisionBar
          applied={applied}
          onPlan={() => applied.plan.open(map.lots.findInfo(applied.layer.parentVertices))}
        />
      )}
    </>
  );
}

const kinds = Object.keys(noticeKinds) as NoticeKind[];

interface NoticeListProps {
  notices: MapNotices;
  /** While one parcel is looked at, the number of parcels in view is of no interest. */
  isAboutOne: boolean;
}

/** The messages under the map's header, each of which a tap closes. */
export function NoticeList({ notices, isAboutOne }: NoticeListProps) {
  return (
    <div className={noticeStyles.notices} aria-live="polite">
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
            className={`${noticeStyles.notice} ${noticeStyles[retry ? 'warn' : tone]}`}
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
