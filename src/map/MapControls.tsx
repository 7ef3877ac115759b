import { SlidersVertical } from 'lucide-react';
import type { ComponentType, CSSProperties, MouseEvent, ReactNode } from 'react';
import { AppliedDivisionBar } from '../cad/division/AppliedDivisionBar';
import { FieldNotices, GpsStatusChip } from '../field/GpsStatusChip';
import { FieldModeBanner } from '../registries/FieldModeBanner';
import type { Surface } from '../surface/surface';
import { ImageryBadge } from '../temporal/imagery/ImageryBadge';
import { BackButton } from '../ui/BackButton';
import { useTextScale } from '../ui/hooks/useTextScale';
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

/** What the user is busy with. The foot of the map belongs to it, and controls that don't serve it are away. */
type Work = 'plan' | 'pictures' | 'review' | 'division' | 'ground';

/** Of several that are open the first one is shown; the others wait under it. */
function findWork({ plan, imagery, survey, division }: MapGroups): Work {
  if (plan.isAdjusted) return 'plan';
  if (imagery.isOpen) return 'pictures';
  if (survey.feature) return 'review';
  return division.isOpen ? 'division' : 'ground';
}

const feet: Record<Work, ComponentType<{ map: MapGroups }>> = {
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
  const work = findWork(map);
  const Foot = feet[work];
  const textScale = useTextScale();
  // "Limpar" asks for a second press: one on any other button calls it off, the second half of a double tap doesn't.
  const forgetClearing = ({ detail }: MouseEvent) => {
    if (map.area.isClearing && detail < 2) map.area.cancelClearing();
  };
  return (
    // biome-ignore lint/a11y: only listens to the buttons within, which answer to keys as well
    <div
      className={styles.controls}
      style={{ '--text-scale': textScale } as CSSProperties}
      data-controls
      onClick={forgetClearing}
    >
      <header className={styles.header}>
        <HeaderBar map={map} work={work} onBack={onBack} />
        <TrackPlace>
          <FieldStatus map={map} />
        </TrackPlace>
        <StatusArea map={map} work={work} />
      </header>
      <div className={styles.middle}>
        {isGroundFree(map, work) && (
          <>
            <div className={styles.left} data-edge>
              <ZoomSlider surface={map.surface} isSpare={map.field.isRecording} />
              <ExportMenu map={map} />
            </div>
            <ToolColumn map={map} />
          </>
        )}
      </div>
      <GroundLine map={map} isAside={isAboutYears(map)} />
      <Foot map={map} />
      <PlanPicker plan={map.plan} />
    </div>
  );
}

/** The tools for the ground itself are there: the user hasn't hidden them and is busy with nothing else. */
const isGroundFree = ({ mode }: MapGroups, work: Work) => work === 'ground' && !mode.areToolsHidden;

/** The timeline of old pictures or the review of a property is open. */
const isAboutYears = ({ imagery, survey }: MapGroups) => imagery.isOpen || survey.feature !== undefined;

/** The way out, the search and the row of tools; a review has its name and its tools in one line. */
function HeaderBar({ map, work, onBack }: MapControlsProps & { work: Work }) {
  const { feature } = map.survey;
  if (feature) {
    return (
      <div className={`${styles.bar} ${styles.review}`} data-map-control>
        <SurveyHead survey={map.survey} feature={feature} />
        <ToolRow map={map} />
      </div>
    );
  }
  return (
    <>
      <div className={styles.bar} data-map-control>
        <BackButton onClick={onBack} />
        {isGroundFree(map, work) && <PlaceSearch surface={map.surface} />}
        <ToolsSwitch map={map} />
      </div>
      {!map.mode.areToolsHidden && work !== 'plan' && <ToolRow map={map} />}
    </>
  );
}

/** What comes and goes over the ground: states, bars and messages. */
function StatusArea({ map, work }: { map: MapGroups; work: Work }) {
  const { field, features } = map;
  const isFree = isGroundFree(map, work);
  return (
    <div className={`${styles.status} ${isFree ? '' : styles.wide}`}>
      <GpsStatusChip />
      {/* While a track is recorded its panel shows the field mode. */}
      {!field.isRecording && <FieldModeBanner />}
      <ImageryBadge imagery={map.imagery} />
      {work === 'ground' && <Bars map={map} />}
      {isFree && !features.selected && <ProdesLegend map={map} />}
      <NoticeList notices={map.notices} isAboutOne={features.selected !== undefined || isAboutYears(map)} />
      <FieldNotices />
    </div>
  );
}

/**
 * The place of the track's panel. Its height goes to the style sheet, so that the buttons below needn't move with it.
 */
function TrackPlace({ children }: { children: ReactNode }) {
  return (
    <div ref={publishTrackHeight} className={styles.track}>
      {children}
    </div>
  );
}

function publishTrackHeight(element: HTMLElement | null) {
  if (!element) return;
  const publish = () =>
    element
      .closest<HTMLElement>('[data-controls]')
      ?.style.setProperty('--track', `${element.offsetHeight}px`);
  publish();
  const observer = new ResizeObserver(publish);
  observer.observe(element);
  return () => observer.disconnect();
}

/** The bars for imported areas, a scanned plan and a division, each shown while there is one on the map. */
function Bars({ map }: { map: MapGroups }) {
  const { mode, features, plan, division } = map;
  return (
    <>
      {features.imported.length > 0 && <ImportedBar map={map} />}
      {plan.overlay && <ImageOverlayBar plan={plan} />}
      {!mode.areToolsHidden && division.selectedLot === undefined && (
        <AppliedDivisionBar
          division={division}
          onPlan={() => division.openPlanForm(map.lots.findInfo?.(division.layer?.parentVertices ?? []))}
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
