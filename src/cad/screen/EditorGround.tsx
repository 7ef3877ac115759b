import { useMemo, useRef, useState } from 'react';
import type { CadEntity } from '../../core/drawing/drawing';
import type { LatLon } from '../../core/records';
import { useConnectivity } from '../../platform/network/fieldMode';
import type { Travel } from '../../surface/gestures';
import { PinchedStack } from '../../surface/MovedGroup';
import type { Surface } from '../../surface/surface';
import { TileLayer } from '../../surface/tiles/TileLayer';
import { type Drag, useGestures } from '../../surface/useGestures';
import { groundAt, type Pixel, pixelDistance } from '../../surface/view';
import styles from '../CadEditor.module.css';
import { findCadTool } from '../cadTools';
import { EntityCanvas } from '../drawing/EntityCanvas';
import type { EntityLook } from '../drawing/paintEntities';
import type { TapPlace } from '../state/editorState';
import { chooseOutlineAt } from '../state/findOutline';
import { settleAt } from '../state/placement';
import type { Editor } from '../state/useEditor';
import {
  beginSelectDrag,
  moveSelection,
  moveVertex,
  selectEntity,
  selectInWindow,
  selectVertex,
} from '../tools/selectTool';
import { findGround } from '../tools/snapping';
import { EditorMarks, SelectionWindow } from './EditorMarks';

/** Small movements of a finger that lifts are a tap; longer ones drag. */
const tapPathPx = 8;
/** Two quick taps this near to each other are a double tap; farther apart they are two corners. */
const samePlacePx = 12;
const isTap = ({ path }: Travel) => path < tapPathPx;
const isDrag = ({ path }: Travel) => path > tapPathPx;

interface EditorGroundProps {
  surface: Surface;
  editor: Editor;
  gpsPosition?: LatLon;
  /** No picture of the ground lies under the drawing, but an empty grid. */
  isBlank: boolean;
  /** The editor's own picture of the ground. */
  isMapShown: boolean;
  /** The figure that a paper is to be made of, while the user is asked: a tap chooses another one. */
  meant?: CadEntity;
}

/** The drawing, and what fingers do to it. */
export function EditorGround(props: EditorGroundProps) {
  const { surface, editor, gpsPosition, isBlank, isMapShown, meant } = props;
  const ground = useRef<HTMLDivElement>(null);
  const lastTap = useRef<Pixel>({ x: 0, y: 0 });
  const selectDrag = useSelectDrag(surface, editor, isBlank);
  const { effectiveOffline } = useConnectivity();
  const { state, latest, run } = editor;
  const { drawing, selection, snapOnly, selectedVertex } = state;
  const selected = useMemo(() => {
    const ids = new Set(selection);
    return ids.size > 0 ? drawing.entities.filter(({ id }) => ids.has(id)) : [];
  }, [drawing.entities, selection]);
  useGestures(ground, surface, {
    controls: 'button',
    isTap,
    isDrag,
    onPress: state.tool === 'select' && !meant ? selectDrag.press : undefined,
    onTap: ({ x, y }, isDouble) => {
      const view = surface.latest();
      const place = groundAt(view, x, y);
      if (meant) return run((current) => ({ state: chooseOutlineAt(current, place) }));
      const { tap } = findCadTool(latest().tool);
      // The second half of a double tap would end the circle that the first one began.
      const isRepeated = isDouble && pixelDistance(lastTap.current, { x, y }) < samePlacePx;
      lastTap.current = { x, y };
      if (!tap || isRepeated) return;
      const before = latest();
      run((current) => tap(current, { view, x, y, isBlank }));
      const { drawing, draft } = latest();
      const isDrawn = drawing !== before.drawing || draft !== before.draft;
      if (isDrawn && (!isBlank || gpsPosition)) run(settleAt(place));
    },
  });
  const isDragged = selectDrag.resting !== undefined;
  const look = useMemo<EntityLook>(
    () => ({ layers: drawing.layers, vertices: snapOnly ? 'large' : 'small' }),
    [drawing.layers, snapOnly],
  );
  const selectedLook = useMemo<EntityLook>(
    () => ({ ...look, selected: { vertex: selectedVertex, isOutline: !isDragged } }),
    [look, selectedVertex, isDragged],
  );
  return (
    <div ref={ground} className={styles.ground}>
      {isBlank && <div className={styles.grid} />}
      <PinchedStack surface={surface}>
        {isMapShown && <TileLayer surface={surface} offline={effectiveOffline} />}
        <EntityCanvas surface={surface} entities={selectDrag.resting ?? drawing.entities} look={look} />
        <EntityCanvas surface={surface} entities={selected} look={selectedLook} />
        <EditorMarks surface={surface} state={state} gpsPosition={gpsPosition} meant={meant} />
      </PinchedStack>
      {selectDrag.window && <SelectionWindow {...selectDrag.window} />}
    </div>
  );
}

interface SelectDragState {
  /** Starts what the finger does with the select tool. */
  press: (at: Pixel) => Drag;
  window?: { from: Pixel; to: Pixel };
  /** While entities follow the finger: the others, which stay as they are. */
  resting?: readonly CadEntity[];
}

/** What a finger does with the select tool: it draws a window, or moves a vertex or what is selected. */
export function useSelectDrag(surface: Surface, editor: Editor, isBlank: boolean): SelectDragState {
  const [window, setWindow] = useState<{ from: Pixel; to: Pixel }>();
  const [resting, setResting] = useState<readonly CadEntity[]>();
  const { latest, apply, run, say } = editor;

  const dragWindow = (start: TapPlace): Drag => {
    let end: Pixel | undefined;
    return {
      move: ({ x, y }) => {
        end = { x, y };
        setWindow({ from: start, to: end });
      },
      end: () => {
        setWindow(undefined);
        if (end) apply(selectInWindow(latest(), start.view, start, end));
      },
      tap: () => apply(selectEntity(latest(), start)),
    };
  };

  /** `move` answers the state with what is dragged moved from one place to another. */
  const dragEntities = (start: TapPlace, move: typeof moveSelection, onMoved = () => {}): Drag => {
    const before = latest();
    const from = findGround(start);
    let shown = before;
    let isMoved = false;
    return {
      move: ({ x, y }) => {
        // A drawing that was imported meanwhile is not taken back.
        if (latest() !== shown) return;
        if (!isMoved) {
          isMoved = true;
          const moving = new Set(before.selection);
          setResting(before.drawing.entities.filter(({ id }) => !moving.has(id)));
        }
        shown = move(before, from, findGround({ ...start, x, y }));
        apply({ state: shown });
      },
      end: () => {
        setResting(undefined);
        if (isMoved && !isBlank) run(settleAt(from));
        if (isMoved) onMoved();
      },
    };
  };

  const press = ({ x, y }: Pixel): Drag => {
    const start = { view: surface.latest(), x, y, isBlank };
    const drag = beginSelectDrag(latest(), start);
    if (drag.kind === 'window') return dragWindow(start);
    if (drag.kind === 'vertex') {
      apply({ state: selectVertex(latest(), drag.vertex) });
      return dragEntities(start, (before, _, to) => moveVertex(before, drag.vertex, to));
    }
    const tellMoved = () => say(`Seleção movida (${latest().selection.length}).`);
    return {
      ...dragEntities(start, moveSelection, tellMoved),
      tap: () => apply(selectEntity(latest(), start)),
    };
  };
  return { press, window, resting };
}
