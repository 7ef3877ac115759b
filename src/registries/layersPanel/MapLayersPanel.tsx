/*
 * Shows a button over the map with counts of active layers and imported features, and above it the
 * panel that holds the layer sections. The caller owns both the open state and the layers; a
 * press, Escape, the back gesture or an import only asks for a change through callbacks. Panel is
 * mounted only while open, so its back gesture and its focus handling begin and end with it. The
 * button's count and the credits at the foot are derived anew from the same layer groups at each
 * render.
 */
import { Layers, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { countOf } from '../../core/format/format';
import { coverControls } from '../../surface/coverControls';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { listLayerAttributions } from '../governmentMaps/wmsOverlays';
import { isShown } from './LayerRow';
import {
  type BasemapLayerState,
  BasemapSection,
  type IbgeLayerState,
  IbgeSection,
  ImportEntry,
  type StaticLayerRow,
  StaticSection,
  type WmsLayers,
  WmsSection,
} from './layerSections';
import styles from './MapLayersPanel.module.css';

/** Each group of layers with what switches it on and off. */
interface LayerGroups {
  ibgeLayer: IbgeLayerState;
  onToggleIbge: () => void;
  basemapLayer: BasemapLayerState;
  onToggleBasemap: () => void;
  staticLayers: readonly StaticLayerRow[];
  onToggleStatic: (id: string) => void;
  wms: WmsLayers;
}

interface MapLayersPanelProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Features that files brought onto the map. */
  importedCount: number;
  onImportVector: () => void;
  layers: LayerGroups;
}

/** The button over the map and the panel in which its layers are switched on and off. */
export function MapLayersPanel(props: MapLayersPanelProps) {
  const { open, onOpenChange, importedCount, onImportVector, layers } = props;
  const activeCount = countActive(layers);
  // `|| undefined` drops data-on from the button when nothing is on and the panel is closed. React
  // would write a plain false as data-on="false", which a selector for the bare attribute still
  // matches.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the panel from wherever the focus is in it
    <div
      className={styles.control}
      data-map-control
      onKeyDown={({ key }) => {
        // The key arrives here only while the focus is inside this element, which Panel sees to by
        // focusing its close button on opening.
        if (open && key === 'Escape') onOpenChange(false);
      }}
    >
      {open && <Panel layers={layers} onImportVector={onImportVector} onClose={() => onOpenChange(false)} />}
      <button
        type="button"
        className={styles.button}
        data-on={open || activeCount > 0 || undefined}
        aria-expanded={open}
        title="Camadas do mapa"
        onClick={() => onOpenChange(!open)}
      >
        <Layers size={20} />
        <span className={styles.word}>Camadas</span>
        {activeCount > 0 && (
          <span className={styles.count} title={countOf(activeCount, 'camada ativa', 'camadas ativas')}>
            {activeCount}
          </span>
        )}
        {importedCount > 0 && (
          <span
            className={styles.imported}
            title={countOf(importedCount, 'feição importada', 'feições importadas')}
          >
            {importedCount > 9 ? '9+' : importedCount}
          </span>
        )}
        <SpokenOnly>{open ? 'Fechar camadas' : 'Abrir camadas do mapa'}</SpokenOnly>
      </button>
    </div>
  );
}

/**
 * Counts what is switched on and, for static layers and the base map, also available. With two WMS
 * maps on, the boundaries on and a static layer on without its dataset, the button says 3.
 */
function countActive({ wms, staticLayers, ibgeLayer, basemapLayer }: LayerGroups): number {
  const areOn = [
    ...wms.layers.map(({ id }) => wms.visibility[id]),
    ...staticLayers.map(isShown),
    ibgeLayer.active,
    isShown(basemapLayer),
  ];
  // Also drops the undefined of a WMS layer that has no entry in `visibility`.
  return areOn.filter(Boolean).length;
}

interface PanelProps extends Pick<MapLayersPanelProps, 'layers' | 'onImportVector'> {
  onClose: () => void;
}

function Panel({ layers, onImportVector, onClose }: PanelProps) {
  // Gets the focus when the panel opens; `preventScroll` keeps the browser from scrolling the page
  // to reach it.
  const close = useRef<HTMLButtonElement>(null);
  useBackGesture(onClose);
  // After the hook above, which gives the focus back to the button that had it.
  useEffect(() => close.current?.focus({ preventScroll: true }), []);
  return (
    <section ref={coverControls} className={styles.panel} aria-label="Camadas do mapa">
      <header className={styles.header}>
        <h2>Camadas do mapa</h2>
        <button
          ref={close}
          type="button"
          className={styles.close}
          aria-label="Fechar painel de camadas"
          onClick={onClose}
        >
          <X size={20} />
        </button>
      </header>
      <IbgeSection layer={layers.ibgeLayer} onToggle={layers.onToggleIbge} />
      <BasemapSection layer={layers.basemapLayer} onToggle={layers.onToggleBasemap} />
      <StaticSection layers={layers.staticLayers} onToggle={layers.onToggleStatic} />
      <WmsSection wms={layers.wms} />
      <ImportEntry
        onClick={() => {
          // The panel closes right after this call, without waiting for a file to be chosen or
          // read.
          onImportVector();
          onClose();
        }}
      />
      <p className={styles.attribution}>{listAttributions(layers)}</p>
    </section>
  );
}

/**
 * Spreading `wms` hands over its layers and their visibility; the two flags follow the same rules
 * as the switches in the sections.
 */
function listAttributions({ wms, ibgeLayer, basemapLayer, staticLayers }: LayerGroups): string {
  const texts = listLayerAttributions({
    ...wms,
    hasBoundaries: ibgeLayer.active,
    hasBasemap: isShown(basemapLayer),
  });
  // Static layers add no credit to this list. When they alone are on the line stays empty, because
  // "Nenhuma camada ativa" would be untrue.
  return texts.join(' · ') || (staticLayers.some(isShown) ? '' : 'Nenhuma camada ativa');
}
