import { SlidersVertical } from 'lucide-react';
import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { AppliedDivisionBar } from '../cad/division/AppliedLotSheet';
import { formatDecimal } from '../core/format';
import { computeNiceStep } from '../core/niceStep';
import { isTraced, nameRing } from '../core/surveyFromRing';
import { isSurveyors } from '../core/vertexSources';
import { computeMetresPerPixel } from '../core/webMercator';
import { FieldNotices, GpsStatusChip } from '../field/GpsStatusChip';
import { FieldModeBanner } from '../registries/FieldModeBanner';
import type { Surface } from '../surface/surface';
import { useRestingView } from '../surface/useSurfaceView';
import { ImageryBadge } from '../temporal/imagery/ImageryBadge';
import { BackButton } from '../ui/BackButton';
import { useTextScale } from '../ui/hooks/useTextScale';
import { DivisionSheet } from './cad/CadSheets';
import type { DrawnArea } from './drawing/useDrawnArea';
import { ExportMenu } from './export/ExportMenu';
import { FieldStatus } from './field/FieldStatus';
import type { MapGroups } from './groups';
import { ImageOverlayBar, ImageOverlayPanel, PlanPicker } from './import/ImageOverlayPanel';
import styles from './map.module.css';
import { chooseMode, modes } from './modes/modes';
import { ImportedBar } from './registries/ParcelSheets';
import { ProdesLegend } from './registries/ProdesLegend';
import { mapWmsSources } from './registries/useReferenceLayers';
import { MapSearchBox } from './search/MapSearchBox';
import { describeSoughtTool } from './soughtTool';
import { ToolColumn, ToolRow } from './ToolButtons';
import { SurveyHead, SurveyPanel, TimelinePanel } from './temporal/YearsPanels';
import { recordMapUsage } from './usage';
import type { MapMode } from './useMapMode';
import { type NoticeKind, type NoticeKindRow, noticeKinds } from './useMapNotices';
import { UseAreaButton, ZoomSlider } from './widgets';

interface MapControlsProps {
  map: MapGroups;
  onBack: () => void;
}

/** All buttons, bars and notices of the map. They stand at its edges and leave the middle free. */
export function MapControls({ map, onBack }: MapControlsProps) {
  const areToolsVisible = !map.mode.areToolsHidden && !map.plan.isAdjusted;
  const isOnGround = !map.plan.isAdjusted && !isAboutYears(map);
  const isGroundFree = areToolsVisible && isOnGround && !map.division.isOpen;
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
        {map.survey.feature ? (
          <div className={`${styles.bar} ${styles.review}`} data-map-control>
            <SurveyHead survey={map.survey} />
            <ToolRow map={map} />
          </div>
        ) : (
          <div className={styles.bar} data-map-control>
            <BackButton onClick={onBack} />
            {isGroundFree && <PlaceSearch surface={map.surface} />}
            <ToolsSwitch map={map} />
          </div>
        )}
        {areToolsVisible && !map.survey.feature && <ToolRow map={map} />}
        <TrackPlace>
          <FieldStatus map={map} />
        </TrackPlace>
        <div className={`${styles.told} ${isGroundFree ? '' : styles.wide}`}>
          <GpsStatusChip />
          {/* While a track is recorded its panel shows the field mode. */}
          {!map.field.isRecording && <FieldModeBanner />}
          <ImageryBadge imagery={map.imagery} />
          {isOnGround && <Bars map={map} />}
          {isGroundFree && !map.features.selected && <ProdesLegend map={map} />}
          <Notices map={map} />
          <FieldNotices />
        </div>
      </header>
      <div className={styles.middle}>
        {isGroundFree && (
          <div className={styles.left} data-edge>
            <Zoom surface={map.surface} isSpare={map.field.isRecording} />
            <ExportMenu map={map} />
          </div>
        )}
        {isGroundFree && <ToolColumn map={map} />}
      </div>
      <div className={`${styles.ground} ${isAboutYears(map) ? styles.aside : ''}`} data-map-control>
        <ScaleBar surface={map.surface} />
        <small>{listAttributions(map)}</small>
      </div>
      <Foot map={map} />
      <PlanPicker plan={map.plan} />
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

/** The timeline of old pictures or the review of a property is open. */
const isAboutYears = ({ imagery, survey }: MapGroups) => imagery.isOpen || survey.feature !== undefined;

function Foot({ map }: { map: MapGroups }) {
  if (map.plan.isAdjusted) return <ImageOverlayPanel map={map} />;
  if (map.imagery.isOpen) return <TimelinePanel map={map} />;
  if (!map.survey.feature) return map.division.isOpen ? <DivisionSheet map={map} /> : <Footer map={map} />;
  return (
    <footer className={`${styles.footer} ${styles.years}`}>
      <SurveyPanel map={map} />
    </footer>
  );
}

/** Who made what is seen: the picture and whatever lies over it. */
function listAttributions({ reference, imagery }: MapGroups): string {
  const { overlays, basemap, ibge } = reference;
  return [
    imagery.attribution,
    ...mapWmsSources.filter(({ id }) => overlays.visibility[id]).map(({ attribution }) => attribution),
    ...(ibge.active ? ['© IBGE'] : []),
    ...(basemap.isOn && basemap.isAvailable ? ['Fonte: IBGE / BC250'] : []),
  ].join(' · ');
}

/** The bars for imported areas, a scanned plan and a division, each shown while there is one on the map. */
function Bars({ map }: { map: MapGroups }) {
  const { mode, features, plan, division } = map;
  if (division.isOpen) return null;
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

/** The bar at the map's foot. It has the same height in every state, so that the buttons above it never move. */
function Footer({ map }: { map: MapGroups }) {
  const { mode, area, project, features, stakeout } = map;
  // While the user is led to a target the tools are hidden, but not the modes: these are the way out.
  const isNavigating = mode.current === 'navigate';
  const isDrawn = area.vertices.length > 0;
  const isLed = isNavigating && (stakeout.target !== undefined || area.vertices.length < 3);
  // "Usar esta área" steps back beside a parcel's card, which has a main button of its own.
  const isHeldBack = features.selected !== undefined || isLed;
  return (
    <footer className={`${styles.footer} ${isHeldBack ? styles.heldBack : ''}`} data-map-control>
      {(!mode.areToolsHidden || isNavigating) && (
        <>
          <div className={styles.hintPlace}>
            <Hint map={map} />
          </div>
          <ModeBar map={map} />
        </>
      )}
      {(isDrawn || !mode.areToolsHidden) && (
        <p className={`${styles.caution} ${area.isCrossed ? styles.crossed : ''}`} role="status">
          {isDrawn && cautionOf(area)}
        </p>
      )}
      <UseAreaButton
        vertexCount={area.vertices.length}
        areaM2={area.areaM2}
        perimeterM={area.perimeterM}
        isBusy={project.isBusy}
        onUse={() => void project.begin()}
      />
    </footer>
  );
}

/** Where the outline comes from, and what it can't be used for. */
function cautionOf({ vertices, isCrossed }: DrawnArea): string {
  if (isCrossed) {
    return '⚠ Os lados se cruzam: a área calculada não é válida. Confira a ordem dos vértices.';
  }
  if (vertices.every(({ source = 'traced' }) => isSurveyors(source))) return nameRing(vertices);
  const origin = isTraced(vertices) ? 'Estimativa por satélite' : nameRing(vertices);
  return `${origin} — use como croqui · GNSS/RTK p/ documento oficial`;
}

function ToolsSwitch({ map: { mode } }: { map: MapGroups }) {
  const areHidden = mode.areToolsHidden;
  const name = areHidden ? 'Mostrar ferramentas' : 'Ocultar ferramentas';
  return (
    <button
      type="button"
      className={styles.switch}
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

/** What a tap does now; with a vertex selected also the button that deselects it. */
function Hint({ map }: { map: MapGroups }) {
  const { area, mode } = map;
  const text = describeSoughtTool(map) ?? modes[mode.current].hint(map);
  if (mode.current !== 'edit' || area.selected === undefined) return <p className={styles.hint}>{text}</p>;
  return (
    <div className={styles.vertex}>
      {text}
      <button type="button" aria-label="Fechar painel" onClick={() => area.select()}>
        ×
      </button>
    </div>
  );
}

function Notices({ map }: { map: MapGroups }) {
  const { notices, features } = map;
  // While one parcel is looked at, the number of parcels in view is of no interest.
  const isAboutOne = features.selected !== undefined || isAboutYears(map);
  return (
    <div className={styles.notices} aria-live="polite">
      {(Object.keys(noticeKinds) as NoticeKind[]).map((kind) => {
        const retry = notices.retries[kind];
        const isMute = kind === 'layers' && isAboutOne && !retry;
        const text = isMute ? undefined : notices.texts[kind];
        const { tone, title, lastsMs }: NoticeKindRow = noticeKinds[kind];
        return (
          text && (
            <button
              key={kind}
              type="button"
              className={`${styles.notice} ${styles[retry ? 'warn' : tone]}`}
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
          )
        );
      })}
    </div>
  );
}

function ModeBar({ map }: { map: MapGroups }) {
  return (
    <div className={styles.modes} role="toolbar" aria-label="Modo do mapa">
      {(Object.keys(modes) as MapMode[]).map((mode) => {
        const { label, title = label, icon: Icon, tone = '' } = modes[mode];
        const isCurrent = map.mode.current === mode;
        return (
          <button
            key={mode}
            type="button"
            className={isCurrent ? `${styles.current} ${styles[tone] ?? ''}` : ''}
            aria-label={label}
            title={title}
            data-sought={mode === map.mode.sought || undefined}
            aria-pressed={isCurrent}
            onClick={() => chooseMode(map, mode)}
          >
            <Icon size={20} aria-hidden="true" />
            {label}
          </button>
        );
      })}
    </div>
  );
}

function Zoom({ surface, isSpare }: { surface: Surface; isSpare: boolean }) {
  const { zoom } = useRestingView(surface);
  return <ZoomSlider zoom={zoom} onZoom={surface.zoomTo} isSpare={isSpare} />;
}

/** The bar is about this long: exactly as long as a round number of metres. */
const scaleBarPx = 80;

function ScaleBar({ surface }: { surface: Surface }) {
  const { lat, zoom } = useRestingView(surface);
  const metresPerPixel = computeMetresPerPixel(lat, zoom);
  const lengthM = computeNiceStep(scaleBarPx * metresPerPixel);
  return (
    <div className={styles.scale} style={{ width: lengthM / metresPerPixel }}>
      {lengthM >= 1000 ? `${formatDecimal(lengthM / 1000, 0)} km` : `${lengthM} m`}
    </div>
  );
}
