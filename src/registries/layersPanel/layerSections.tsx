/*
 * Draws the sections of the map's layer panel: IBGE boundaries, the base map, the property layers,
 * the WMS maps and the button that imports files. The sections get the state of the layers from
 * the caller and send clicks back through callbacks, with the layer's id where there are several.
 * Base map and property rows hand on no toggle while their data is not available, and show a badge
 * for that instead. The one state kept here is whether a WMS row has its slider open.
 */
import { RotateCw, Upload } from 'lucide-react';
import { useState } from 'react';
import { formatDay } from '../../core/dates';
import { RangeInput } from '../../ui/fields/RangeInput';
import {
  type WmsLayerStatus,
  type WmsOverlayLayer,
  wmsStatusColors,
  wmsStatusLabels,
} from '../governmentMaps/wmsOverlays';
import { ibgeBoundaryColor } from '../ibge/ibgeBoundaries';
import { vectorLayerExtensions } from '../imported/importedLayers';
import { findPublicLayer } from '../publicLayers';
import { Badge, isShown, LayerRow, LayerSection, NoData } from './LayerRow';
import styles from './MapLayersPanel.module.css';

/**
 * Whether the layer is on and how its loading went are separate: it may be on and still loading,
 * empty or failed.
 */
export interface IbgeLayerState {
  active: boolean;
  status: 'idle' | 'loading' | 'ready' | 'empty' | 'error';
  /**
   * Takes the place of the standard text unless it is empty.
   */
  message: string;
}

/**
 * `isAvailable` decides whether the row gets a toggle. `failure` is shown above the usual text,
 * not instead of it.
 */
export interface BasemapLayerState {
  active: boolean;
  isAvailable: boolean;
  failure?: string;
}

/** A layer that the map draws from published data. */
export interface StaticLayerRow {
  /**
   * Goes back through `onToggle`, and looks up in the public layers whether this one holds
   * properties.
   */
  id: string;
  label: string;
  color: string;
  active: boolean;
  /** Loaded in the view. */
  featureCount?: number;
  /** Its dataset is published, or on the device. */
  isAvailable: boolean;
  /**
   * Shown as a day, and only while the layer is available.
   */
  generatedAt?: string;
}

const basemapColor = '#94a3b8';
/**
 * Colours the message under the IBGE row. The keys are the status type itself, so a new status
 * does not compile until it has an entry here; `undefined` leaves the text in the colour it
 * inherits.
 */
const ibgeStatusColors: Readonly<Record<IbgeLayerState['status'], string | undefined>> = {
  idle: undefined,
  loading: 'var(--amber)',
  ready: ibgeBoundaryColor,
  empty: 'var(--amber)',
  error: 'var(--red)',
};

/**
 * The loading badge needs the layer to be on, while the colour of the text follows the status
 * alone.
 */
export function IbgeSection({ layer, onToggle }: { layer: IbgeLayerState; onToggle: () => void }) {
  return (
    <LayerSection title="Referência territorial — IBGE">
      <LayerRow
        label="IBGE — Municípios e limites"
        color={ibgeBoundaryColor}
        on={layer.active}
        onToggle={onToggle}
        badge={layer.active && layer.status === 'loading' && <Badge color="var(--amber)">…</Badge>}
      >
        <span style={{ color: ibgeStatusColors[layer.status] }}>
          {layer.message || 'Apenas referência oficial de limites municipais/estaduais.'}
        </span>
        <span>Limite político-administrativo — não é imóvel rural (CAR/SIGEF).</span>
      </LayerRow>
    </LayerSection>
  );
}

/**
 * Without its data the row gets `undefined` for a toggle, and the text names the step that
 * prepares the base map.
 */
export function BasemapSection({ layer, onToggle }: { layer: BasemapLayerState; onToggle: () => void }) {
  return (
    <LayerSection title="Mapa base — contexto">
      <LayerRow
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
      </LayerRow>
    </LayerSection>
  );
}

interface StaticSectionProps {
  layers: readonly StaticLayerRow[];
  onToggle: (id: string) => void;
}

/**
 * Rows come in the caller's order and are keyed by id, so no two layers of the list may share one.
 */
export function StaticSection({ layers, onToggle }: StaticSectionProps) {
  return (
    <LayerSection title="✓ Imóveis fundiários — clicáveis">
      {layers.map((layer) => (
        <StaticRow key={layer.id} layer={layer} onToggle={onToggle} />
      ))}
    </LayerSection>
  );
}

/**
 * The count is compared with `undefined` rather than tested for truth, so an active layer with
 * nothing loaded in the view shows 0 instead of no badge.
 */
function StaticRow({ layer, onToggle }: { layer: StaticLayerRow; onToggle: (id: string) => void }) {
  const { id, label, color, active, featureCount, isAvailable, generatedAt } = layer;
  return (
    <LayerRow
      label={label}
      color={color}
      on={isShown(layer)}
      onToggle={isAvailable ? () => onToggle(id) : undefined}
      badge={
        <>
          {active && featureCount !== undefined && <Badge color={color}>{featureCount}</Badge>}
          {!isAvailable && <NoData />}
        </>
      }
    >
      <span>
        {isAvailable ? adviseStaticLayer(layer) : 'Base local não gerada (car:prepare / sigef:prepare)'}
      </span>
      {isAvailable && generatedAt && <span>Atualizado em {formatDay(generatedAt)}</span>}
    </LayerRow>
  );
}

/** What can be done with a layer that is there. */
function adviseStaticLayer({ id, active }: StaticLayerRow): string {
  // Undefined for an id that is not found among the public layers; such a layer gets the wording
  // for areas.
  const isProperty = findPublicLayer(id)?.isProperty;
  // While the layer is off the text tells how to see it; once on, what a tap gives: a property's
  // geometry to use, or an area's details.
  if (!active) return isProperty ? 'Ative para ver os imóveis no mapa' : 'Ative para ver no mapa';
  return isProperty
    ? 'Toque num imóvel no modo Selecionar para usar a geometria'
    : 'Toque numa área no modo Selecionar para ver os detalhes';
}

/**
 * The line of vector formats is built from the list the importer exports and so follows it. The
 * formats of the other two lines are written out here and have to be kept in step by hand.
 */
export function ImportEntry({ onClick }: { onClick: () => void }) {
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

/** The government maps that can be laid over the ground, with what is known of each by its id. */
export interface WmsLayers {
  /**
   * Rows keep this order, less the layers that are neither on nor known to be available.
   */
  layers: readonly WmsOverlayLayer[];
  visibility: Readonly<Record<string, boolean>>;
  /**
   * The slider sets values from 0.1 to 1 in steps of 0.05; a missing id falls back on the layer's
   * default.
   */
  opacity: Readonly<Record<string, number>>;
  /**
   * A missing id reads as `idle`, which gives neither a badge nor a retry button.
   */
  layerStatus: Readonly<Record<string, WmsLayerStatus>>;
  /** Their pictures are not asked for. */
  isOffline: boolean;
  onToggle: (id: string) => void;
  onOpacity: (id: string, value: number) => void;
  onRetry: (id: string) => void;
}

/** Lists those that are on, or whose service has passed its test. */
export function WmsSection({ wms }: { wms: WmsLayers }) {
  // Being on is enough by itself. Without that, a layer whose service stops answering would drop
  // out of the list while still switched on, along with the means to switch it off.
  const offered = wms.layers.filter(
    ({ id }) => wms.visibility[id] || wms.layerStatus[id]?.status === 'available',
  );
  // Leaves out the heading too when there would be no row under it.
  if (offered.length === 0) return null;
  return (
    <LayerSection title="Referência visual (WMS)" text="Apenas imagem — não fornecem geometria clicável.">
      {offered.map((layer) => (
        <WmsLayerRow key={layer.id} layer={layer} wms={wms} />
      ))}
    </LayerSection>
  );
}

/** A government map, with its state and its opacity. */
function WmsLayerRow({ layer, wms }: { layer: WmsOverlayLayer; wms: WmsLayers }) {
  const { id, label, color } = layer;
  // Each row opens its slider by itself; the slider also needs the layer to be on, so switching
  // off hides it without forgetting this.
  const [hasSlider, setHasSlider] = useState(false);
  const isOn = wms.visibility[id] ?? false;
  // `??` would keep a stored 0, where `||` would put the default in its place.
  const opacity = wms.opacity[id] ?? layer.defaultOpacity;
  const status = wms.layerStatus[id]?.status ?? 'idle';
  // Failure is what remains after these three: `testing` shows a badge without the retry button, a
  // failed test shows both.
  const hasFailed = status !== 'idle' && status !== 'testing' && status !== 'available';
  return (
    <LayerRow
      label={label}
      color={color}
      on={isOn}
      onToggle={() => wms.onToggle(id)}
      status={status !== 'idle' && <Badge color={wmsStatusColors[status]}>{wmsStatusLabels[status]}</Badge>}
      badge={
        <>
          {hasFailed && (
            <button
              type="button"
              className={styles.small}
              aria-label={`Testar novamente ${label}`}
              onClick={() => wms.onRetry(id)}
            >
              <RotateCw size={16} />
            </button>
          )}
          {isOn && (
            <button
              type="button"
              className={styles.small}
              aria-label={`Opacidade ${label}`}
              aria-expanded={hasSlider}
              onClick={() => setHasSlider(!hasSlider)}
            >
              {Math.round(opacity * 100)}%
            </button>
          )}
        </>
      }
    >
      {isOn && hasSlider && (
        <RangeInput
          className={styles.slider}
          aria-label={`Opacidade ${label}`}
          min={0.1}
          max={1}
          step={0.05}
          value={opacity}
          onChange={(value) => wms.onOpacity(id, value)}
        />
      )}
      {wms.isOffline && isOn && <span className={styles.failure}>Só aparece com internet</span>}
      {layer.sourceMode === 'wms-visual' && <span>Apenas visual — sem geometria</span>}
    </LayerRow>
  );
}
