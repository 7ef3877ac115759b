/*
 * Stacks the layers of the drawing and turns what fingers do on them into editor commands. One
 * element wraps the whole stack and receives the gestures: a tap goes to the tap function of the
 * current tool, a press to the selection drag while the select tool is chosen. The first canvas
 * draws the entities, or only the resting ones during a drag, and the second draws the selection
 * above them.
 */
import { useMemo, useRef } from 'react';
import type { LatLon } from '../core/records';
import { useConnectivity } from '../platform/fieldMode';
import type { Travel } from '../surface/gestures';
import { PinchedStack } from '../surface/MovedGroup';
import type { Surface } from '../surface/surface';
import { TileLayer } from '../surface/TileLayer';
import { useGestures } from '../surface/useGestures';
import styles from './CadEditor.module.css';
import { findCadTool } from './cadTools';
import { EditorMarks, SelectionWindow } from './EditorMarks';
import { EntityCanvas } from './EntityCanvas';
import type { EntityLook } from './paintEntities';
import type { Editor } from './useEditor';
import { useSelectDrag } from './useSelectDrag';

/** Small movements of a finger that lifts are a tap; longer ones drag. */
const tapPathPx = 8;
/**
 * Both comparisons are strict, so a path of exactly 8 px is neither a tap nor a drag.
 */
const isTap = ({ path }: Travel) => path < tapPathPx;
const isDrag = ({ path }: Travel) => path > tapPathPx;

interface EditorGroundProps {
  surface: Surface;
  editor: Editor;
  gpsPosition?: LatLon;
  /** Grid lines, where no map lies under the drawing. */
  hasGrid: boolean;
  isMapShown: boolean;
}

/** The drawing, and what fingers do to it. */
export function EditorGround({ surface, editor, gpsPosition, hasGrid, isMapShown }: EditorGroundProps) {
  const ground = useRef<HTMLDivElement>(null);
  const selectDrag = useSelectDrag(surface, editor);
  const { effectiveOffline } = useConnectivity();
  const { state, latest, run } = editor;
  const { drawing, selection, snapOnly, selectedVertex } = state;
  // Keeps the order of the drawing, not that of the selection. The set makes this one pass over
  // the entities, and ids without an entity simply drop out.
  const selected = useMemo(() => {
    const ids = new Set(selection);
    return ids.size > 0 ? drawing.entities.filter(({ id }) => ids.has(id)) : [];
  }, [drawing.entities, selection]);
  useGestures(ground, surface, {
    controls: 'button',
    isTap,
    isDrag,
    onPress: state.tool === 'select' ? selectDrag.press : undefined,
    // Tool and view are asked for when the tap arrives, not taken from this render, and the
    // command works on the state that it is handed.
    onTap: ({ x, y }, isDouble) => {
      const { tap } = findCadTool(latest().tool);
      // The second half of a double tap would end the circle that the first one began.
      if (tap && !isDouble) run((current) => tap(current, { view: surface.latest(), x, y }));
    },
  });
  // While something rests, a drag is under way, and the selection is then drawn without its
  // outline.
  const isDragged = selectDrag.resting !== undefined;
  const look = useMemo<EntityLook>(
    () => ({ layers: drawing.layers, vertices: snapOnly ? 'large' : 'small' }),
    [drawing.layers, snapOnly],
  );
  // Extends the common look, so a change of layers or vertex size reaches the selected entities
  // too.
  const selectedLook = useMemo<EntityLook>(
    () => ({ ...look, selected: { vertex: selectedVertex, isOutline: !isDragged } }),
    [look, selectedVertex, isDragged],
  );
  return (
    <div ref={ground} className={styles.ground}>
      {hasGrid && <div className={styles.grid} />}
      <PinchedStack surface={surface}>
        {isMapShown && <TileLayer surface={surface} offline={effectiveOffline} />}
        <EntityCanvas surface={surface} entities={selectDrag.resting ?? drawing.entities} look={look} />
        <EntityCanvas surface={surface} entities={selected} look={selectedLook} />
        <EditorMarks surface={surface} state={state} gpsPosition={gpsPosition} />
      </PinchedStack>
      {selectDrag.window && <SelectionWindow {...selectDrag.window} />}
    </div>
  );
}
