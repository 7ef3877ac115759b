/*
 * Reads DXF text into a CadDrawing and refuses a damaged file as a whole. scanDxfEntities hands
 * records to readRecord; entities of one record go through the simpleEntities map, while POLYLINE
 * and INSERT stay open in local state until endSequence stores them, so the order of records
 * matters. The helpers throw DamagedDxfError on half positions and unreadable numbers, which
 * getDxfDrawing translates for the user. parseDxfDrawing converts the result in a separate step.
 */
import { readDxfText } from '../core/cadText';
import { readDxfHeaderUnit } from '../core/drawingUnits';
import {
  type DxfRecord,
  dxfGroupText,
  polylineFlags,
  readDxfNumber,
  scanDxfEntities,
  splineFrameFlag,
} from '../core/dxfScanner';
import { type CadAttribute, readCadAttributes } from './cadAttributes';
import { convertCadDrawing } from './cadDrawing';
import { type CadDrawing, type CadPoint, placeText, straightenArc } from './cadRecords';
import { type ImportOptions, ImportParseError, type ImportResult } from './results';
import { listSplinePoints } from './splinePoints';

/** Throws an ImportParseError for a binary or damaged file. */
export function getDxfDrawing(text: string): CadDrawing {
  try {
    return extractDxfDrawing(text);
  } catch (error) {
    // Other errors pass unchanged, so a programming mistake is not reported as a damaged file.
    if (!(error instanceof DamagedDxfError)) throw error;
    throw new ImportParseError(
      'CORRUPT_FILE',
      'Não foi possível ler o arquivo DXF. Verifique se ele está íntegro (formato ASCII).',
    );
  }
}

export function parseDxfDrawing(drawing: CadDrawing, options: ImportOptions = {}): ImportResult {
  return convertCadDrawing(drawing, 'dxf', options);
}

class DamagedDxfError extends Error {}

/**
 * A damaged file must not pass for a smaller drawing: whatever shows that entities or vertices are lost
 * stops the reading.
 */
function extractDxfDrawing(text: string): CadDrawing {
  // An ASCII DXF holds no NUL characters, so one is enough to refuse the text before scanning.
  if (text.includes('\0')) throw new DamagedDxfError('binary content');
  const drawing: ReadDrawing = { polylines: [], points: [], texts: [], inserts: [], arcs: [], splines: [] };
  const otherTypes = new Set<string>();
  /** The POLYLINE whose VERTEX records are being read. */
  let polyline: { vertices: CadPoint[]; closed: boolean; skipped: boolean } | undefined;
  /** The INSERT whose ATTRIB records are being read. */
  let insert: { point: CadPoint; attributes: CadAttribute[] } | undefined;

  // Stores whatever sequence is open and resets both variables. It runs before each record that
  // does not continue a sequence, so a missing SEQEND does no harm. A polyline without vertices is
  // dropped.
  const endSequence = () => {
    if (polyline && !polyline.skipped && polyline.vertices.length > 0) {
      drawing.polylines.push({ vertices: polyline.vertices, closed: polyline.closed });
    }
    if (insert) drawing.inserts.push(readCadAttributes(insert.point, insert.attributes));
    polyline = undefined;
    insert = undefined;
  };

  const readRecord = (record: DxfRecord) => {
    if (hidesAnotherEntity(record)) throw new DamagedDxfError(`entity lost in ${record.type}`);
    if (record.type === 'VERTEX') {
      if (!polyline) throw new DamagedDxfError('vertex without polyline');
      const point = readPosition(record);
      if (point && !(readFlags(record) & splineFrameFlag)) {
        polyline.vertices.push({ ...point, ...readBulge(dxfGroupText(record, 42, '0')) });
      }
      return;
    }
    // After an INSERT in paper space or without a position, `insert` is unset. Its ATTRIB records
    // then fall through and, having no reader in simpleEntities, give nothing.
    if (record.type === 'ATTRIB' && insert) {
      insert.attributes.push(readAttribute(record));
      return;
    }
    endSequence();

    const isInPaperSpace = Number(dxfGroupText(record, 67, '0')) !== 0;
    if (record.type === 'INSERT') {
      const point = isInPaperSpace ? undefined : readPosition(record);
      if (point) insert = { point, attributes: [] };
    } else if (record.type === 'POLYLINE') {
      const flags = readFlags(record);
      // A skipped polyline is opened all the same: its vertices need an owner, or they would count
      // as damage. endSequence drops it later.
      polyline = {
        vertices: [],
        closed: isClosed(record),
        skipped: isInPaperSpace || (flags & polylineFlags.mesh) !== 0,
      };
    } else if (readTypes.includes(record.type)) {
      if (!isInPaperSpace) simpleEntities.get(record.type)?.(record, drawing);
    } else if (record.type === 'HATCH') {
      drawing.hasHatches = true;
    } else if (!otherTypes.has(record.type)) {
      // One flipped bit turns LINE into LIND, which would otherwise pass as an unknown type and
      // lose the entity silently. Types that pass are remembered, so the comparison runs once for
      // each name.
      if (readTypes.some((type) => differInOneBit(type, record.type))) {
        throw new DamagedDxfError(`entity type ${record.type}`);
      }
      otherTypes.add(record.type);
    }
  };

  const scan = scanDxfEntities(text, readRecord);
  // The last sequence may have no record after it to close it.
  endSequence();
  if (!scan.complete || scan.unreadableGroups > 0) throw new DamagedDxfError('broken groups');
  return { ...drawing, headerUnit: readDxfHeaderUnit(text) };
}

type Extras = 'incomplete' | 'hasHatches' | 'headerUnit';
type ReadDrawing = Required<Omit<CadDrawing, Extras>> & Pick<CadDrawing, Extras>;

type EntityReader = (record: DxfRecord, drawing: ReadDrawing) => void;

/** For what stands at one place, which some damaged records lack. */
const placed =
  (read: (record: DxfRecord, drawing: ReadDrawing, place: CadPoint) => void): EntityReader =>
  (record, drawing) => {
    const place = readPosition(record);
    if (place) read(record, drawing, place);
  };

const readText = placed((record, { texts }, place) => {
  const content = readDxfText(record);
  if (content !== '') texts.push(placeText(place, content, readTextLook(record, place)));
});

/** Entities of a single record. */
const simpleEntities = new Map<string, EntityReader>([
  [
    'LWPOLYLINE',
    (record, { polylines }) => {
      const vertices = readOutline(record);
      if (vertices.length > 0) polylines.push({ vertices, closed: isClosed(record) });
    },
  ],
  [
    'SPLINE',
    (record, { splines }) => {
      const vertices = readSpline(record).map((place) => ({ ...place, bulge: 1 }));
      const closed = isClosed(record);
      if (vertices.length >= 2) splines.push({ vertices, closed });
    },
  ],
  ['POINT', placed((_, { points }, place) => points.push(place))],
  [
    'LINE',
    placed((record, { polylines }, place) => {
      // The end stands in groups 11, 21 and 31. A line without one is left out.
      const end = readPosition(record, 11);
      if (end) polylines.push({ vertices: [place, end], closed: false });
    }),
  ],
  [
    'ARC',
    placed((record, { arcs }, place) => {
      // An absent radius or angle counts as 0, but an unreadable one throws.
      const read = (code: number) => readNumber(dxfGroupText(record, code, '0'));
      arcs.push(straightenArc(place, read(40), radians(read(50)), radians(read(51))));
    }),
  ],
  ['TEXT', readText],
  ['MTEXT', readText],
]);

/**
 * Also the names that the checks for swallowed entities and flipped bits compare with, so a type
 * added to simpleEntities is covered by both.
 */
const readTypes = [...simpleEntities.keys(), 'POLYLINE', 'VERTEX', 'SEQEND', 'INSERT', 'ATTRIB'];

/**
 * A text's height and direction, and which part of it stands before its place. Group 71 tells that of a multi-line
 * text, group 72 of others, unless their second place was never computed.
 */
function readTextLook(record: DxfRecord, { x, y }: CadPoint) {
  const read = (code: number) => Number(dxfGroupText(record, code, '0'));
  // If groups 11 and 21 differ from the place, the place is already the left start and nothing
  // stands before it. If they agree, group 72 decides: 1 gives 0.5 and 2 gives 1. For MTEXT, a
  // group 71 of 5 gives (5 - 1) % 3 = 1, so 0.5; an absent one gives -1, which is raised to 0.
  const isComputed = read(11) !== x || read(21) !== y;
  const column = record.type === 'MTEXT' ? (read(71) - 1) % 3 : isComputed ? 0 : textColumns[read(72)];
  return { height: read(40), angle: radians(read(50)), before: Math.max(0, column ?? 0) / 2 };
}

/** By group 72: left, centre, right, aligned, middle. */
const textColumns = [0, 1, 2, 0, 1];

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/**
 * Spreading or assigning undefined adds nothing, so a straight side gets no bulge field.
 */
const readBulge = (val: string) => {
  const bulge = readNumber(val);
  return bulge === 0 ? undefined : { bulge };
};

/** Vertices of an LWPOLYLINE: each x is followed by its y, and by the bulge of a curved side. */
function readOutline(record: DxfRecord): CadPoint[] {
  const vertices: CadPoint[] = [];
  // One elevation holds for the whole outline; without group 38, z stays undefined.
  const elevationGroup = record.codes.find(({ code }) => code === 38);
  const elevation = elevationGroup && readNumber(elevationGroup.val);
  let x: number | undefined;
  for (const { code, val } of record.codes) {
    if (code === 10) {
      if (x !== undefined) throw new DamagedDxfError('vertex without y');
      x = readNumber(val);
    } else if (code === 20) {
      if (x === undefined) throw new DamagedDxfError('vertex without x');
      vertices.push({ x, y: readNumber(val), z: elevation });
      x = undefined;
    } else if (code === 42 && vertices.length > 0) {
      // The bulge belongs to the vertex completed last; one that comes before any vertex is
      // ignored.
      Object.assign(vertices.at(-1)!, readBulge(val));
    }
  }
  if (x !== undefined) throw new DamagedDxfError('vertex without y');
  return vertices;
}

function readSpline({ codes }: DxfRecord): readonly CadPoint[] {
  const listNumbers = (wanted: number) =>
    codes.flatMap(({ code, val }) => (code === wanted ? [readNumber(val)] : []));
  // Coordinates are paired by index, so one lost y would shift all later points; unequal counts
  // therefore throw. A missing z merely stays undefined.
  const listPlaces = (xCode: number) => {
    const [xs, ys, zs] = [listNumbers(xCode), listNumbers(xCode + 10), listNumbers(xCode + 20)];
    if (xs.length !== ys.length) throw new DamagedDxfError('half a position');
    return xs.map((x, i) => ({ x, y: ys[i]!, z: zs[i] }));
  };
  return listSplinePoints({
    degree: listNumbers(71)[0] ?? 3,
    knots: listNumbers(40),
    weights: listNumbers(41),
    controlPoints: listPlaces(10),
    fitPoints: listPlaces(11),
  });
}

/** The point in groups xCode, xCode + 10 and xCode + 20; none when the entity has none. */
function readPosition(record: DxfRecord, xCode = 10): CadPoint | undefined {
  const values: (number | undefined)[] = [undefined, undefined, undefined];
  for (const { code, val } of record.codes) {
    // From here on the groups describe an object embedded in a text.
    if (code === 101) break;
    // With xCode 11, groups 11, 21 and 31 give 0, 1 and 2, while group 10 gives -0.1 and is passed
    // over.
    const axis = (code - xCode) / 10;
    if (axis !== 0 && axis !== 1 && axis !== 2) continue;
    if (values[axis] !== undefined) throw new DamagedDxfError('coordinate given twice');
    values[axis] = readNumber(val);
  }
  const [x, y, z] = values;
  // A lone z counts as no position, whereas x without y, or y without x, is damage.
  if (x === undefined && y === undefined) return undefined;
  if (x === undefined || y === undefined) throw new DamagedDxfError('half a position');
  return { x, y, z };
}

/**
 * Turns NaN into an exception, so that no unreadable coordinate gets into the drawing.
 */
function readNumber(val: string): number {
  const number = readDxfNumber(val);
  if (Number.isNaN(number)) throw new DamagedDxfError(`number ${val}`);
  return number;
}

const readFlags = (record: DxfRecord) => readNumber(dxfGroupText(record, 70, '0'));

const isClosed = (record: DxfRecord) => (readFlags(record) & polylineFlags.closed) !== 0;

/** The first value and the last tag count: embedded texts repeat the groups. */
function readAttribute(record: DxfRecord): CadAttribute {
  return {
    tag: record.codes.findLast(({ code }) => code === 2)?.val ?? '',
    value: dxfGroupText(record, 1),
  };
}

/**
 * Whether the record holds a second entity whose first group is damaged. It then names two layers, and has the second
 * entity's type among its values.
 */
function hidesAnotherEntity(record: DxfRecord): boolean {
  let layers = 0;
  for (const { code } of record.codes) if (code === 8) layers++;
  // Both signs are needed: a text may well read "LINE", but its record then names a single layer.
  return layers > 1 && record.codes.some(({ val }) => readTypes.includes(val.trim()));
}

function differInOneBit(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let i = 0; i < a.length; i++) {
    const bits = a.charCodeAt(i) ^ b.charCodeAt(i);
    if (bits === 0) continue;
    // `bits & (bits - 1)` is zero only for a single set bit: E against D differs by 1 and passes,
    // E against F differs by 3 and gives 2. A second differing character also fails.
    if (difference !== 0 || (bits & (bits - 1)) !== 0) return false;
    difference = bits;
  }
  return difference !== 0;
}
