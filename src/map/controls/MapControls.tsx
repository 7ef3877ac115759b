import { Minus, Plus } from 'lucide-react';
import type { ComponentType, CSSProperties } from 'react';
import { computeMetresPerPixel } from '../../core/earth/webMercator';
import { formatDecimal } from '../../core/format/format';
import { clampValue, computeNiceStep } from '../../core/numbers';
import { TrackPanel } from '../../field/trackPanel/TrackPanel';
import { listLayerAttributions } from '../../registries/governmentMaps/wmsOverlays';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import { HiddenFileField } from '../../ui/fields/HiddenFileField';
import { useTextScale } from '../../ui/hooks/useTextScale';
import { DivisionSheet } from '../cad/CadSheets';
import { columnPlaces } from '../columnTools';
import { ExportMenu } from '../export/ExportMenu';
import type { MapGroups } from '../groups';
import { ImageOverlayPanel } from '../import/ImageOverlayPanel';
import styles from '../map.module.css';
import { mapWmsSources } from '../reference/useWmsOverlays';
import { SurveyPanel } from '../temporal/SurveyPanels';
import { TimelinePanel } from '../temporal/TimelinePanel';
import { isToolShown } from '../tool';
import { arrangeControls, type MapWork } from './arrangeControls';
import edgeStyles from './MapControls.module.css';
import { MapFooter } from './MapFooter';
import { MapHeader } from './MapHeader';
import { MapRoundButton } from './MapRoundButton';
import { StatusArea } from './StatusArea';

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
  const letters = { '--text-scale': useTextScale() } as CSSProperties;
  // "Limpar" asks for a second press: one on any other button calls it off.
  const forgetClearing = map.area.isClearing ? map.area.cancelClearing : undefined;
  return (
    // biome-ignore lint/a11y: only listens to the buttons within, which answer to keys as well
    <div className={styles.controls} style={letters} data-controls onClick={forgetClearing}>
      <header className={styles.header}>
        <MapHeader map={map} arrangement={arrangement} onBack={onBack} />
        <div ref={tellTrackHeight} className={styles.track}>
          <FieldStatus map={map} />
        </div>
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
      <HiddenFileField
        ref={map.plan.picker}
        label="Imagem da planta"
        accept="image/*"
        onPick={(file) => void map.plan.open(file)}
      />
    </div>
  );
}

/** As the `ref` of the track's panel: by its height the buttons below stay where they are when it comes and goes. */
function tellTrackHeight(panel: HTMLElement | null) {
  const controls = panel?.closest<HTMLElement>('[data-controls]');
  if (!panel || !controls) return undefined;
  const tell = () => controls.style.setProperty('--track', `${panel.offsetHeight}px`);
  tell();
  const sizes = new ResizeObserver(tell);
  sizes.observe(panel);
  return () => sizes.disconnect();
}

/** The panel of the walked track: its recording, and what can be made of it. */
export function FieldStatus({ map: { field, network, surface, mode, area, division } }: { map: MapGroups }) {
  return (
    <TrackPanel
      isOffline={network.effectiveOffline}
      mapCenter={surface.latest}
      isFolded={mode.areToolsHidden || division.panel !== undefined}
      hasArea={area.vertices.length > 0}
      onToggleRecording={field.toggleRecording}
      onUseAsArea={field.takeTrackAsArea}
    />
  );
}

/** The line at the ground's foot: its scale, and whose pictures and data are seen. */
export function GroundLine({ map, isAside }: { map: MapGroups; isAside: boolean }) {
  return (
    <div className={`${edgeStyles.line} ${isAside ? edgeStyles.aside : ''}`} data-map-control>
      <ScaleBar surface={map.surface} />
      <small>{listAttributions(map)}</small>
    </div>
  );
}

/** The bar is about this long: exactly as long as a round number of metres. */
const scaleBarPx = 80;

function ScaleBar({ surface }: { surface: Surface }) {
  const { lat, zoom } = useRestingView(surface);
  const metresPerPixel = computeMetresPerPixel(lat, zoom);
  const lengthM = computeNiceStep(scaleBarPx * metresPerPixel);
  return (
    <div className={edgeStyles.scale} style={{ width: lengthM / metresPerPixel }}>
      {lengthM >= 1000 ? `${formatDecimal(lengthM / 1000, 0)} km` : `${lengthM} m`}
    </div>
  );
}

/** Who made what is seen: the picture and whatever lies over it. */
function listAttributions({ reference, imagery }: MapGroups): string {
  const { overlays, basemap, ibge } = reference;
  const ofLayers = listLayerAttributions({
    layers: mapWmsSources,
    visibility: overlays.visibility,
    hasBoundaries: ibge.active,
    hasBasemap: basemap.isOn && basemap.isAvailable,
  });
  return [imagery.attribution, ...ofLayers].join(' · ');
}

interface ZoomSliderProps {
  surface: Surface;
  /** The slider may be left out on a low screen, since two fingers zoom as well. */
  isSpare: boolean;
}

export function ZoomSlider({ surface, isSpare }: ZoomSliderProps) {
  const { zoom } = useRestingView(surface);
  const { min, max } = surface.zoomRange;
  const share = (zoom - min) / (max - min);
  return (
    <div className={`${edgeStyles.zoom} ${isSpare ? edgeStyles.spare : ''}`}>
      <button type="button" aria-label="Zoom in" title="Aproximar" onClick={() => surface.zoomTo(zoom + 1)}>
        <Plus size={20} aria-hidden="true" />
      </button>
      <div
        className={edgeStyles.track}
        aria-hidden="true"
        onPointerDown={(event) => {
          const { top, height } = event.currentTarget.getBoundingClientRect();
          const pressed = clampValue(1 - (event.clientY - top) / height, 0, 1);
          surface.zoomTo(Math.round(min + (max - min) * pressed));
        }}
      >
        <span style={{ height: `${share * 100}%` }} />
      </div>
      <output aria-label="Zoom">{zoom}</output>
      <button type="button" aria-label="Zoom out" title="Afastar" onClick={() => surface.zoomTo(zoom - 1)}>
        <Minus size={20} aria-hidden="true" />
      </button>
    </div>
  );
}

/** Each button has a place of its own, which stays empty while the button isn't needed. */
export function ToolColumn({ map }: { map: MapGroups }) {
  const tools = columnPlaces.map((place) => place.find((tool) => isToolShown(tool, map)));
  const lastShown = tools.findLastIndex((tool) => tool !== undefined);
  return (
    <div className={edgeStyles.column} data-edge>
      {tools.slice(0, lastShown + 1).map((tool, place) => {
        if (!tool) return <span key={place} className={edgeStyles.empty} aria-hidden="true" />;
        if ('Control' in tool) return <tool.Control key={tool.id} map={map} />;
        return <MapRoundButton key={tool.id} face={tool.face(map)} onClick={() => tool.run(map)} />;
      })}
    </div>
  );
}
