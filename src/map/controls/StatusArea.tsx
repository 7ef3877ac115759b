import { AppliedDivisionBar } from '../../cad/division/AppliedDivisionBar';
import { FieldNotices, GpsStatusChip } from '../../field/FieldNotices';
import { FieldModeBanner } from '../../registries/FieldModeBanner';
import { ImageryBadge } from '../../temporal/imagery/ImageryBadge';
import type { MapGroups } from '../groups';
import { ImageOverlayBar } from '../import/ImageOverlayPanel';
import { ImportedBar } from '../import/ImportedBar';
import styles from '../map.module.css';
import { ProdesLegend } from '../registries/ProdesLegend';
import type { ControlsArrangement } from './arrangeControls';
import { NoticeList } from './NoticeList';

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
