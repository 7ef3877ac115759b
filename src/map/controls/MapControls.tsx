import type { ComponentType, CSSProperties } from 'react';
import { TrackPanel } from '../../field/TrackPanel';
import { HiddenFileField } from '../../ui/HiddenFileField';
import { useTextScale } from '../../ui/hooks/useTextScale';
import { DivisionSheet } from '../cad/CadSheets';
import { ExportMenu } from '../export/ExportMenu';
import type { MapGroups } from '../groups';
import { ImageOverlayPanel } from '../import/ImageOverlayPanel';
import styles from '../map.module.css';
import { SurveyPanel } from '../temporal/SurveyPanels';
import { TimelinePanel } from '../temporal/TimelinePanel';
import { arrangeControls, type MapWork } from './arrangeControls';
import { GroundLine } from './GroundLine';
import { MapFooter } from './MapFooter';
import { MapHeader } from './MapHeader';
import { StatusArea } from './StatusArea';
import { ToolColumn } from './ToolColumn';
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
function FieldStatus({ map: { field, network, surface, mode, area, division } }: { map: MapGroups }) {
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
