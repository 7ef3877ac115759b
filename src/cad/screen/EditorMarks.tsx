/*
 * Draws over the entities, as SVG, what is still being made or aimed at: the draft with its side
 * labels, the first taps of a tool, the preview of an offset, the way to a stakeout target and the
 * GPS position. These marks start as latitude and longitude, and one `place` function turns them
 * into pixels of the board, which `MovedGroup` gets as well. The window of a selection is the
 * exception: it comes in pixels of the view and has an SVG of its own. Nothing here changes the
 * editor's state.
 */
import type { ReactNode } from 'react';
import type { CadEntity } from '../../core/drawing/drawing';
import { drawingSegments } from '../../core/drawing/drawingGeometry';
import { formatCadLength } from '../../core/format/format';
import { formatCadDms } from '../../core/format/formatAngle';
import type { LatLon } from '../../core/records';
import { placeOnBoard } from '../../surface/board';
import { MovedGroup } from '../../surface/MovedGroup';
import type { Surface } from '../../surface/surface';
import { pathThrough } from '../../surface/svgPath';
import { useStage } from '../../surface/useSurfaceView';
import type { Pixel } from '../../surface/view';
import { type EditorState, findEntity, isDraftClosed } from '../state/editorState';
import { previewOffset } from '../state/offsetCommands';
import { takesTouched } from '../tools/selectTool';
import { placeDraftLabels } from './draftLabels';
import styles from './EditorMarks.module.css';

interface EditorMarksProps {
  surface: Surface;
  state: EditorState;
  gpsPosition?: LatLon;
  /** The figure that a paper is to be made of. */
  meant?: CadEntity;
}

/** What is being drawn or aimed at, over the drawing. */
export function EditorMarks({ surface, state, gpsPosition, meant }: EditorMarksProps) {
  const { board } = useStage(surface);
  // Must use the same board as the `MovedGroup` below, or the marks would be placed against a
  // different origin than the group that holds them.
  const place = (position: LatLon) => placeOnBoard(board, position);
  const { draft, stakeoutTarget, offset } = state;
  // White is used when no layer has the active id. The fallback is written with six digits because
  // `Draft` appends two more for its fill.
  const color = state.drawing.layers.find(({ id }) => id === state.activeLayerId)?.color ?? '#ffffff';
  // Falsy while no offset is open. `previewOffset` can also answer with something that is not an
  // object, so the `typeof` test below lets only a real parallel be drawn.
  const parallel = offset && previewOffset(state, offset);

  return (
    <MovedGroup surface={surface} board={board}>
      <svg className={styles.marks}>
        {meant && <path d={pathThrough(meant.vertices.map(place), true)} className={styles.meant} />}
        {draft.length > 0 && <Draft state={state} color={color} place={place} />}
        <BegunFigure state={state} place={place} />
        {stakeoutTarget && gpsPosition && (
          <path d={pathThrough([place(gpsPosition), place(stakeoutTarget)])} className={styles.wayToTarget} />
        )}
        {stakeoutTarget && <Target at={place(stakeoutTarget)} />}
        {gpsPosition && (
          <>
            <circle {...center(place(gpsPosition))} r={15} className={styles.gpsHalo} />
            <circle {...center(place(gpsPosition))} r={6} className={styles.gpsDot} />
          </>
        )}
        {typeof parallel === 'object' && (
          <path
            d={pathThrough(parallel.ring.map(place), parallel.source.closed)}
            className={parallel.source.closed ? styles.parallelArea : styles.parallel}
          />
        )}
      </svg>
    </MovedGroup>
  );
}

const center = ({ x, y }: Pixel) => ({ cx: x, cy: y });

interface MarkProps {
  state: EditorState;
  place: (position: LatLon) => Pixel;
}

/** The first taps of a tool that needs several. */
function BegunFigure({ state, place }: MarkProps): ReactNode {
  const { begun } = state;
  if (begun?.kind === 'circle') {
    return <circle {...center(place(begun.center))} r={6} className={styles.pendingCenter} />;
  }
  if (begun?.kind === 'arc') {
    return begun.points.map((point) => (
      <circle key={point.id} {...center(place(point))} r={5} className={styles.pendingPoint} />
    ));
  }
  // What remains is a chosen end of an entity, kept as entity id and vertex index and not as a
  // position. It is looked up in each render, so the ring follows the vertex when it moves and is
  // not drawn when the entity is gone.
  const end = begun && findEntity(state, begun.end.entityId)?.vertices[begun.end.index];
  return end && <circle {...center(place(end))} r={9} className={styles.adjustedEnd} />;
}

function Draft({ state, color, place }: MarkProps & { color: string }): ReactNode {
  const { draft } = state;
  // One answer serves the sides, the outline, the fill and the labels, so they cannot disagree on
  // whether the last corner joins the first.
  const closed = isDraftClosed(state);
  // Length and azimuth come from the positions on the ground and just the ends become pixels, so
  // the text of a label does not change with the zoom.
  const sides = drawingSegments({ vertices: draft, closed }).map(({ from, to, distM, azimuthDeg }) => ({
    from: place(from),
    to: place(to),
    text: `${formatCadLength(distM)} · ${formatCadDms(azimuthDeg)}`,
  }));
  // The `22` added to the colour is its alpha in hexadecimal, 34 of 255 or about 13 %: `#ffffff`
  // becomes `#ffffff22`. This works for six-digit colours; `#fff` would give `#fff22`, which is no
  // valid colour.
  return (
    <>
      <path
        d={pathThrough(draft.map(place), closed)}
        className={styles.draft}
        stroke={color}
        fill={closed ? `${color}22` : 'none'}
      />
      {placeDraftLabels(sides, closed).map(({ index, text, x, y, anchor }) => (
        <text key={index} x={x} y={y} textAnchor={anchor} className={styles.sideLabel}>
          {text}
        </text>
      ))}
      {draft.map((vertex) => (
        <g key={vertex.id}>
          <circle {...center(place(vertex))} r={5} fill="#ffffff" stroke={color} strokeWidth={2} />
          <circle {...center(place(vertex))} r={2} fill={color} />
        </g>
      ))}
    </>
  );
}

/**
 * The cross reaches 17 pixels from the centre, 5 beyond the circle. At (100, 50) its path is `M83
 * 50H117M100 33V67`.
 */
function Target({ at: { x, y } }: { at: Pixel }) {
  return (
    <g className={styles.target}>
      <circle cx={x} cy={y} r={12} />
      <path d={`M${x - 17} ${y}H${x + 17}M${x} ${y - 17}V${y + 17}`} />
    </g>
  );
}

/** The rectangle of a window selection, in pixels of the view. */
export function SelectionWindow({ from, to }: { from: Pixel; to: Pixel }) {
  // A drag may go in any direction, but a `rect` takes no negative size. From (120, 80) to (40,
  // 200) it starts at (40, 80) and is 80 wide and 120 high. `takesTouched` gets the two ends as
  // they were dragged, because the rectangle no longer tells where the drag began.
  return (
    <svg className={styles.window}>
      <rect
        x={Math.min(from.x, to.x)}
        y={Math.min(from.y, to.y)}
        width={Math.abs(to.x - from.x)}
        height={Math.abs(to.y - from.y)}
        className={takesTouched(from, to) ? styles.windowTouching : styles.windowEntire}
      />
    </svg>
  );
}
