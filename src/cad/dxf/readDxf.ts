import { decodeCadText } from '../../core/cadText';
import type { CadEditorDrawing, CadEntity, CadLayer } from '../../core/drawing';
import { type DrawingUnit, findUnitOfSurvey } from '../../core/drawingUnits';
import { type DxfRecord, dxfGroupText, splineFrameFlag } from '../../core/dxfRecords';
import { scanDxfEntities } from '../../core/dxfScanner';
import { valueAround } from '../../core/geometry/ring';
import { isUtmZoneLabel } from '../../core/utmZones';
import { createEmptyDrawing, newId } from '../drawing/cadModel';
import { type DxfFigure, type DxfObject, readDxfFigure } from './dxfFigures';
import { dxfGroupNumber, type OutlineVertex, readVertex } from './dxfOutlines';
import { findUnitOfFigure, placeDxfFigure } from './placeDxfFigure';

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
