import { SlidersVertical } from 'lucide-react';
import {
  type ComponentType,
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { AppliedDivisionBar } from '../cad/division/AppliedDivisionBar';
import { FieldNotices, GpsStatusChip } from '../field/GpsStatusChip';
import { FieldModeBanner } from '../registries/FieldModeBanner';
import type { Surface } from '../surface/surface';
import { ImageryBadge } from '../temporal/imagery/ImageryBadge';
import { BackButton } from '../ui/BackButton';
import { useTextScale } from '../ui/hooks/useTextScale';
import { arrangeControls, type ControlsArrangement, type MapWork } from './arrangeControls';
import { DivisionSheet } from './cad/CadSheets';
import { ExportMenu } from './export/ExportMenu';
import { FieldStatus } from './field/FieldStatus';
import { GroundLine } from './GroundLine';
import type { MapGroups } from './groups';
import { ImageOverlayBar, ImageOverlayPanel, PlanPicker } from './import/ImageOverlayPanel';
import { ImportedBar } from './import/ImportedBar';
import { MapFooter } from './MapFooter';
import styles from './map.module.css';
import { NoticeList } from './NoticeList';
import { ProdesLegend } from './registries/ProdesLegend';
import { MapSearchBox } from './search/MapSearchBox';
import { ToolColumn } from './ToolColumn';
import { ToolRow } from './ToolRow';
import { SurveyHead, SurveyPanel } from './temporal/ReviewPanels';
import { TimelinePanel } from './temporal/TimelinePanel';
import { recordMapUsage } from './usage';
import { ZoomSlider } from './ZoomSlider';

const feet: Record<MapWork, ComponentType<{ map: MapGroups }>> = {
  plan: ImageOverlayPanel,
  pictures: TimelinePanel,
  review: SurveyPanel,
  division: DivisionSheet,
  ground: MapFooter,
};

interface MapControlsProps {
  map: MapGroups;
  onBack: () => void;
}

/** All buttons, bars and notices of the map. They stand at its edges and leave the middle free. */
export function MapControls({ map, onBack }: MapControlsProps) {
  const arrangement = arrangeControls(map);
  const Foot = feet[arrangement.work];
  const textScale = useTextScale();
  const [trackHeightPx, setTrackHeightPx] = useState(0);
  // "Limpar" asks for a second press: one on any other button calls it off, the second half of a double tap doesn't.
  const forgetClearing = ({ detail }: MouseEvent) => {
    if (map.area.isClearing && detail < 2) map.area.cancelClearing();
  };
  return (
    // biome-ignore lint/a11y: only listens to the buttons within, which answer to keys as well
    <div
      className={styles.controls}
      style={{ '--text-scale': textScale, '--track': `${trackHeightPx}px` } as CSSProperties}
      data-controls
      onClick={forgetClearing}
    >
      <header className={styles.header}>
        <HeaderBar map={map} arrangement={arrangement} onBack={onBack} />
        <TrackPlace onHeight={setTrackHeightPx}>
          <FieldStatus map={map} />
        </TrackPlace>
        <StatusArea map={map} arrangement={arrangement} />
      </header>
      <div className={styles.middle}>
        {arrangement.isGroundFree && (
          <>
            <div className={styles.left} data-edge>
              <ZoomSlider surface={map.surface} isSpare={map.field.isRecording} />
              <ExportMenu map={map} />
            </div>
            <ToolColumn map={map} />
          </>
        )}
      </div>
      <GroundLine map={map} isAside={arrangement.isAboutYears} />
      <Foot map={map} />
      <PlanPicker plan={map.plan} />
    </div>
  );
}

interface Arranged {
  map: MapGroups;
  arrangement: ControlsArrangement;
}

/** The way out, the search and the row of tools; a review has its name and its tools in one line. */
function HeaderBar({ map, arrangement, onBack }: Arranged & { onBack: () => void }) {
  const { reviewed, hasToolRow, isGroundFree } = arrangement;
  if (reviewed) {
    return (
      <div className={`${styles.bar} ${styles.review}`} data-map-control>
        <SurveyHead survey={map.survey} feature={reviewed} />
        <ToolRow map={map} />
      </div>
    );
  }
  return (
    <>
      <div className={styles.bar} data-map-control>
        <BackButton onClick={onBack} />
        {isGroundFree && <PlaceSearch surface={map.surface} />}
        <ToolsSwitch map={map} />
      </div>
      {hasToolRow && <ToolRow map={map} />}
    </>
  );
}

/** What comes and goes over the ground: states, bars and messages. */
function StatusArea({ map, arrangement }: Arranged) {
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

/** The place of the track's panel. By its height the buttons below stay where they are when it comes and goes. */
function TrackPlace({ onHeight, children }: { onHeight: (px: number) => void; children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    const tell = () => onHeight(element.offsetHeight);
    tell();
    const sizes = new ResizeObserver(tell);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [onHeight]);
  return (
    <div ref={place} className={styles.track}>
      {children}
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
          onPlan={() => applied.openPlanForm(map.lots.findInfo?.(applied.layer.parentVertices))}
        />
      )}
    </>
  );
}

function ToolsSwitch({ map: { mode } }: { map: MapGroups }) {
  const areHidden = mode.areToolsHidden;
  const name = areHidden ? 'Mostrar ferramentas' : 'Ocultar ferramentas';
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      onClick={() => {
        recordMapUsage('map_tools_visibility', areHidden ? 'show' : 'hide', 'Ferramentas do mapa');
        mode.hideTools(!areHidden);
      }}
    >
      <SlidersVertical size={16} aria-hidden="true" />
      {areHidden ? 'Ferramentas' : 'Ocultar'}
    </button>
  );
}

function PlaceSearch({ surface }: { surface: Surface }) {
  return (
    <MapSearchBox
      onNavigate={(lat, lon, zoom) => {
        recordMapUsage('place_search', 'navigate', 'Buscar local no mapa', { hasZoom: zoom !== undefined });
        surface.show({ lat, lon }, zoom);
      }}
    />
  );
}
