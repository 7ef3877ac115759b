import { Eye, EyeOff, Layers, RotateCw, Upload, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { coverControls } from '../surface/coverControls';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import { RangeInput } from '../ui/RangeInput';
import { SpokenOnly } from '../ui/SpokenOnly';
import { ibgeBoundaryColor } from './ibgeBoundaries';
import { vectorLayerExtensions } from './importedLayers';
import styles from './MapLayersPanel.module.css';
import { findPublicLayer } from './publicLayers';
import type { WmsOverlayLayer } from './wmsOverlays';
import { type WmsLayerStatus, wmsStatusColors, wmsStatusLabels } from './wmsStatus';

export interface StaticLayerRow {
  id: string;
  label: string;
  color: string;
  active: boolean;
  /** Loaded in the view. */
  featureCount?: number;
  /** Its dataset is published, or on the device. */
  isAvailable: boolean;
  generatedAt?: string;
}

export interface IbgeLayerState {
  active: boolean;
  status: 'idle' | 'loading' | 'ready' | 'empty' | 'error';
  message: string;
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
  basemapLayer?: { active: boolean; isAvailable: boolean; failure?: string };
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
  loading: '#fbbf24',
  ready: ibgeBoundaryColor,
  empty: '#fbbf24',
  error: '#f87171',
};

/** The button over the map and the panel in which its layers are switched on and off. */
export function MapLayersPanel(props: MapLayersPanelProps) {
  const { layers, visibility, layerStatus, importedCount = 0, ibgeLayer } = props;
  const [isOpenHere, setIsOpenHere] = useState(false);
  const isOpen = props.open ?? isOpenHere;
  const changeOpen = props.onOpenChange ?? setIsOpenHere;
  // Leaves out layers that are off and whose service failed its test.
  const listed = layers.filter(({ id }) => visibility[id] || layerStatus?.[id]?.status === 'available');
  const activeCount = [
    ...listed.map(({ id }) => visibility[id]),
    ...(props.staticLayers ?? []).map(({ active, isAvailable }) => active && isAvailable),
    ibgeLayer?.active,
    props.basemapLayer?.active && props.basemapLayer.isAvailable,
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
      {isOpen && <Panel {...props} layers={listed} onClose={() => changeOpen(false)} allLayers={layers} />}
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
  allLayers: readonly WmsOverlayLayer[];
  onClose: () => void;
}

function Panel(props: PanelProps) {
  const { layers, staticLayers = [], ibgeLayer, basemapLayer, onImportVector, onClose } = props;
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
      {ibgeLayer && (
        <Section title="Referência territorial — IBGE">
          <Row
            label="IBGE — Municípios e limites"
            color={ibgeBoundaryColor}
            on={ibgeLayer.active}
            onToggle={props.onToggleIbge}
            badge={ibgeLayer.active && ibgeLayer.status === 'loading' && <Badge color="#fbbf24">…</Badge>}
          >
            <span style={{ color: ibgeStatusColors[ibgeLayer.status] }}>
              {ibgeLayer.message || 'Apenas referência oficial de limites municipais/estaduais.'}
            </span>
            <span>Limite político-administrativo — não é imóvel rural (CAR/SIGEF).</span>
          </Row>
        </Section>
      )}
      {basemapLayer && (
        <Section title="Mapa base — contexto">
          <Row
            label="Mapa base IBGE"
            color={basemapColor}
            on={basemapLayer.active && basemapLayer.isAvailable}
            onToggle={basemapLayer.isAvailable ? props.onToggleBasemap : undefined}
            badge={!basemapLayer.isAvailable && <NoData />}
          >
            {basemapLayer.failure && <span className={styles.failure}>{basemapLayer.failure}</span>}
            <span>
              {basemapLayer.isAvailable
                ? 'Estradas, rios, localidades e limites — referência de contexto, sem valor cadastral.'
                : 'Base não gerada (basemap:prepare) nem publicada.'}
            </span>
          </Row>
        </Section>
      )}
      {staticLayers.length > 0 && (
        <Section title="✓ Imóveis fundiários — clicáveis">
          {staticLayers.map((layer) => (
            <StaticRow key={layer.id} layer={layer} onToggle={props.onToggleStatic} />
          ))}
        </Section>
      )}
      {layers.length > 0 && (
        <Section title="Referência visual (WMS)" text="Apenas imagem — não fornecem geometria clicável.">
          {layers.map((layer) => (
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
        <div className={styles.import}>
          <button
            type="button"
            className={styles.importButton}
            aria-label="Importar arquivo no mapa: planilha ODS, PDF SIGEF, coletora, KML ou camada vetorial — acumula com os já importados"
            onClick={() => {
              onImportVector();
              onClose();
            }}
          >
            <Upload size={18} /> Importar arquivo
          </button>
          <p>Planilha: .ods · PDF SIGEF: .pdf</p>
          <p>Coletora: .html · .csv · .txt · .dat · .asc · .kml</p>
          <p>Camada: {vectorLayerExtensions.join(' · ')}</p>
        </div>
      )}
      <p className={styles.attribution}>{listAttributions(props)}</p>
    </section>
  );
}

function listAttributions(props: PanelProps): string {
  const { allLayers, visibility, ibgeLayer, basemapLayer, staticLayers = [] } = props;
  const texts = allLayers.filter(({ id }) => visibility[id]).map(({ attribution }) => attribution);
  if (ibgeLayer?.active) texts.push('© IBGE');
  if (basemapLayer?.active) texts.push('Fonte: IBGE / BC250');
  const hasAreas = staticLayers.some(({ active, isAvailable }) => active && isAvailable);
  return texts.join(' · ') || (hasAreas ? '' : 'Nenhuma camada ativa');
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

function Badge({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span className={styles.badge} style={{ color }}>
      {children}
    </span>
  );
}

const NoData = () => <Badge color="#fbbf24">sem dados</Badge>;

interface RowProps {
  label: string;
  color: string;
  on: boolean;
  /** None while there is nothing to switch on. */
  onToggle?: () => void;
  /** Short, and under the name, where it never presses the name aside. */
  status?: ReactNode;
  badge?: ReactNode;
  /** Lines under the name. */
  children?: ReactNode;
}

function Row({ label, color, on, onToggle, status, badge, children }: RowProps) {
  return (
    <div className={styles.row}>
      <div className={styles.rowHead}>
        <span className={styles.dot} style={on ? { background: color } : undefined} />
        <span className={styles.name}>
          {label} {status}
        </span>
        {badge}
        <LayerToggle on={on} onToggle={onToggle ?? (() => {})} label={`Ativar ${label}`} tint={color} />
      </div>
      {children && <div className={styles.lines}>{children}</div>}
    </div>
  );
}

function StaticRow({ layer, onToggle }: { layer: StaticLayerRow; onToggle?: (id: string) => void }) {
  const { id, label, color, active, featureCount, isAvailable, generatedAt } = layer;
  const isProperty = findPublicLayer(id)?.isProperty;
  const hint = active
    ? isProperty
      ? 'Toque num imóvel no modo Selecionar para usar a geometria'
      : 'Toque numa área no modo Selecionar para ver os detalhes'
    : `Ative para ver ${isProperty ? 'os imóveis ' : ''}no mapa`;
  return (
    <Row
      label={label}
      color={color}
      on={active && isAvailable}
      onToggle={isAvailable ? () => onToggle?.(id) : undefined}
      badge={
        <>
          {active && featureCount !== undefined && <Badge color={color}>{featureCount}</Badge>}
          {!isAvailable && <NoData />}
        </>
      }
    >
      <span>{isAvailable ? hint : 'Base local não gerada (car:prepare / sigef:prepare)'}</span>
      {isAvailable && generatedAt && (
        <span>Atualizado em {new Date(generatedAt).toLocaleDateString('pt-BR')}</span>
      )}
    </Row>
  );
}

interface WmsLayerRowProps {
  layer: WmsOverlayLayer;
  visible: boolean;
  opacity: number;
  status?: WmsLayerStatus;
  isOffline?: boolean;
  onToggle: () => void;
  onOpacity: (value: number) => void;
  onRetry?: () => void;
}

function WmsLayerRow(props: WmsLayerRowProps) {
  const { layer, visible, opacity, status, onToggle, onOpacity, onRetry } = props;
  const [hasSlider, setHasSlider] = useState(false);
  const code = status?.status ?? 'idle';
  const canRetry = onRetry && !['idle', 'testing', 'available'].includes(code);
  return (
    <Row
      label={layer.label}
      color={layer.color}
      on={visible}
      onToggle={onToggle}
      status={
        code !== 'idle' && (
          <Badge color={wmsStatusColors[code] ?? '#f87171'}>{wmsStatusLabels[code] ?? 'Erro'}</Badge>
        )
      }
      badge={
        <>
          {canRetry && (
            <button
              type="button"
              className={styles.small}
              aria-label={`Testar novamente ${layer.label}`}
              onClick={onRetry}
            >
              <RotateCw size={16} />
            </button>
          )}
          {visible && (
            <button
              type="button"
              className={styles.small}
              aria-label={`Opacidade ${layer.label}`}
              aria-expanded={hasSlider}
              onClick={() => setHasSlider(!hasSlider)}
            >
              {Math.round(opacity * 100)}%
            </button>
          )}
        </>
      }
    >
      {visible && hasSlider && (
        <RangeInput
          className={styles.slider}
          aria-label={`Opacidade ${layer.label}`}
          min={0.1}
          max={1}
          step={0.05}
          value={opacity}
          onChange={onOpacity}
        />
      )}
      {props.isOffline && visible && <span className={styles.failure}>Só aparece com internet</span>}
      {layer.sourceMode === 'wms-visual' && <span>Apenas visual — sem geometria</span>}
    </Row>
  );
}

interface LayerToggleProps {
  on: boolean;
  onToggle: () => void;
  label: string;
  tint?: string;
}

function LayerToggle({ on, onToggle, label, tint = '#60a5fa' }: LayerToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      className={styles.toggle}
      aria-checked={on}
      aria-label={label}
      style={on ? { color: tint, borderColor: tint, background: `${tint}26` } : undefined}
      onClick={onToggle}
    >
      {on ? <Eye size={18} /> : <EyeOff size={18} />}
    </button>
  );
}
