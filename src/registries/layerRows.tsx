/*
 * Draws the rows of a layer list, each with a coloured dot, a name, badges, a switch and lines of
 * text below. StaticRow and WmsLayerRow turn the state of their kind of layer into the props of
 * the shared Row, which passes the switching on to LayerToggle. Whether a layer is on and how
 * opaque it is come from the caller and change through callbacks; the one state kept here is
 * whether a WMS row has its opacity slider unfolded.
 */
import { Eye, EyeOff, RotateCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { RangeInput } from '../ui/RangeInput';
import styles from './MapLayersPanel.module.css';
import { findPublicLayer } from './publicLayers';
import type { WmsOverlayLayer } from './wmsOverlays';
import { type WmsLayerStatus, wmsStatusColors, wmsStatusLabels } from './wmsStatus';

export interface StaticLayerRow {
  id: string;
  label: string;
  color: string;
  /**
   * The user's switch alone; it can be true while the dataset is out of reach, so ask `isShown`
   * before drawing the layer as on.
   */
  active: boolean;
  /** Loaded in the view. */
  featureCount?: number;
  /** Its dataset is published, or on the device. */
  isAvailable: boolean;
  /**
   * Has to be something `new Date` can parse; the row gives it as a pt-BR date, and only while the
   * dataset is available.
   */
  generatedAt?: string;
}

/** One that is switched on has nothing to show while its dataset is out of reach. */
export const isShown = ({ active, isAvailable }: { active: boolean; isAvailable: boolean }) =>
  active && isAvailable;

export const amber = '#fbbf24';

export function Badge({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span className={styles.badge} style={{ color }}>
      {children}
    </span>
  );
}

export const NoData = () => <Badge color={amber}>sem dados</Badge>;

interface RowProps {
  label: string;
  /**
   * Also tints the switch, so the rule at `tint` below holds for it.
   */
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

export function Row({ label, color, on, onToggle, status, badge, children }: RowProps) {
  return (
    <div className={styles.row}>
      <div className={styles.rowHead}>
        <span className={styles.dot} style={on ? { background: color } : undefined} />
        <span className={styles.name}>
          {label} {status}
        </span>
        {badge}
        <LayerToggle on={on} onToggle={onToggle} label={`Ativar ${label}`} tint={color} />
      </div>
      {children && <div className={styles.lines}>{children}</div>}
    </div>
  );
}

/** What can be done with a layer that is there. */
function adviseStaticLayer({ id, active }: StaticLayerRow): string {
  // An id that `findPublicLayer` doesn't find gets the wording for plain areas.
  const isProperty = findPublicLayer(id)?.isProperty;
  if (!active) return isProperty ? 'Ative para ver os imóveis no mapa' : 'Ative para ver no mapa';
  return isProperty
    ? 'Toque num imóvel no modo Selecionar para usar a geometria'
    : 'Toque numa área no modo Selecionar para ver os detalhes';
}

/** A published dataset. */
export function StaticRow({ layer, onToggle }: { layer: StaticLayerRow; onToggle?: (id: string) => void }) {
  const { id, label, color, active, featureCount, isAvailable, generatedAt } = layer;
  // Active without its dataset, the row looks off, its switch is disabled and "sem dados" stands
  // beside it. The count is compared with undefined so that a layer with 0 features in view still
  // shows its 0.
  return (
    <Row
      label={label}
      color={color}
      on={isShown(layer)}
      onToggle={isAvailable ? () => onToggle?.(id) : undefined}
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
      {isAvailable && generatedAt && (
        <span>Atualizado em {new Date(generatedAt).toLocaleDateString('pt-BR')}</span>
      )}
    </Row>
  );
}

interface WmsLayerRowProps {
  layer: WmsOverlayLayer;
  visible: boolean;
  /**
   * A fraction: 0.35 reads as 35% on the button. The slider goes from 0.1 to 1, so it can't make a
   * layer vanish altogether.
   */
  opacity: number;
  /**
   * Without one the row counts as idle: no status badge and no retry button.
   */
  status?: WmsLayerStatus;
  isOffline?: boolean;
  onToggle: () => void;
  onOpacity: (value: number) => void;
  onRetry?: () => void;
}

/** A government map, with its state and its opacity. */
export function WmsLayerRow(props: WmsLayerRowProps) {
  const { layer, visible, opacity, status, onToggle, onOpacity, onRetry } = props;
  // Outlives switching the layer off: the slider is hidden with the layer and is unfolded again
  // when the layer comes back.
  const [hasSlider, setHasSlider] = useState(false);
  const code = status?.status ?? 'idle';
  // Retrying is offered for every code but these three, so a test that is still running can't be
  // started a second time from here. A code missing from the colour and label tables falls back to
  // red and "Erro".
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
  onToggle?: () => void;
  label: string;
  /**
   * Must be a six-digit hex colour: the switch appends "26" as the alpha, so #60a5fa becomes
   * #60a5fa26, about 15% opaque. A short hex, a colour name or a CSS variable would give an
   * invalid background.
   */
  tint?: string;
}

/**
 * The name says "Ativar" in both states; on or off is told by aria-checked. Without `onToggle` the
 * button is disabled.
 */
function LayerToggle({ on, onToggle, label, tint = '#60a5fa' }: LayerToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      className={styles.toggle}
      aria-checked={on}
      aria-label={label}
      style={on ? { color: tint, borderColor: tint, background: `${tint}26` } : undefined}
      disabled={!onToggle}
      onClick={onToggle}
    >
      {on ? <Eye size={18} /> : <EyeOff size={18} />}
    </button>
  );
}
