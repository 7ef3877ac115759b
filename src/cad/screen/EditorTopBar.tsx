/*
 * Draws the upper edge of the CAD editor: the way out, the button of the active layer and, below
 * them, the readouts and panels that the state calls for. The measures of the draft, the
 * directions to a stakeout target and the table of coordinates are worked out anew in each render,
 * and nothing is stored here. Changes of layers leave as commands through `run`, while panels open
 * and close through `panels`. The chip and the table may draw nothing even when they are rendered,
 * if there is nothing to measure or list.
 */
import { Check, ChevronLeft, Layers } from 'lucide-react';
import { entityLengthM, utmDistanceAzimuth } from '../../core/drawing/drawingGeometry';
import { formatCadArea, formatCadLength, formatDecimal, formatDistance } from '../../core/format/format';
import { formatCadDms } from '../../core/format/formatAngle';
import { computeRingArea, projectRing, zoneOfRing } from '../../core/geometry/ringMeasures';
import type { RingVertex } from '../../core/survey/ringVertex';
import { measureNavigation } from '../../platform/device/positionFix';
import type { Surface } from '../../surface/surface';
import type { SurfaceView } from '../../surface/view';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import styles from '../CadEditor.module.css';
import { hasCrossingSides } from '../division/cutting/crossingSides';
import { type EditorState, findEntity, isDraftClosed } from '../state/editorState';
import { findPerimeterPolygon } from '../state/findOutline';
import { lacksPlace } from '../state/placement';
import { type Editor, recordCadUsage } from '../state/useEditor';
import { CadLayersPanel } from './CadLayersPanel';
import panelStyles from './CadPanels.module.css';
import type { CadGps, GpsMarker } from './useCadGps';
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
  // Serves the header button and the panel's own `onClose`. In the panel it can only close,
  // because the panel is rendered just while it is open.
  const toggleLayers = () => panels.toggle('layers');
  // Undefined when no layer has the active id; the button then stays, without a name or a border
  // colour of its own.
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
export function MeasureChip({ state }: { state: EditorState }) {
  // Decides for length and area alike: a closed draft is measured with the side that leads back to
  // its first vertex, an open one without it.
  const closed = isDraftClosed(state);
  const lengthM = entityLengthM({ vertices: state.draft, closed });
  // An open draft has no area, so the chip then tells its length alone.
  const areaM2 = closed ? computeRingArea(state.draft) : 0;
  // Keeps an empty chip off the screen, as before the first tap of a draft.
  if (lengthM === 0 && areaM2 === 0) return null;
  // Crossing sides enclose no single area, so a warning stands where the number would. An open
  // draft is not tested, because its area is not shown.
  const area = closed && hasCrossingSides(state.draft) ? '⚠ Os lados se cruzam' : formatCadArea(areaM2);
  return (
    <p className={panelStyles.chip} role="status">
      {areaM2 > 0 && `${area} · `}
      {formatCadLength(lengthM)}
    </p>
  );
}

/** Which way to walk to the target. */
export function StakeoutReadout({ target, marker }: { target: RingVertex; marker?: GpsMarker }) {
  if (!marker) return <p className={panelStyles.stakeout}>Buscando GPS…</p>;
  // Measured from the surveyor to the target, so the signs tell where to walk. With dN −3.2 and dE
  // 1.5 the readout sends them 3.2 m Sul and 1.5 m Leste. The sign goes into the word and the
  // arrow, hence the absolute values below; zero counts as Norte and Leste.
  const { distM, azimuthDeg, dN, dE } = utmDistanceAzimuth(marker.position, target);
  // Standing on the target is not enough. The position must be usable, and `measureNavigation`
  // weighs its accuracy: at distance 0 an accuracy of 4 counts as arrived, while 48 or an unknown
  // one does not. Dropping `isUsable` would let an old position with a good accuracy pass.
  const hasArrived =
    marker.isUsable && measureNavigation(marker.position, target, marker.accuracy).hasArrived;
  // On arrival the distance and azimuth give way to the message, but the metres north and east
  // stay, so the surveyor can still correct the last bit.
  return (
    <div className={panelStyles.stakeout} role="status">
      <p>
        Locação
        {target.name && ` · ${target.name}`}
      </p>
      <strong className={hasArrived ? panelStyles.arrived : undefined}>
        {hasArrived
          ? `✓ NO PONTO (${formatDistance(distM)})`
          : `${formatCadLength(distM)} · ${formatCadDms(azimuthDeg)}`}
      </strong>
      <p>
        Vá {formatDistance(Math.abs(dN))} {dN >= 0 ? 'Norte ↑' : 'Sul ↓'} · {formatDistance(Math.abs(dE))}{' '}
        {dE >= 0 ? 'Leste →' : 'Oeste ←'}
      </p>
      <p>{marker.label}</p>
    </div>
  );
}

/** More rows than anybody reads would only hold the screen up. */
const mostRows = 500;

interface CoordinateTableProps {
  state: EditorState;
  view: SurfaceView;
  onClose: () => void;
}

/** The vertices of the selected entity, or of the perimeter. */
export function CoordinateTable({ state, view, onClose }: CoordinateTableProps) {
  // The selection counts if it holds exactly one entity. With several, or with an id that is not
  // found, the perimeter is listed instead.
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const entity = selected ?? findPerimeterPolygon(state, view);
  // Hooks must run in the same order in each render, so this one comes before the early return and
  // gets no handler when there is no table to close.
  useBackGesture(entity && onClose);
  if (!entity) return null;

  // All vertices decide the zone, although the rows stop at 500; otherwise a long ring could be
  // projected by its first part alone.
  const { vertices } = entity;
  // The number of vertices without a row: 730 give 230, and 500 or fewer give zero or less, which
  // hides the footnote.
  const more = vertices.length - mostRows;
  // The note on provisional coordinates is asked for with this entity's own vertices, not for the
  // drawing alone. The numbers are listed either way.
  return (
    <section className={`${panelStyles.panel} ${panelStyles.table}`} aria-label="Coordenadas (UTM)">
      <h2>Coordenadas (UTM)</h2>
      {lacksPlace(state.drawing, vertices) && (
        <p className={panelStyles.footnote}>Provisórias: o desenho ainda não tem lugar no terreno.</p>
      )}
      <table>
        <thead>
          <tr>
            <th>Vért.</th>
            <th>E</th>
            <th>N</th>
          </tr>
        </thead>
        <tbody>
          {projectRing(vertices.slice(0, mostRows), zoneOfRing(vertices)).map(({ e, n }, i) => (
            <tr key={i}>
              <td>{vertices[i]?.name || `V${i + 1}`}</td>
              <td>{formatDecimal(e, 2)}</td>
              <td>{formatDecimal(n, 2)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {more > 0 && <p className={panelStyles.footnote}>… +{more}</p>}
    </section>
  );
}
