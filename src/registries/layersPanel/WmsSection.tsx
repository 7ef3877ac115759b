/*
 * Shows rows that switch government maps on and off, each with a status badge, a button to test
 * again after a failure and an opacity slider. What is on, how opaque it is and how its service
 * answered are kept by the caller: a row reads them from the one `wms` object by layer id and
 * reports clicks through its callbacks. The one state kept here is whether a row's slider is open.
 */
import { RotateCw } from 'lucide-react';
import { useState } from 'react';
import { RangeInput } from '../../ui/RangeInput';
import type { WmsOverlayLayer } from '../governmentMaps/wmsOverlays';
import { type WmsLayerStatus, wmsStatusColors, wmsStatusLabels } from '../governmentMaps/wmsStatus';
import { Badge, LayerRow, LayerSection } from './LayerRow';
import styles from './MapLayersPanel.module.css';

/** The government maps that can be laid over the ground, with what is known of each by its id. */
export interface WmsLayers {
  layers: readonly WmsOverlayLayer[];
  /**
   * An id that is missing here counts as off.
   */
  visibility: Readonly<Record<string, boolean>>;
  /**
   * Fractions, shown as percent: 0.35 reads 35%. An id without one takes the layer's default
   * opacity.
   */
  opacity: Readonly<Record<string, number>>;
  layerStatus: Readonly<Record<string, WmsLayerStatus>>;
  /** Their pictures are not asked for. */
  isOffline: boolean;
  onToggle: (id: string) => void;
  onOpacity: (id: string, value: number) => void;
  onRetry: (id: string) => void;
}

/** Lists those that are on, or whose service has passed its test. */
export function WmsSection({ wms }: { wms: WmsLayers }) {
  // A layer that is on stays listed when its test fails, so that it can still be switched off or
  // tested again.
  const offered = wms.layers.filter(
    ({ id }) => wms.visibility[id] || wms.layerStatus[id]?.status === 'available',
  );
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
  // Outlives switching the layer off as long as the row stays listed: switched on again, it shows
  // its slider still open.
  const [hasSlider, setHasSlider] = useState(false);
  const isOn = wms.visibility[id] ?? false;
  const opacity = wms.opacity[id] ?? layer.defaultOpacity;
  const status = wms.layerStatus[id]?.status ?? 'idle';
  // Whatever is not one of these three counts as failed, so a status added later would bring the
  // retry button with it.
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
