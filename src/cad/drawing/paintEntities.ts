import type { CadEntity, CadLayer } from '../../core/drawing/drawing';
import { tileSize } from '../../core/earth/webMercator';
import { areBoxesApart } from '../../core/geometry/ring';
import type { Stage } from '../../surface/surface';
import type { Pixel } from '../../surface/view';
import type { VertexRef } from '../state/editorState';
import { cornerOf, type EntityShape, getEntityShape } from './entityShape';

export interface EntityLook {
  layers: readonly CadLayer[];
  /** None where nothing can be edited; large ones stand out as what can be snapped to. */
  vertices: 'none' | 'small' | 'large';
  selected?: {
    vertex?: VertexRef;
    /** Without areas: they are in the picture below this one, under what was drawn later. */
    isOutline: boolean;
  };
}

/** The part of the board that is painted, in pixels from its top left corner. */
interface Sheet {
  context: CanvasRenderingContext2D;
  width: number;
  height: number;
  /** Pixels of one unit of the world map. */
  scale: number;
  /** Where a corner stands that is given on the world map. */
  place: (corner: Pixel) => Pixel;
  /** Cells in which texts stand already: in a crowd only the first can be read. */
  labelled: Set<string>;
}

/** An entity on its layer. */
interface Figure {
  entity: CadEntity;
  shape: EntityShape;
  layer: CadLayer;
}

/** Smaller figures are painted as specks, and those below `detailPx` without vertices and names. */
const speckPx = 3;
const detailPx = 24;
const lineWidths = { usual: 2.4, selected: 3.5 };
const dashPx = [9, 6];
const areaOpacities = { usual: 0.13, solid: 0.85 };
const nameColor = '#ffffff';
const pointRadii = { usual: 4, selected: 6 };
const pointRingWidth = 2;
/** From a figure's first corner to where its name begins: beside the dot that stands there. */
const nameShifts = { point: { x: 7, y: -6 }, lines: { x: 6, y: -5 } };

/** Entities between two chances to let the page do something else. */
const entitiesAStep = 50;

/** Draws the entities that lie in a part of the board, piece by piece. */
export function* paintEntities(
  context: CanvasRenderingContext2D,
  entities: readonly CadEntity[],
  stage: Stage,
  look: EntityLook,
): Generator<void, void, void> {
  const sheet = laySheet(context, stage);
  const sheetBox = { minX: 0, minY: 0, maxX: sheet.width, maxY: sheet.height };
  const layers = new Map(look.layers.map((layer) => [layer.id, layer]));
  context.lineJoin = 'round';
  context.lineCap = 'round';
  let painted = 0;
  for (const entity of entities) {
    const layer = layers.get(entity.layerId);
    if (!layer || (!layer.visible && !layer.shownIds?.includes(entity.id))) continue;
    const shape = getEntityShape(entity);
    if (areBoxesApart(boxOnSheet(sheet, shape), sheetBox)) continue;
    paintFigure(sheet, { entity, shape, layer }, look);
    if (++painted % entitiesAStep === 0) yield;
  }
}

function laySheet(context: CanvasRenderingContext2D, { board, area }: Stage): Sheet {
  const scale = tileSize * 2 ** board.zoom;
  const left = board.column * tileSize + area.left;
  const top = board.row * tileSize + area.top;
  return {
    context,
    width: area.right - area.left,
    height: area.bottom - area.top,
    scale,
    place: ({ x, y }) => ({ x: x * scale - left, y: y * scale - top }),
    labelled: new Set(),
  };
}

function boxOnSheet({ place }: Sheet, { box }: EntityShape) {
  const low = place({ x: box.minX, y: box.minY });
  const high = place({ x: box.maxX, y: box.maxY });
  return { minX: low.x, minY: low.y, maxX: high.x, maxY: high.y };
}

function paintFigure(sheet: Sheet, figure: Figure, look: EntityLook): void {
  const { entity, shape, layer } = figure;
  const at = sheet.place(cornerOf(shape.outline, 0));
  const name = { text: entity.vertices[0]?.name, color: nameColor };
  if (shape.kind === 'text') {
    paintLabel(sheet, at, { text: entity.text, color: layer.color });
  } else if (shape.kind === 'point') {
    const radius = look.selected ? pointRadii.selected : pointRadii.usual;
    paintDot(sheet, at, { radius, ringWidth: pointRingWidth, ringColor: layer.color });
    paintLabel(sheet, shift(at, nameShifts.point), name);
  } else if (sizeOnSheet(sheet, shape) < speckPx) {
    paintSpeck(sheet, at, layer.color);
  } else {
    paintLines(sheet, figure, look);
    if (sizeOnSheet(sheet, shape) < detailPx) return;
    paintVertices(sheet, figure, look);
    paintLabel(sheet, shift(at, nameShifts.lines), name);
  }
}

const shift = (from: Pixel, by: Pixel): Pixel => ({ x: from.x + by.x, y: from.y + by.y });

const sizeOnSheet = ({ scale }: Sheet, { box: { minX, minY, maxX, maxY } }: EntityShape) =>
  Math.max(maxX - minX, maxY - minY) * scale;

function paintSpeck({ context }: Sheet, { x, y }: Pixel, color: string): void {
  context.fillStyle = color;
  context.fillRect(x - 1, y - 1, 2, 2);
}

function paintLines({ context, place }: Sheet, { entity, shape, layer }: Figure, look: EntityLook): void {
  context.beginPath();
  for (let i = 0; i < shape.outline.length / 2; i++) {
    const { x, y } = place(cornerOf(shape.outline, i));
    context.lineTo(x, y);
  }
  if (shape.kind === 'polygon') context.closePath();
  if (shape.kind === 'polygon' && !look.selected?.isOutline) {
    context.fillStyle = layer.color;
    context.globalAlpha = entity.filled ? areaOpacities.solid : areaOpacities.usual;
    context.fill();
    context.globalAlpha = 1;
  }
  context.strokeStyle = layer.color;
  context.lineWidth = look.selected ? lineWidths.selected : lineWidths.usual;
  context.setLineDash(layer.dashed ? dashPx : []);
  context.stroke();
  context.setLineDash([]);
}

const vertexDots = {
  small: { radius: 3.2, ringWidth: 1.6 },
  large: { radius: 5, ringWidth: 2.2 },
};
const selectedDot = { radius: 6, fill: '#facc15' };

function paintVertices(
  sheet: Sheet,
  { entity, shape, layer }: Figure,
  { vertices, selected }: EntityLook,
): void {
  if (vertices === 'none') return;
  const dot = { ...vertexDots[vertices], ringColor: layer.color };
  const selectedIndex = selected?.vertex?.entityId === entity.id ? selected.vertex.index : undefined;
  for (let index = 0; index < shape.vertices.length / 2; index++) {
    const at = sheet.place(cornerOf(shape.vertices, index));
    if (at.x < 0 || at.y < 0 || at.x > sheet.width || at.y > sheet.height) continue;
    paintDot(sheet, at, index === selectedIndex ? { ...dot, ...selectedDot } : dot);
  }
}

interface Dot {
  radius: number;
  ringWidth: number;
  ringColor: string;
  fill?: string;
}

function paintDot({ context }: Sheet, { x, y }: Pixel, { radius, ringWidth, ringColor, fill }: Dot): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fillStyle = fill ?? '#ffffff';
  context.fill();
  context.strokeStyle = ringColor;
  context.lineWidth = ringWidth;
  context.stroke();
}

const labelCellPx = { width: 40, height: 14 };

interface Label {
  text: string | undefined;
  color: string;
}

/** Writes a text unless another one stands there. */
function paintLabel({ context, labelled }: Sheet, at: Pixel, { text, color }: Label): void {
  // Most names of a dense drawing end here, before they are measured.
  if (!text || listCells(at, 0).some((cell) => labelled.has(cell))) return;
  context.font = '700 12px system-ui, sans-serif';
  const cells = listCells(at, context.measureText(text).width);
  if (cells.some((cell) => labelled.has(cell))) return;
  for (const cell of cells) labelled.add(cell);
  const { x, y } = at;
  context.strokeStyle = '#000000';
  context.lineWidth = 3;
  context.strokeText(text, x, y);
  context.fillStyle = color;
  context.fillText(text, x, y);
}

/** The cells that a text of this width covers. */
function listCells({ x, y }: Pixel, widthPx: number): string[] {
  const row = Math.floor(y / labelCellPx.height);
  const columnOf = (edge: number) => Math.floor(edge / labelCellPx.width);
  const first = columnOf(x);
  const last = columnOf(x + widthPx);
  return Array.from({ length: last - first + 1 }, (_, i) => `${first + i} ${row}`);
}
