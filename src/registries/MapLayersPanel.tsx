/*
 * Draws the button that opens the map's layer panel, and the panel itself. Which layers are on,
 * how opaque they are and how their services fare is all held by the parent: the rows report
 * changes through callbacks and show what comes back as props. The button's count and the panel's
 * rows draw on the same list of offered layers, so they agree. Panel is mounted only while open,
 * which ties its back gesture and its initial focus to each opening.
 */
import { Layers, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { countOf } from '../core/format';
import { coverControls } from '../surface/coverControls';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { SpokenOnly } from '../ui/SpokenOnly';
import { listLayerAttributions } from './layerAttributions';
import { isShown, type StaticLayerRow, StaticRow, WmsLayerRow } from './layerRows';
import {
  type BasemapLayerState,
  BasemapSection,
  type IbgeLayerState,
  IbgeSection,
  ImportEntry,
  Section,
} from './layerSections';
import styles from './MapLayersPanel.module.css';
import type { WmsOverlayLayer } from './wmsOverlays';
import type { WmsLayerStatus } from './wmsStatus';

interface MapLayersPanelProps {
  layers: readonly WmsOverlayLayer[];
  /**
   * By layer id; an id that is missing counts as off.
   */
  visibility: Readonly<Record<string, boolean>>;
  /**
   * By layer id; a layer without an entry is shown with its defaultOpacity.
   */
  opacity: Readonly<Record<string, number>>;
  /**
   * A layer that is off and has no entry here is not offered in the panel.
   */
  layerStatus?: Readonly<Record<string, WmsLayerStatus>>;
  onToggle: (id: string) => void;
  onOpacity: (id: string, value: number) => void;
  onRetry?: (id: string) => void;
  onImportVector?: () => void;
  importedCount?: number;
  staticLayers?: readonly StaticLayerRow[];
  onToggleStatic?: (id: string) => void;
  ibgeLayer?: IbgeLayerState;
  onToggleIbge?: () => void;
  basemapLayer?: BasemapLayerState;
  onToggleBasemap?: () => void;
  /** Pictures of government maps are not asked for. */
  isOffline?: boolean;
  /** Without it the panel opens and closes by itself. */
  open?: boolean;
  /**
   * Belongs together with open. Given alone, it takes the clicks while the panel's own state stays
   * closed; if open is given alone, clicks change a state that isn't read.
   */
  onOpenChange?: (open: boolean) => void;
}

/** Those that are on, or whose service has passed its test. */
const listOffered = ({ layers, visibility, layerStatus }: MapLayersPanelProps) =>
  layers.filter(({ id }) => visibility[id] || layerStatus?.[id]?.status === 'available');

/**
 * A WMS layer that is on is always among the offered ones, so counting those misses none. With one
 * of two offered layers on, one static layer shown, the IBGE layer active and no basemap, the
 * result is 3.
 */
function countActive(props: MapLayersPanelProps): number {
  const { visibility, staticLayers = [], ibgeLayer, basemapLayer } = props;
  const areOn = [
    ...listOffered(props).map(({ id }) => visibility[id]),
    ...staticLayers.map(isShown),
    ibgeLayer?.active,
    basemapLayer && isShown(basemapLayer),
  ];
  // Layers that weren't passed in, or have no entry in visibility, stand in the list as undefined
  // and drop out together with the false ones.
  return areOn.filter(Boolean).length;
}

/** The button over the map and the panel in which its layers are switched on and off. */
export function MapLayersPanel(props: MapLayersPanelProps) {
  const { importedCount = 0 } = props;
  const [isOpenHere, setIsOpenHere] = useState(false);
  // A false from the parent must win over the own state, hence ?? and not ||.
  const isOpen = props.open ?? isOpenHere;
  const changeOpen = props.onOpenChange ?? setIsOpenHere;
  const activeCount = countActive(props);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the panel from wherever the focus is in it
    <div
      className={styles.control}
      data-map-control
      onKeyDown={({ key }) => {
        // The handler also sits around the button, so Escape can arrive while the panel is closed;
        // then nothing is reported.
        if (isOpen && key === 'Escape') changeOpen(false);
      }}
    >
      {isOpen && <Panel {...props} onClose={() => changeOpen(false)} />}
      <button
        type="button"
        className={styles.button}
        data-on={isOpen || activeCount > 0 || undefined}
        aria-expanded={isOpen}
        title="Camadas do mapa"
        onClick={() => changeOpen(!isOpen)}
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
        <SpokenOnly>{isOpen ? 'Fechar camadas' : 'Abrir camadas do mapa'}</SpokenOnly>
      </button>
    </div>
  );
}

interface PanelProps extends MapLayersPanelProps {
  onClose: () => void;
}

function Panel(props: PanelProps) {
  // The IBGE and basemap sections and the import entry each appear only if their prop is given,
  // and the two lists of rows only if they aren't empty, so no heading stands over nothing.
  const { staticLayers = [], ibgeLayer, basemapLayer, onImportVector, onClose } = props;
  const offered = listOffered(props);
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
      {ibgeLayer && <IbgeSection layer={ibgeLayer} onToggle={props.onToggleIbge} />}
      {basemapLayer && <BasemapSection layer={basemapLayer} onToggle={props.onToggleBasemap} />}
      {staticLayers.length > 0 && (
        <Section title="✓ Imóveis fundiários — clicáveis">
          {staticLayers.map((layer) => (
            <StaticRow key={layer.id} layer={layer} onToggle={props.onToggleStatic} />
          ))}
        </Section>
      )}
      {offered.length > 0 && (
        <Section title="Referência visual (WMS)" text="Apenas imagem — não fornecem geometria clicável.">
          {offered.map((layer) => (
            <WmsLayerRow
              key={layer.id}
              layer={layer}
              visible={props.visibility[layer.id] ?? false}
              opacity={props.opacity[layer.id] ?? layer.defaultOpacity}
              status={props.layerStatus?.[layer.id]}
              isOffline={props.isOffline}
              onToggle={() => props.onToggle(layer.id)}
              onOpacity={(value) => props.onOpacity(layer.id, value)}
              onRetry={props.onRetry && (() => props.onRetry?.(layer.id))}
            />
          ))}
        </Section>
      )}
      {onImportVector && (
        <ImportEntry
          onClick={() => {
            // The import callback runs first and the panel is then asked to close. The rows'
            // callbacks are passed on without onClose, so several layers can be switched in one
            // visit.
            onImportVector();
            onClose();
          }}
        />
      )}
      <p className={styles.attribution}>{listAttributions(props)}</p>
    </section>
  );
}

/**
 * Gets all layers along with their visibility, not just the offered ones. Static layers are not
 * passed on to listLayerAttributions and so add no text to the line.
 */
function listAttributions(props: PanelProps): string {
  const { layers, visibility, ibgeLayer, basemapLayer, staticLayers = [] } = props;
  const texts = listLayerAttributions({
    layers,
    visibility,
    hasBoundaries: ibgeLayer?.active,
    hasBasemap: basemapLayer?.active,
  });
  // With no attribution to show, the notice that no layer is active appears only if no static
  // layer is shown either, since it would otherwise contradict the switches above it.
  return texts.join(' · ') || (staticLayers.some(isShown) ? '' : 'Nenhuma camada ativa');
}
