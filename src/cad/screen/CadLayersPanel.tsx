/*
 * Shows the drawing's layers as rows with buttons for activating, recolouring, renaming, dashing
 * and hiding. The layers themselves come from the editor state, and changes to them go out as
 * commands through `run`. The panel keeps just one thing of its own: the id of the layer whose
 * colours are unfolded. Rows therefore run their own layer commands directly, but hand activation
 * and colour picking back to the panel, which has to update that id too.
 */
import { Ellipsis, Eye, EyeOff, Minus, Pencil, X } from 'lucide-react';
import { useState } from 'react';
import type { CadLayer } from '../../core/drawing/drawing';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { cadColorPalette } from '../drawing/cadModel';
import type { Command, EditorState, UsageNote } from '../state/editorState';
import { activateLayer, addLayer, changeLayer, renameLayer } from '../state/layerCommands';
import styles from './CadPanels.module.css';

interface CadLayersPanelProps {
  state: EditorState;
  run: (command: Command) => void;
  /**
   * Takes the note for unfolding the colours, which changes only the panel and runs no command.
   */
  onUse: (usage: UsageNote) => void;
  onClose: () => void;
}

/** The layers of the drawing: which one is drawn on, and how each looks. */
export function CadLayersPanel({ state, run, onUse, onClose }: CadLayersPanelProps) {
  // The back gesture gets the same handler as the close button.
  useBackGesture(onClose);
  // A single id, so at most one palette is open; undefined means none.
  const [pickedId, setPickedId] = useState<string>();
  // Activating a layer also folds the open palette, even one that belongs to another layer.
  const activate = (layerId: string) => {
    run(activateLayer(layerId));
    setPickedId(undefined);
  };
  const pickColor = (layerId: string) => {
    // A second tap on the same swatch folds the palette and returns before the usage note, so only
    // openings are noted. A tap on another layer's swatch moves the palette there and is noted
    // again.
    if (pickedId === layerId) return setPickedId(undefined);
    onUse({ toolId: 'cad_layer_color_picker', action: 'open', label: 'Cor da camada CAD' });
    setPickedId(layerId);
  };
  return (
    <section className={`${styles.panel} ${styles.layers}`} aria-label="Camadas">
      <header>
        <h2>Camadas</h2>
        <button type="button" aria-label="Fechar camadas" onClick={onClose}>
          <X size={18} aria-hidden />
        </button>
      </header>
      <ul>
        {state.drawing.layers.map((layer) => (
          <li key={layer.id}>
            <LayerRow
              layer={layer}
              isActive={layer.id === state.activeLayerId}
              run={run}
              onActivate={() => activate(layer.id)}
              onPickColor={() => pickColor(layer.id)}
            />
            {pickedId === layer.id && (
              <LayerColors
                current={layer.color}
                onChoose={(color) => {
                  // The change names only the colour. The palette folds right after a choice, also
                  // when the current colour was tapped.
                  run(changeLayer(layer.id, { color }));
                  setPickedId(undefined);
                }}
              />
            )}
          </li>
        ))}
      </ul>
      <button type="button" className={styles.add} onClick={() => run(addLayer)}>
        + Nova camada
      </button>
      <p className={styles.footnote}>Toque na cor para trocá-la.</p>
    </section>
  );
}

/**
 * Offers the fixed palette. The current colour is marked by comparing strings exactly, so a layer
 * whose colour isn't in the palette, as may be the case with an imported one, shows no button
 * pressed.
 */
function LayerColors({ current, onChoose }: { current: string; onChoose: (color: string) => void }) {
  return (
    <div className={styles.colors}>
      {cadColorPalette.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={`Cor ${color}`}
          aria-pressed={color === current}
          style={{ background: color }}
          onClick={() => onChoose(color)}
        />
      ))}
    </div>
  );
}

/**
 * The two callbacks touch the panel's open palette; whatever concerns the layer alone goes through
 * `run`.
 */
interface LayerRowProps {
  layer: CadLayer;
  isActive: boolean;
  run: (command: Command) => void;
  onActivate: () => void;
  onPickColor: () => void;
}

/**
 * Each toggle sends the opposite of the value that was rendered. `renameLayer` is wrapped in a
 * function, so it is called only when the command runs, whereas `changeLayer` is called on the tap
 * and returns the command to run.
 */
function LayerRow({ layer, isActive, run, onActivate, onPickColor }: LayerRowProps) {
  // A layer without `dashed` counts as solid, so its first tap on that button sends true.
  const { id, name, color, visible, dashed = false } = layer;
  return (
    <div className={`${styles.layer} ${isActive ? styles.active : ''}`} role="group" aria-label={name}>
      <button type="button" aria-label="Cor da camada" onClick={onPickColor}>
        <span className={styles.swatch} style={{ background: color }} />
      </button>
      <button type="button" className={styles.layerName} aria-pressed={isActive} onClick={onActivate}>
        <span>{name}</span>
        {isActive && ' ● ativa'}
      </button>
      <button type="button" aria-label="Renomear" onClick={() => run(() => renameLayer(layer))}>
        <Pencil size={18} aria-hidden />
      </button>
      <button
        type="button"
        aria-label="Tracejado"
        aria-pressed={dashed}
        onClick={() => run(changeLayer(id, { dashed: !dashed }))}
      >
        {dashed ? <Ellipsis size={18} aria-hidden /> : <Minus size={18} aria-hidden />}
      </button>
      <button
        type="button"
        aria-label="Visibilidade"
        aria-pressed={visible}
        onClick={() => run(changeLayer(id, { visible: !visible }))}
      >
        {visible ? <Eye size={18} aria-hidden /> : <EyeOff size={18} aria-hidden />}
      </button>
    </div>
  );
}
