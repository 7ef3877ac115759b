import { decodeCadText, readDxfText } from '../core/cadText';
import type { CadEditorDrawing, CadEntity, CadLayer, CadVertex } from '../core/drawing';
import { type DrawingUnit, findUnitOfPlace } from '../core/drawingUnits';
import {
  type DxfRecord,
  dxfGroupText,
  polylineFlags,
  scanDxfEntities,
  splineFrameFlag,
} from '../core/dxfScanner';
import { valueAround } from '../core/geometry/ring';
import type { PlaneVertex } from '../core/ringGeometry';
import { utmToLatLon } from '../core/utmCoordinates';
import { createEmptyDrawing, newId } from './cadModel';
import {
  divideArcs,
  dxfGroupNumber,
  findWrittenArc,
  listArcPoints,
  listOutlineVertices,
  type OutlineVertex,
  readVertex,
} from './dxfOutlines';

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

const unreadTypes: Record<string, string> = {
  HATCH: 'hachuras',
  INSERT: 'blocos',
  SPLINE: 'splines',
  ELLIPSE: 'elipses',
  DIMENSION: 'cotas',
  LEADER: 'chamadas',
  MULTILEADER: 'chamadas',
  SOLID: 'áreas preenchidas',
  TRACE: 'áreas preenchidas',
  '3DFACE': 'faces 3D',
  IMAGE: 'imagens',
  ACAD_TABLE: 'tabelas',
};
const otherObjects = 'outros objetos';
/** Parts of others, and frames that draw nothing. */
const silentTypes = ['ATTRIB', 'ATTDEF', 'VIEWPORT', 'ENDSEC', 'EOF'];

const binaryMark = 'AutoCAD Binary DXF';
const binaryProblem = 'Este DXF é binário. Salve-o como DXF em texto (ASCII) e importe de novo.';
const cutOffProblem =
  'O arquivo DXF está incompleto: o fim do desenho falta. Nada foi importado; copie ou exporte o arquivo de novo.';

export function isUtmZoneLabel(zone: string): boolean {
  return /^([1-9]|0[1-9]|[1-5]\d|60)[NS]$/.test(zone);
}

/**
 * The drawing of an ASCII DXF text whose coordinates are UTM in the given zone, in metres unless only a smaller unit
 * puts them on a survey's ground. Throws when the zone is none.
 */
export function readDxf(text: string, zone: string): DxfImport {
  if (!isUtmZoneLabel(zone)) throw new RangeError(`No UTM zone: ${zone}`);
  const empty = createEmptyDrawing();
  const refuse = (problem: string) => ({ drawing: empty, entityCount: 0, zone, leftOut: [], problem });
  if (text.startsWith(binaryMark)) return refuse(binaryProblem);
  const layers = createLayerMap(empty.layers);
  const entities: CadEntity[] = [];
  const leftOut = new Set<string>();
  const locator = createLocator(zone);
  const readRecord = createEntityReader(
    locator,
    (type, record, vertices, more) => {
      const id = newId(type === 'point' ? 'pt' : 'e');
      entities.push({ id, type, layerId: layers.find(record), vertices, ...more });
    },
    (what) => leftOut.add(what),
  );
  const { complete, unreadableGroups } = scanDxfEntities(text, readRecord);
  // The scanner doesn't hand over the section's end, which also ends an outline without its SEQEND.
  readRecord({ type: 'ENDSEC', codes: [] });
  if (!complete && text.includes('SECTION')) return refuse(cutOffProblem);
  if (unreadableGroups > 0) leftOut.add('trechos ilegíveis');
  return {
    drawing: { ...empty, layers: [...empty.layers, ...layers.added], entities },
    entityCount: entities.length,
    zone,
    leftOut: [...leftOut],
    unit: locator.unit()?.name,
  };
}

/** A coordinate is no number: this costs its own figure, not the whole drawing. */
class PlacelessError extends Error {}
const placeless = 'objetos com coordenadas ilegíveis';

type AddEntity = (
  type: CadEntity['type'],
  record: DxfRecord,
  vertices: CadVertex[],
  more?: Partial<CadEntity>,
) => void;

/** Puts the drawing's coordinates on the earth. Those that are too large for metres tell its unit. */
function createLocator(zone: string) {
  let unit: DrawingUnit | undefined;
  const metresAt = (e: number, n: number) => {
    const found = findUnitOfPlace({ x: e, y: n });
    unit ??= found;
    return found?.metres ?? 1;
  };
  const locate = ({ e, n }: PlaneVertex, name?: string): CadVertex => {
    const metres = metresAt(e, n);
    const { lat, lon } = utmToLatLon(e * metres, n * metres, zone);
    if (!Number.isFinite(lat) || !Number.isFinite(lon)) throw new PlacelessError(`${e} ${n}`);
    return { lat, lon, zone, source: 'file', id: newId('v'), ...(name && { name }) };
  };
  return {
    locateAll: (places: readonly PlaneVertex[]) => places.map((place) => locate(place)),
    /** The place in groups xCode and xCode + 10. */
    locateGroup: (record: DxfRecord, xCode = 10, name?: string) =>
      locate({ e: dxfGroupNumber(record, xCode), n: dxfGroupNumber(record, xCode + 10) }, name),
    /** The height of a text or the radius of a circle, in metres. */
    readLengthM: (record: DxfRecord, fallback: number) =>
      dxfGroupNumber(record, 40, fallback) * metresAt(dxfGroupNumber(record, 10), dxfGroupNumber(record, 20)),
    /** Known once the places were read; none for metres. */
    unit: () => unit,
  };
}

/** Takes the records one after the other: the vertices of older outlines are records of their own. */
function createEntityReader(
  { locateAll, locateGroup, readLengthM }: ReturnType<typeof createLocator>,
  add: AddEntity,
  leaveOut: (what: string) => void,
): (record: DxfRecord) => void {
  let polyline: { record: DxfRecord; vertices: OutlineVertex[] } | undefined;

  const addOutline = (record: DxfRecord, outline: readonly OutlineVertex[]) => {
    if (outline.length < 2) return;
    const isMarkedClosed = isClosed(record);
    const arc = isMarkedClosed ? undefined : findWrittenArc(outline);
    if (arc) return add('arc', record, locateAll(arc));
    const vertices = locateAll(divideArcs(outline, isMarkedClosed));
    const returns = endsWhereItBegan(vertices);
    const closed = isMarkedClosed || returns;
    const corners = returns ? vertices.slice(0, -1) : vertices;
    add(closed ? 'polygon' : 'polyline', record, corners, { closed });
  };

  const readText = (record: DxfRecord) => {
    const heightM = readLengthM(record, usualTextHeightM);
    add('text', record, [locateGroup(record)], {
      text: readDxfText(record).trim(),
      textHeightM: isLength(heightM) ? heightM : usualTextHeightM,
    });
  };

  const readers: Record<string, (record: DxfRecord) => void> = {
    POLYLINE(record) {
      const isMesh = (dxfGroupNumber(record, 70) & polylineFlags.mesh) !== 0;
      if (isMesh) leaveOut(otherObjects);
      else polyline = { record, vertices: [] };
    },
    SEQEND() {},
    LWPOLYLINE: (record) => addOutline(record, listOutlineVertices(record)),
    LINE: (record) => add('line', record, [locateGroup(record), locateGroup(record, 11)]),
    POINT: (record) => add('point', record, [locateGroup(record, 10, readDxfText(record).trim())]),
    CIRCLE(record) {
      const radiusM = readLengthM(record, 1);
      if (isLength(radiusM)) add('circle', record, [locateGroup(record)], { radiusM });
      else leaveOut(withoutRadius);
    },
    ARC(record) {
      if (!isLength(dxfGroupNumber(record, 40, 1))) return leaveOut(withoutRadius);
      add('arc', record, locateAll(listArcPoints(record)));
    },
    TEXT: readText,
    MTEXT: readText,
  };

  const guard = (read: () => void) => {
    try {
      read();
    } catch (error) {
      if (!(error instanceof PlacelessError)) throw error;
      leaveOut(placeless);
    }
  };
  return (record) => {
    const { type } = record;
    if (type === 'VERTEX') {
      if (!(dxfGroupNumber(record, 70) & splineFrameFlag)) polyline?.vertices.push(readVertex(record));
      return;
    }
    const ended = polyline;
    polyline = undefined;
    if (ended) guard(() => addOutline(ended.record, ended.vertices));
    const isOnSheet = dxfGroupNumber(record, 67) !== 0;
    if (isOnSheet || silentTypes.includes(type)) return;
    const read = Object.hasOwn(readers, type) ? readers[type] : undefined;
    if (read) guard(() => read(record));
    else leaveOut((Object.hasOwn(unreadTypes, type) && unreadTypes[type]) || otherObjects);
  };
}

/** Layers of the file by name: those that every drawing has, and new ones in the order in which they are met. */
function createLayerMap(known: readonly CadLayer[]) {
  const ids = new Map<string, string>();
  const added: CadLayer[] = [];
  const find = (record: DxfRecord): string => {
    const name = decodeCadText(dxfGroupText(record, 8, '0')) || '0';
    const key = name.toLowerCase();
    let id = ids.get(key);
    if (id === undefined) {
      const met = ids.size;
      id = known.find((layer) => layer.name.toLowerCase() === key)?.id;
      if (id === undefined) {
        id = `imp_${met}`;
        const color = valueAround(dxfImportLayerPalette, met);
        added.push({ id, name, color, visible: true, locked: false });
      }
      ids.set(key, id);
    }
    return id;
  };
  return { added, find };
}

/** Many programs close an outline by repeating its first vertex, without the mark. */
function endsWhereItBegan(vertices: readonly CadVertex[]): boolean {
  const [first, last] = [vertices[0], vertices.at(-1)];
  const sameDeg = 1e-8;
  return (
    first !== undefined &&
    last !== undefined &&
    vertices.length > 3 &&
    Math.abs(first.lat - last.lat) < sameDeg &&
    Math.abs(first.lon - last.lon) < sameDeg
  );
}

const withoutRadius = 'círculos e arcos sem raio';
const usualTextHeightM = 2;
const isLength = (metres: number) => metres > 0 && Number.isFinite(metres);

const isClosed = (record: DxfRecord) => (dxfGroupNumber(record, 70) & polylineFlags.closed) !== 0;
