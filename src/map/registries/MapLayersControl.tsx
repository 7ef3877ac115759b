/*
 * Wires the layers panel to the map's state: the reference layers, the registries' rows and the
 * import of files. It holds no state itself; switches go straight to the hooks that own them. The
 * file picker is rendered beside the panel and shares the files group with it, so the import
 * button only has to call openPicker.
 */
import { MapLayersPanel } from '../../registries/layersPanel/MapLayersPanel';
import { selectUnlessDrawing } from '../drawing/meantArea';
import type { MapGroups } from '../groups';
import { MapFilePicker } from '../import/MapFilePicker';
import { mapWmsSources } from '../reference/useWmsOverlays';
import { recordMapUsage } from '../usage';

/** The button of the layers with its panel, and the file picker that it opens. */
export function MapLayersControl({ map }: { map: MapGroups }) {
  const { reference, registries, features, files, network } = map;
  const { overlays, basemap, ibge } = reference;
  // Here isOn is the state before the switch. With false the layer is being switched on, and
  // selectUnlessDrawing follows the toggle; with true only the toggle runs. The basemap doesn't
  // pass through here.
  const toggleAreas = (isOn: boolean, toggle: () => void) => {
    toggle();
    if (!isOn) selectUnlessDrawing(map);
  };
  return (
    <>
      <MapLayersPanel
        open={reference.isPanelOpen}
        onOpenChange={reference.openPanel}
        importedCount={features.imported.length}
        onImportVector={() => {
          recordMapUsage('import_vector_button', 'open', 'Importar arquivo no mapa');
          files.openPicker();
        }}
        layers={{
          ibgeLayer: ibge,
          onToggleIbge: () => toggleAreas(ibge.active, ibge.toggle),
          basemapLayer: {
            active: basemap.isOn,
            isAvailable: basemap.isAvailable,
            failure: basemap.failure,
          },
          onToggleBasemap: basemap.toggle,
          staticLayers: registries.rows,
          // Whether the row was on is read from registries.on before its toggle is called.
          onToggleStatic: (id) => toggleAreas(registries.on.has(id), () => registries.toggle(id)),
          wms: {
            layers: mapWmsSources,
            visibility: overlays.visibility,
            opacity: overlays.opacity,
            layerStatus: overlays.status,
            isOffline: network.effectiveOffline,
            onToggle: overlays.toggle,
            onOpacity: overlays.setOpacity,
            onRetry: overlays.retest,
          },
        }}
      />
      <MapFilePicker files={files} />
    </>
  );
}
