import { TrackPanel } from '../../field/TrackPanel';
import type { MapGroups } from '../groups';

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
