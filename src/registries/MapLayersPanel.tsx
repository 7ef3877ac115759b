import { Layers, Upload, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { coverControls } from '../surface/coverControls';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { SpokenOnly } from '../ui/SpokenOnly';
import { ibgeBoundaryColor } from './ibgeBoundaries';
import { vectorLayerExtensions } from './importedLayers';
import { listLayerAttributions } from './layerAttributions';
import { amber, Badge, isShown, NoData, Row, type StaticLayerRow, StaticRow, WmsLayerRow } from './layerRows';
import styles from './MapLayersPanel.module.css';
import type { WmsOverlayLayer } from './wmsOverlays';
import type { WmsLayerStatus } from './wmsStatus';

export interface IbgeLayerState {
  active: boolean;
  status: 'idle' | 'loading' | 'ready' | 'empty' | 'error';
  message: string;
}

interface BasemapLayerState {
  active: boolean;
  isAvailable: boolean;
  failure?: string;
}

interface MapLayersPanelProps {
  layers: readonly WmsOverlayLayer[];
  visibility: Readonly<Record<string, boolean>>;
  opacity: Readonly<Record<string, number>>;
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
  onOpenChange?: (open: boolean) => void;
}

const basemapColor = '#94a3b8';
const ibgeStatusColors: Readonly<Record<IbgeLayerState['status'], string | undefined>> = {
  idle: undefined,
  loading: amber,
  ready: ibgeBoundaryColor,
  empty: amber,
  error: '#f87171',
};

/** The button over the map and the panel in which its layers are switched on and off. */
export function MapLayersPanel(props: MapLayersPanelProps) {
  const { layers, visibility, layerStatus, importedCount = 0, ibgeLayer } = props;
  const [isOpenHere, setIsOpenHere] = useState(false);
  const isOpen = props.open ?? isOpenHere;
  const changeOpen = props.onOpenChange ?? setIsOpenHere;
  const offered = layers.filter(({ id }) => visibility[id] || layerStatus?.[id]?.status === 'available');
  const activeCount = [
    ...offered.map(({ id }) => visibility[id]),
    ...(props.staticLayers ?? []).map(isShown),
    ibgeLayer?.active,
    props.basemapLayer && isShown(props.basemapLayer),
  ].filter(Boolean).length;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the panel from wherever the focus is in it
    <div
      className={styles.control}
      data-map-control
      onKeyDown={({ key }) => {
        if (isOpen && key === 'Escape') changeOpen(false);
      }}
    >
      {isOpen && <Panel {...props} offered={offered} onClose={() => changeOpen(false)} />}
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
          <span
            className={styles.count}
            title={`${activeCount} ${activeCount === 1 ? 'camada ativa' : 'camadas ativas'}`}
          >
            {activeCount}
          </span>
        )}
        {importedCount > 0 && (
          <span
            className={styles.imported}
            title={`${importedCount} ${importedCount === 1 ? 'feição importada' : 'feições importadas'}`}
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
  /** Without the layers that are off and whose service failed its test. */
  offered: readonly WmsOverlayLayer[];
  onClose: () => void;
}

function Panel(props: PanelProps) {
  const { offered, staticLayers = [], ibgeLayer, basemapLayer, onImportVector, onClose } = props;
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
            onImportVector();
            onClose();
          }}
        />
      )}
      <p className={styles.attribution}>{listAttributions(props)}</p>
    </section>
  );
}

function listAttributions(props: PanelProps): string {
  const { layers, visibility, ibgeLayer, basemapLayer, staticLayers = [] } = props;
  const texts = listLayerAttributions({
    layers,
    visibility,
    hasBoundaries: ibgeLayer?.active,
    hasBasemap: basemapLayer?.active,
  });
  return texts.join(' · ') || (staticLayers.some(isShown) ? '' : 'Nenhuma camada ativa');
}

function Section({ title, text, children }: { title: string; text?: string; children: ReactNode }) {
  return (
    <div className={styles.section}>
      <h3>{title}</h3>
      {text && <p>{text}</p>}
      {children}
    </div>
  );
}

function IbgeSection({ layer, onToggle }: { layer: IbgeLayerState; onToggle?: () => void }) {
  return (
    <Section title="Referência territorial — IBGE">
      <Row
        label="IBGE — Municípios e limites"
        color={ibgeBoundaryColor}
        on={layer.active}
        onToggle={onToggle}
        badge={layer.active && layer.status === 'loading' && <Badge color={amber}>…</Badge>}
      >
        <span style={{ color: ibgeStatusColors[layer.status] }}>
          {layer.message || 'Apenas referência oficial de limites municipais/estaduais.'}
        </span>
        <span>Limite político-administrativo — não é imóvel rural (CAR/SIGEF).</span>
      </Row>
    </Section>
  );
}

function BasemapSection({ layer, onToggle }: { layer: BasemapLayerState; onToggle?: () => void }) {
  return (
    <Section title="Mapa base — contexto">
      <Row
        label="Mapa base IBGE"
        color={basemapColor}
        on={isShown(layer)}
        onToggle={layer.isAvailable ? onToggle : undefined}
        badge={!layer.isAvailable && <NoData />}
      >
        {layer.failure && <span className={styles.failure}>{layer.failure}</span>}
        <span>
          {layer.isAvailable
            ? 'Estradas, rios, localidades e limites — referência de contexto, sem valor cadastral.'
            : 'Base não gerada (basemap:prepare) nem publicada.'}
        </span>
      </Row>
    </Section>
  );
}

function ImportEntry({ onClick }: { onClick: () => void }) {
  return (
    <div className={styles.import}>
      <button
        type="button"
        className={styles.importButton}
        aria-label="Importar arquivo no mapa: planilha ODS, PDF SIGEF, coletora, KML ou camada vetorial — acumula com os já importados"
        onClick={onClick}
      >
        <Upload size={18} /> Importar arquivo
      </button>
      <p>Planilha: .ods · PDF SIGEF: .pdf</p>
      <p>Coletora: .html · .csv · .txt · .dat · .asc · .kml</p>
      <p>Camada: {vectorLayerExtensions.join(' · ')}</p>
    </div>
  );
}
