/*
 * Paints entities onto one canvas as a generator, so that the caller can pause between batches.
 * They are taken in list order, which puts later ones on top; those on hidden layers or outside
 * the area are skipped. Each shape comes in units of the world map, and the sheet's functions turn
 * these into pixels. The sheet is shared by the whole run, so a label painted early keeps its
 * place against later ones. Line joins and caps are set only once, so the context must keep them
 * across the pauses.
 */
import type { CadEntity, CadLayer } from '../core/drawing';
import { tileSize } from '../core/webMercator';
import type { Board, BoardArea } from '../surface/view';
import type { VertexRef } from './editorState';
import { cornerOf, type EntityShape, getEntityShape } from './entityShape';

export interface EntityLook {
  layers: readonly CadLayer[];
  /** Without vertices, where nothing can be edited. */
  isPlain?: boolean;
  /** Vertices stand out as what can be snapped to. */
  snapOnly: boolean;
  /**
   * Holds for all entities of one call: it widens their outlines and enlarges their points.
   */
  isSelected: boolean;
  /** Only outlines: the areas are in the picture below this one, under what was drawn later. */
  isOutline?: boolean;
  selectedVertex?: VertexRef;
}

interface Sheet {
  context: CanvasRenderingContext2D;
  width: number;
  height: number;
  toX: (worldX: number) => number;
  toY: (worldY: number) => number;
  /** Pixels of one unit of the world map. */
  scale: number;
  /** Where texts stand already: in a crowd only the first can be read. */
  labelled: Set<number>;
}

/** Smaller figures are painted as specks, and those below `detailPx` without vertices and names. */
const speckPx = 3;
const detailPx = 24;
const labelCellPx = { width: 40, height: 14 };
const selectedVertexColor = '#facc15';

/** Entities between two chances to let the page do something else. */
const entitiesAStep = 50;

/** Draws the entities that lie in a part of the board, piece by piece. */
export function* paintEntities(
  context: CanvasRenderingContext2D,
  entities: readonly CadEntity[],
  board: Board,
  area: BoardArea,
  look: EntityLook,
): Generator<void, void, void> {
  // The pixels of the whole map's width double with each zoom level: at zoom 1 they are two tiles,
  // at zoom 3 eight.
  const scale = tileSize * 2 ** board.zoom;
  // The area's corner in pixels of the whole map. With column 3 and `area.left` 10 it lies three
  // tiles and 10 pixels from the map's edge, and `toX` subtracts this so that the corner becomes
  // 0.
  const left = board.column * tileSize + area.left;
  const top = board.row * tileSize + area.top;
  const sheet: Sheet = {
    context,
    width: area.right - area.left,
    height: area.bottom - area.top,
    toX: (x) => x * scale - left,
    toY: (y) => y * scale - top,
    scale,
    labelled: new Set(),
  };
  // An entity whose layer id isn't found here is skipped like one on a hidden layer.
  const layers = new Map(look.layers.map((layer) => [layer.id, layer]));
  context.lineJoin = 'round';
  context.lineCap = 'round';
  let painted = 0;
  for (const entity of entities) {
    const layer = layers.get(entity.layerId);
    if (!layer?.visible) continue;
    const shape = getEntityShape(entity);
    // The first comparison is negated so that a shape whose greatest x or y is NaN counts as apart
    // too, as comparisons with NaN are false.
    const isApart =
      !(sheet.toX(shape.maxX) >= 0 && sheet.toY(shape.maxY) >= 0) ||
      sheet.toX(shape.minX) > sheet.width ||
      sheet.toY(shape.minY) > sheet.height;
    if (isApart) continue;
    paintEntity(sheet, entity, shape, layer, look);
    // Only painted entities count: the first pause comes after the 50th, however many were skipped
    // before it.
    if (++painted % entitiesAStep === 0) yield;
  }
}

function paintEntity(sheet: Sheet, entity: CadEntity, shape: EntityShape, layer: CadLayer, look: EntityLook) {
  const { context, toX, toY, scale } = sheet;
  const { outline, kind } = shape;
  const { color } = layer;
  const first = cornerOf(outline, 0);
  // The first corner anchors the text, the dot, the speck and the name.
  const [x, y] = [toX(first.x), toY(first.y)];
  if (kind === 'text') {
    paintLabel(sheet, entity.text ?? '', x, y, { color, sizePx: 12 });
    return;
  }
  if (kind === 'point') {
    paintDot(context, x, y, look.isSelected ? 6 : 4, color, 2);
    paintLabel(sheet, entity.vertices[0]?.name ?? '', x + 7, y - 6, { color: '#ffffff', sizePx: 12 });
    return;
  }
  // The longer side of the bounds decides the detail. At a scale of 262,144, an extent of 0.00001
  // is about 2.6 pixels and ends as a speck, while 0.00005 is about 13 and gets its outline but
  // neither vertices nor name.
  const sizePx = Math.max(shape.maxX - shape.minX, shape.maxY - shape.minY) * scale;
  if (sizePx < speckPx) {
    context.fillStyle = color;
    context.fillRect(x - 1, y - 1, 2, 2);
    return;
  }
  context.beginPath();
  context.moveTo(x, y);
  // The outline holds x and y in turn, so half its length is the number of corners; corner 0 was
  // the start.
  for (let i = 1; i < outline.length / 2; i++) {
    const corner = cornerOf(outline, i);
    context.lineTo(toX(corner.x), toY(corner.y));
  }
  if (kind === 'polygon') {
    context.closePath();
    if (!look.isOutline) {
      context.fillStyle = color;
      context.globalAlpha = entity.filled ? 0.85 : 0.13;
      context.fill();
      // Without this the stroke, the dots and the name would be as faint as the area.
      context.globalAlpha = 1;
    }
  }
  context.strokeStyle = color;
  context.lineWidth = look.isSelected ? 3.5 : 2.4;
  if (layer.dashed) context.setLineDash([9, 6]);
  context.stroke();
  // The dashes would otherwise carry over to the rings of the vertices and to the next outlines.
  if (layer.dashed) context.setLineDash([]);
  if (sizePx < detailPx) return;
  if (!look.isPlain) paintVertices(sheet, entity, shape, color, look);
  paintLabel(sheet, entity.vertices[0]?.name ?? '', x + 6, y - 5, { color: '#ffffff', sizePx: 12 });
}

function paintVertices(
  { context, toX, toY, width, height }: Sheet,
  { id }: CadEntity,
  { vertices }: EntityShape,
  color: string,
  { snapOnly, selectedVertex }: EntityLook,
) {
  const radius = snapOnly ? 5 : 3.2;
  const ring = snapOnly ? 2.2 : 1.6;
  for (let index = 0; index < vertices.length / 2; index++) {
    const vertex = cornerOf(vertices, index);
    const [x, y] = [toX(vertex.x), toY(vertex.y)];
    // A figure may reach far beyond the sheet, so vertices whose centre lies outside are passed
    // over one by one.
    if (x < 0 || y < 0 || x > width || y > height) continue;
    const isSelected = selectedVertex?.entityId === id && selectedVertex.index === index;
    if (isSelected) paintDot(context, x, y, 6, color, ring, selectedVertexColor);
    else paintDot(context, x, y, radius, color, ring);
  }
}

function paintDot(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  ringColor: string,
  ring: number,
  fill = '#ffffff',
) {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fillStyle = fill;
  context.fill();
  context.strokeStyle = ringColor;
  context.lineWidth = ring;
  context.stroke();
}

function paintLabel(
  { context, labelled }: Sheet,
  text: string,
  x: number,
  y: number,
  { color, sizePx }: { color: string; sizePx: number },
) {
  // An empty name returns before it can take a cell from a later label.
  if (!text) return;
  // One number for row and column of a 40 by 14 pixel cell: x 85, y 30 gives row 2, column 2 and
  // so 200002. A label at x 100, y 35 falls into the same cell and is dropped.
  const cell = Math.floor(y / labelCellPx.height) * 100_000 + Math.floor(x / labelCellPx.width);
  if (labelled.has(cell)) return;
  labelled.add(cell);
  context.font = `700 ${sizePx}px system-ui, sans-serif`;
  context.strokeStyle = '#000000';
  context.lineWidth = 3;
  // The black edge comes first, as its inner half would otherwise cover the letters.
  context.strokeText(text, x, y);
  context.fillStyle = color;
  context.fillText(text, x, y);
}
