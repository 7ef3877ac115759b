import { decodeCadText, readDxfRemark } from '../../core/drawing/cadText';
import type { CadEditorDrawing, CadEntity, CadLayer, CadVertex } from '../../core/drawing/drawing';
import { type DrawingUnit, findUnitOfPlace, findUnitOfSurvey } from '../../core/drawing/drawingUnits';
import { type DxfRecord, dxfGroupText, readDxfNumber, splineFrameFlag } from '../../core/drawing/dxfRecords';
import { scanDxfEntities } from '../../core/drawing/dxfScanner';
import { arePlacesNear } from '../../core/geometry/greatCircle';
import { valueAround } from '../../core/geometry/ring';
import type { PlaneVertex } from '../../core/records';
import { findRemarkedSystem, mayNameSystem } from '../../core/systems/namedSystem';
import { parseCoordinateSystem } from '../../core/systems/systemText';
import { utmToLatLon } from '../../core/systems/utmCoordinates';
import { isEasting, isNorthing, isUtmZoneLabel } from '../../core/systems/utmZones';
import { createEmptyDrawing, newId } from '../drawing/cadModel';
import {
  type DxfFigure,
  type DxfObject,
  dxfGroupNumber,
  type OutlineVertex,
  readDxfFigure,
  readVertex,
} from './dxfFigures';

export interface DxfImport {
  drawing: CadEditorDrawing;
  entityCount: number;
  zone: string;
  /** What else the file draws, in Portuguese: a boundary may be among it. */
  leftOut: string[];
  /** The file's, if it isn't the metre: "milímetros". */
  unit?: string;
  /** Why nothing of it is taken: a part of a drawing must not pass for the whole. */
  problem?: string;
}

/** The colours of the layers that only the file knows. */
const dxfImportLayerPalette = ['#ef4444', '#22c55e', '#3b82f6', '#a855f7', '#eab308', '#f97316', '#14b8a6'];

const binaryMark = 'AutoCAD Binary DXF';
const binaryProblem = 'Este DXF é binário. Salve-o como DXF em texto (ASCII) e importe de novo.';
const cutOffProblem =
  'O arquivo DXF está incompleto: o fim do desenho falta. Nada foi importado; copie ou exporte o arquivo de novo.';

/**
 * The drawing of an ASCII DXF text whose coordinates are UTM in the given zone, in metres unless only a smaller unit
 * puts them on a survey's ground. Throws when the zone is none.
 */
export function readDxf(text: string, zone: string): DxfImport {
  if (!isUtmZoneLabel(zone)) throw new RangeError(`No UTM zone: ${zone}`);
  const empty = createEmptyDrawing();
  const refuse = (problem: string) => ({ drawing: empty, entityCount: 0, zone, leftOut: [], problem });
  if (text.startsWith(binaryMark)) return refuse(binaryProblem);

  const figures: { figure: DxfFigure; layerName: string }[] = [];
  const leftOut = new Set<string>();
  const { complete, unreadableGroups } = scanDxfObjects(text, (object) => {
    const figure = readDxfFigure(object);
    if (figure?.type === 'left out') leftOut.add(figure.what);
    else if (figure) {
      figures.push({ figure, layerName: decodeCadText(dxfGroupText(object.record, 8, '0')) || '0' });
    }
  });
  if (!complete && text.includes('SECTION')) return refuse(cutOffProblem);

  const places = figures.flatMap(({ figure }) => figure.places.map(({ e, n }) => ({ x: e, y: n })));
  const drawingUnit = findUnitOfSurvey(places, zone);
  const entities: CadEntity[] = [];
  const layers = new Map<string, CadLayer>();
  let otherUnit: DrawingUnit | undefined;
  for (const { figure, layerName } of figures) {
    const unit = findUnitOfFigure(figure, drawingUnit);
    if (unit.metres !== 1) otherUnit ??= unit;
    const placed = placeDxfFigure(figure, zone, unit);
    if (!placed) {
      leftOut.add('objetos com coordenadas ilegíveis');
      continue;
    }
    const key = layerName.toLowerCase();
    const layer = layers.get(key) ?? findLayer(layerName, empty.layers, layers.size);
    layers.set(key, layer);
    entities.push({ id: newId(placed.type === 'point' ? 'pt' : 'e'), layerId: layer.id, ...placed });
  }
  if (unreadableGroups > 0) leftOut.add('trechos ilegíveis');
  return {
    drawing: { ...empty, layers: [...new Set([...empty.layers, ...layers.values()])], entities },
    entityCount: entities.length,
    zone,
    leftOut: [...leftOut],
    unit: otherUnit?.name,
  };
}

/** The UTM zone that the texts of a DXF drawing name, as "23S"; none when no title block does. */
export function findDxfZone(text: string): string | undefined {
  const remarks: string[] = [];
  let northing = Number.NaN;
  scanDxfEntities(text, (record, isHidden) => {
    if (Number.isNaN(northing)) {
      const [x, y] = [10, 20].map((code) => readDxfNumber(dxfGroupText(record, code)));
      if (isEasting(x!) && isNorthing(y!)) northing = y!;
    }
    const remark = readDxfRemark(record);
    if (mayNameSystem(remark) && !isHidden) remarks.push(remark);
  });
  return parseCoordinateSystem(findRemarkedSystem(remarks, northing).system).zoneLabel;
}

/** Hands over the file's objects in their order, each with the vertices that follow it. */
function scanDxfObjects(text: string, visit: (object: DxfObject) => void) {
  let last: { record: DxfRecord; vertices: OutlineVertex[] } | undefined;
  const scan = scanDxfEntities(text, (record) => {
    if (record.type !== 'VERTEX') {
      if (last) visit(last);
      last = { record, vertices: [] };
    } else if (!(dxfGroupNumber(record, 70) & splineFrameFlag)) {
      last?.vertices.push(readVertex(record));
    }
  });
  if (last) visit(last);
  return scan;
}

/** The layer of that name that every drawing has, or a new one in the colour that is next. */
function findLayer(name: string, known: readonly CadLayer[], metCount: number): CadLayer {
  const isNamed = (layer: CadLayer) => layer.name.toLowerCase() === name.toLowerCase();
  const color = valueAround(dxfImportLayerPalette, metCount);
  return known.find(isNamed) ?? { id: `imp_${metCount}`, name, color, visible: true, locked: false };
}

/** The unit that a figure's coordinates tell; else that of the whole drawing, as for a frame at its origin. */
export function findUnitOfFigure({ places }: DxfFigure, drawingUnit: DrawingUnit): DrawingUnit {
  for (const { e, n } of places) {
    const unit = findUnitOfPlace({ x: e, y: n });
    if (unit) return unit;
  }
  return drawingUnit;
}

/** A figure of a DXF file on the earth; none when one of its coordinates is no number. */
export function placeDxfFigure(
  figure: DxfFigure,
  zone: string,
  { metres }: DrawingUnit,
): Omit<CadEntity, 'id' | 'layerId'> | undefined {
  const vertices = figure.places.map(({ e, n }) => locate({ e: e * metres, n: n * metres }, zone));
  if (vertices.length === 0 || !vertices.every(isReadable)) return undefined;
  switch (figure.type) {
    case 'outline':
      return describeOutline(vertices, figure.isClosed);
    case 'point':
      return { type: 'point', vertices: vertices.map((vertex) => nameVertex(vertex, figure.name)) };
    case 'circle':
      return { type: 'circle', vertices, radiusM: figure.radius * metres };
    case 'text': {
      const { text, height } = figure;
      return {
        type: 'text',
        vertices,
        text,
        textHeightM: height === undefined ? usualTextHeightM : height * metres,
      };
    }
    default:
      return { type: figure.type, vertices };
  }
}

const usualTextHeightM = 2;

function locate({ e, n }: PlaneVertex, zone: string): CadVertex {
  const { lat, lon } = utmToLatLon(e, n, zone);
  return { lat, lon, zone, source: 'file', id: newId('v') };
}

const isReadable = ({ lat, lon }: CadVertex) => Number.isFinite(lat) && Number.isFinite(lon);

const nameVertex = (vertex: CadVertex, name: string): CadVertex => (name ? { ...vertex, name } : vertex);

const sameDeg = 1e-8;

/** Many programs close an outline by repeating its first vertex, without the mark. */
function describeOutline(vertices: readonly CadVertex[], isMarkedClosed: boolean) {
  const returns = vertices.length > 3 && arePlacesNear(vertices[0]!, vertices.at(-1)!, sameDeg);
  const closed = isMarkedClosed || returns;
  return {
    type: closed ? 'polygon' : 'polyline',
    vertices: returns ? vertices.slice(0, -1) : vertices,
    closed,
  } as const;
}
