import { MapLayersPanel } from '../../registries/MapLayersPanel';
import type { MapGroups } from '../groups';
import { MapFilePicker } from '../import/MapFilePicker';
import { recordMapUsage } from '../usage';
import { mapWmsSources } from './useWmsOverlays';

/** The button of the layers with its panel, and the file picker that it opens. */
export function MapLayersControl({ map }: { map: MapGroups }) {
  const { reference, registries, features, files, network, area, mode } = map;
  const { overlays, basemap, ibge } = reference;
  // A user who switches areas on, and has drawn nothing, wants to tap on one.
  const toggleAreas = (isOn: boolean, toggle: () => void) => {
    toggle();
    if (!isOn && area.vertices.length === 0) mode.pickInsteadOfDrawing();
  };
  return (
    <>
      <MapLayersPanel
        layers={mapWmsSources}
        visibility={overlays.visibility}
        opacity={overlays.opacity}
        layerStatus={overlays.status}
        onToggle={overlays.toggle}
        onOpacity={overlays.setOpacity}
        onRetry={overlays.retest}
        onImportVector={() => {
          recordMapUsage('import_vector_button', 'open', 'Importar arquivo no mapa');
          files.openPicker();
        }}
        importedCount={features.imported.length}
        staticLayers={registries.rows}
        onToggleStatic={(id) => toggleAreas(registries.on.has(id), () => registries.toggle(id))}
        ibgeLayer={ibge}
        onToggleIbge={() => toggleAreas(ibge.active, ibge.toggle)}
        basemapLayer={{ active: basemap.isOn, isAvailable: basemap.isAvailable, failure: basemap.failure }}
        isOffline={network.effectiveOffline}
        onToggleBasemap={basemap.toggle}
        open={reference.isPanelOpen}
        onOpenChange={reference.openPanel}
      />
      <MapFilePicker files={files} />
    </>
  );
}
