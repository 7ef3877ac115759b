import { useState } from 'react';
import type { CadEntity } from '../../core/drawing';
import type { Surface } from '../../surface/surface';
import type { Drag } from '../../surface/useGestures';
import type { Pixel } from '../../surface/view';
import type { TapPlace } from '../state/editorState';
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
