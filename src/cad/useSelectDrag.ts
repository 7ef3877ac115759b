/*
 * Turns a press with the select tool into the moves of a window, a vertex or the selection.
 * `beginSelectDrag` picks the kind from the state at the press, and the returned handlers keep to
 * it until the finger lifts. The view is also the one from the press, so pixels are measured on
 * the same ground throughout.
 */
import { useState } from 'react';
import type { CadEntity } from '../core/drawing';
import type { Surface } from '../surface/surface';
import type { Drag } from '../surface/useGestures';
import { groundAt, type Pixel } from '../surface/view';
import {
  beginSelectDrag,
  moveSelection,
  moveVertex,
  selectEntity,
  selectInWindow,
  selectVertex,
} from './tools/selectTool';
import type { Editor } from './useEditor';

interface SelectDragState {
  /** Starts what the finger does with the select tool. */
  press: (at: Pixel) => Drag;
  window?: { from: Pixel; to: Pixel };
  /** While entities follow the finger: the others, which stay as they are. */
  resting?: readonly CadEntity[];
}

export function useSelectDrag(surface: Surface, editor: Editor): SelectDragState {
  const [window, setWindow] = useState<{ from: Pixel; to: Pixel }>();
  const [resting, setResting] = useState<readonly CadEntity[]>();
  const { latest, apply, say } = editor;

  const press = (start: Pixel): Drag => {
    const view = surface.latest();
    const place = { view, ...start };
    const drag = beginSelectDrag(latest(), place);
    if (drag.kind === 'window') {
      // Stays undefined until the finger moves, so that an `end` without movement selects nothing.
      let end: Pixel | undefined;
      return {
        move: (at) => {
          end = { x: at.x, y: at.y };
          setWindow({ from: start, to: end });
        },
        end: () => {
          setWindow(undefined);
          if (end) apply(selectInWindow(latest(), view, start, end));
        },
        tap: () => apply(selectEntity(latest(), place)),
      };
    }
    // Selected before `before` is read, so that each state made from it during the drag has the
    // vertex selected.
    if (drag.kind === 'vertex') apply({ state: selectVertex(latest(), drag.vertex) });
    const before = latest();
    const from = groundAt(view, start.x, start.y);
    let isMoved = false;
    return {
      move: ({ x, y }) => {
        // Worked out once, on the first move: the resting entities are the same for the whole
        // drag.
        if (!isMoved) {
          isMoved = true;
          const moving = new Set(before.selection);
          setResting(before.drawing.entities.filter(({ id }) => !moving.has(id)));
        }
        const to = groundAt(view, x, y);
        // Each move starts again from `before`, not from the previous move. Otherwise a selection
        // dragged 2 m and then on to 3 m would end 5 m away.
        apply({
          state:
            drag.kind === 'vertex' ? moveVertex(before, drag.vertex, to) : moveSelection(before, from, to),
        });
      },
      end: () => {
        setResting(undefined);
        if (isMoved && drag.kind === 'selection') say(`Seleção movida (${before.selection.length}).`);
      },
      tap: () => {
        // A tapped vertex was already selected by the press.
        if (drag.kind === 'selection') apply(selectEntity(latest(), place));
      },
    };
  };
  return { press, window, resting };
}
