import { Check, ChevronLeft, Layers } from 'lucide-react';
import { entityLengthM } from '../../core/drawingGeometry';
import { formatCadArea, formatCadLength } from '../../core/format';
import { computeRingArea } from '../../core/ringMeasures';
import type { Surface } from '../../surface/surface';
import styles from '../CadEditor.module.css';
import { hasCrossingSides } from '../division/crossingSides';
import { type EditorState, isDraftClosed } from '../state/editorState';
import { type Editor, recordCadUsage } from '../state/useEditor';
import { CadLayersPanel } from './CadLayersPanel';
import panelStyles from './CadPanels.module.css';
import { CoordinateTable } from './CoordinateTable';
import { StakeoutReadout } from './StakeoutReadout';
import type { CadGps } from './useCadGps';
import type { CadPanels } from './useCadPanels';

interface EditorTopBarProps {
  surface: Surface;
  editor: Editor;
  panels: CadPanels;
  gps: CadGps;
  /** There is no map to go back to. */
  isAlone: boolean;
  onClose: () => void;
}

/** The way out, the layer that is drawn on, and what is told of the drawing. */
export function EditorTopBar({ surface, editor, panels, gps, isAlone, onClose }: EditorTopBarProps) {
  const { state, run } = editor;
  const areLayersOpen = panels.isOpen('layers');
  const toggleLayers = () => panels.toggle('layers');
  const activeLayer = state.drawing.layers.find(({ id }) => id === state.activeLayerId);
  return (
    <div className={styles.top}>
      <header className={styles.header} data-cad-bar>
        <button type="button" onClick={onClose}>
          {isAlone ? <ChevronLeft size={18} aria-hidden /> : <Check size={18} aria-hidden />}
          {isAlone ? 'Voltar' : 'Concluir CAD'}
        </button>
        {isAlone && (
          <h1>
            Projeto CAD <span>Velunor</span>
          </h1>
        )}
        <button
          type="button"
          className={styles.layerButton}
          style={{ borderColor: activeLayer?.color }}
          aria-expanded={areLayersOpen}
          onClick={toggleLayers}
        >
          <Layers size={18} aria-hidden />
          <span>{activeLayer?.name}</span>
        </button>
      </header>
      <MeasureChip state={state} />
      {state.tool === 'stakeout' && state.stakeoutTarget && (
        <StakeoutReadout target={state.stakeoutTarget} marker={gps.marker} />
      )}
      {panels.isOpen('table') && (
        <CoordinateTable state={state} view={surface.latest()} onClose={() => panels.toggle('table')} />
      )}
      {areLayersOpen && (
        <CadLayersPanel state={state} run={run} onUse={recordCadUsage} onClose={toggleLayers} />
      )}
    </div>
  );
}

/** Length and area of what is being drawn. */
function MeasureChip({ state }: { state: EditorState }) {
  const closed = isDraftClosed(state);
  const lengthM = entityLengthM({ vertices: state.draft, closed });
  const areaM2 = closed ? computeRingArea(state.draft) : 0;
  if (lengthM === 0 && areaM2 === 0) return null;
  const area = closed && hasCrossingSides(state.draft) ? '⚠ Os lados se cruzam' : formatCadArea(areaM2);
  return (
    <p className={panelStyles.chip} role="status">
      {areaM2 > 0 && `${area} · `}
      {formatCadLength(lengthM)}
    </p>
  );
}
