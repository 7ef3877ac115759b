import { cleanMtext, readDxfAttribute, readDxfRemark, readDxfText } from '../../core/drawing/cadText';
import { readDxfHeaderUnit } from '../../core/drawing/drawingUnits';
import {
  type DxfGroup,
  type DxfRecord,
  dxfGroupText,
  polylineFlags,
  readDxfNumber,
  splineFrameFlag,
} from '../../core/drawing/dxfRecords';
import { scanDxfEntities } from '../../core/drawing/dxfScanner';
import { type CadAttribute, readMarker, readRemark } from './cadAttributes';
import {
  type CadDrawing,
  type CadPart,
  type CadPoint,
  hidePart,
  joinParts,
  placeText,
  readAttachment,
  straightenArc,
} from './cadRecords';
import { listSplinePoints } from './splinePoints';

/** Throws a DamagedDxfError for a binary or damaged file. */
export function extractDxfDrawing(text: string): CadDrawing {
  if (text.includes('\0')) throw new DamagedDxfError('binary content');
  const parts: CadPart[] = [];
  let open: OpenEntity | undefined;
  const closeOpen = () => {
    if (open) parts.push(open.isHidden ? hidePart(closeEntity(open)) : closeEntity(open));
  };
  const readRecord = (record: DxfRecord, isHidden: boolean) => {
    refuseLostEntity(record, readTypes);
    if (continueEntity(open, record, isHidden)) return;
    closeOpen();
    open = openEntity(record, isHidden);
    if (!open) parts.push(isHidden ? hidePart(readEntity(record)) : readEntity(record));
  };
  const scan = scanDxfEntities(text, readRecord);
  closeOpen();
  if (!scan.complete || scan.unreadableGroups > 0) throw new DamagedDxfError('broken groups');
  return { ...joinParts(parts), headerUnit: readDxfHeaderUnit(text) };
}

// --- Entities of several records ---

/** An entity that goes on in the records behind its own: vertices or attributes. */
type OpenEntity = { isHidden: boolean } & (
  | { type: 'POLYLINE'; vertices: CadPoint[]; closed: boolean; isDrawn: boolean }
  | { type: 'INSERT'; point: CadPoint; attributes: CadAttribute[] }
);

/** None for an entity that stands in a single record, and for a block without a place or on a sheet of paper. */
function openEntity(record: DxfRecord, isHidden: boolean): OpenEntity | undefined {
  if (record.type === 'POLYLINE') {
    const isMesh = (readFlags(record) & polylineFlags.mesh) !== 0;
    return {
      type: 'POLYLINE',
      vertices: [],
      closed: isClosed(record),
      isDrawn: !isMesh && !isInPaperSpace(record),
      isHidden,
    };
  }
  if (record.type !== 'INSERT' || isInPaperSpace(record)) return undefined;
  const point = readPosition(record);
  return point && { type: 'INSERT', point, attributes: [], isHidden };
}

/** Adds a vertex or an attribute to its entity; false for a record that is none. */
function continueEntity(open: OpenEntity | undefined, record: DxfRecord, isHidden: boolean): boolean {
  if (record.type === 'VERTEX') {
    if (open?.type !== 'POLYLINE') throw new DamagedDxfError('vertex without polyline');
    const point = readPosition(record);
    if (point && !(readFlags(record) & splineFrameFlag)) {
      const bulge = readNumber(dxfGroupText(record, 42, '0'));
      open.vertices.push(bulge === 0 ? point : { ...point, bulge });
    }
    return true;
  }
  if (record.type !== 'ATTRIB' || open?.type !== 'INSERT') return false;
  open.attributes.push({ ...readDxfAttribute(record), isHidden });
  return true;
}

function closeEntity(open: OpenEntity): CadPart {
  if (open.type === 'INSERT') return readMarker(open.point, open.attributes);
  const { vertices, closed, isDrawn } = open;
  return isDrawn && vertices.length > 0 ? { polylines: [{ vertices, closed }] } : {};
}

// --- Entities of a single record ---

const entityReaders: Readonly<Record<string, (record: DxfRecord) => CadPart>> = {
  LWPOLYLINE(record) {
    const vertices = readOutline(record);
    return vertices.length > 0 ? { polylines: [{ vertices, closed: isClosed(record) }] } : {};
  },
  SPLINE(record) {
    const vertices = readSpline(record).map((place) => ({ ...place, bulge: 1 }));
    const closed = isClosed(record);
    return vertices.length >= 2 ? { splines: [{ vertices, closed }] } : {};
  },
  POINT(record) {
    const place = readPosition(record);
    return place ? { points: [place] } : {};
  },
  LINE(record) {
    const start = readPosition(record);
    const end = start && readPosition(record, 11);
    return end ? { polylines: [{ vertices: [start, end], closed: false }] } : {};
  },
  ARC(record) {
    const center = readPosition(record);
    if (!center) return {};
    const read = (code: number) => readNumber(dxfGroupText(record, code, '0'));
    return { arcs: [straightenArc(center, read(40), radians(read(50)), radians(read(51)))] };
  },
  TEXT: readText,
  MTEXT: readText,
  LEADER(record) {
    const list = (wanted: number) =>
      record.codes.flatMap(({ code, val }) => (code === wanted ? [readDxfNumber(val)] : []));
    const ys = list(20);
    const vertices = list(10).map((x, i) => ({ x, y: ys[i] ?? Number.NaN }));
    return vertices.length >= 2 ? { leaders: [{ vertices, closed: false }] } : {};
  },
  MULTILEADER: readMultileader,
  MLEADER: readMultileader,
};

const readTypes = [...Object.keys(entityReaders), 'POLYLINE', 'VERTEX', 'SEQEND', 'INSERT', 'ATTRIB'];

function readEntity(record: DxfRecord): CadPart {
  if (record.type === 'HATCH') return { hasHatches: true };
  if (isInPaperSpace(record)) return readPaper(record);
  return entityReaders[record.type]?.(record) ?? {};
}

const readPaper = (record: DxfRecord): CadPart => readRemark(readDxfRemark(record));

function readText(record: DxfRecord): CadPart {
  const place = readPosition(record);
  const content = readDxfText(record);
  return place && content !== '' ? { texts: [placeText(place, content, readTextLook(record, place))] } : {};
}

/** A text with its own arrow stands for the place that the arrow points at. */
function readMultileader({ codes }: DxfRecord): CadPart {
  const beginsLine = ({ code, val }: DxfGroup) => code === 304 && val.trim() === 'LEADER_LINE{';
  const text = codes.find((group) => group.code === 304 && !beginsLine(group))?.val ?? '';
  const line = codes.slice(codes.findIndex(beginsLine));
  const read = (code: number) => readDxfNumber(line.find((group) => group.code === code)?.val ?? '');
  const content = cleanMtext(text);
  return codes.some(beginsLine) && content !== '' ? { texts: [{ x: read(10), y: read(20), content }] } : {};
}

/**
 * A text's height and direction, and which part of it stands before its place. Group 71 tells that of a multi-line
 * text, whose direction mostly is a vector, group 72 of others, unless their second place was never computed.
 */
function readTextLook(record: DxfRecord, { x, y }: CadPoint) {
  const read = (code: number) => readDxfNumber(dxfGroupText(record, code, '0'));
  const [height, angle] = [read(40), radians(read(50))];
  if (record.type !== 'MTEXT') {
    const isComputed = read(11) !== x || read(21) !== y;
    return { height, angle, before: isComputed ? 0 : sharesBefore[read(72)] };
  }
  const direction = readPosition(record, 11);
  return {
    height,
    angle: direction ? Math.atan2(direction.y, direction.x) : angle,
    ...readAttachment(read(71)),
  };
}

/** By group 72: left, centre, right, aligned, middle. */
const sharesBefore = [0, 0.5, 1, 0, 0.5];

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Vertices of an LWPOLYLINE: each x is followed by its y, and by the bulge of a curved side. */
function readOutline(record: DxfRecord): CadPoint[] {
  const vertices: CadPoint[] = [];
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
      const bulge = readNumber(val);
      if (bulge !== 0) vertices.at(-1)!.bulge = bulge;
    }
  }
  if (x !== undefined) throw new DamagedDxfError('vertex without y');
  return vertices;
}

const listNumbers = ({ codes }: DxfRecord, wanted: number) =>
  codes.flatMap(({ code, val }) => (code === wanted ? [readNumber(val)] : []));

function readSpline(record: DxfRecord): readonly CadPoint[] {
  const listPlaces = (xCode: number) => {
    const [xs, ys, zs] = [xCode, xCode + 10, xCode + 20].map((code) => listNumbers(record, code)) as [
      number[],
      number[],
      number[],
    ];
    if (xs.length !== ys.length) throw new DamagedDxfError('half a position');
    return xs.map((x, i) => ({ x, y: ys[i]!, z: zs[i] }));
  };
  return listSplinePoints({
    degree: listNumbers(record, 71)[0] ?? 3,
    knots: listNumbers(record, 40),
    weights: listNumbers(record, 41),
    controlPoints: listPlaces(10),
    fitPoints: listPlaces(11),
  });
}

// --- What the groups of a record say ---

/** The point in groups xCode, xCode + 10 and xCode + 20; none when the entity has none. */
function readPosition(record: DxfRecord, xCode = 10): CadPoint | undefined {
  const values: (number | undefined)[] = [undefined, undefined, undefined];
  for (const { code, val } of record.codes) {
    // From here on the groups describe an object embedded in a text.
    if (code === 101) break;
    const axis = (code - xCode) / 10;
    if (axis !== 0 && axis !== 1 && axis !== 2) continue;
    if (values[axis] !== undefined) throw new DamagedDxfError('coordinate given twice');
    values[axis] = readNumber(val);
  }
  const [x, y, z] = values;
  if (x === undefined && y === undefined) return undefined;
  if (x === undefined || y === undefined) throw new DamagedDxfError('half a position');
  return { x, y, z };
}

function readNumber(val: string): number {
  const number = readDxfNumber(val);
  if (Number.isNaN(number)) throw new DamagedDxfError(`number ${val}`);
  return number;
}

const readFlags = (record: DxfRecord) => readNumber(dxfGroupText(record, 70, '0'));

const isInPaperSpace = (record: DxfRecord) => Number(dxfGroupText(record, 67, '0')) !== 0;

const isClosed = (record: DxfRecord) => (readFlags(record) & polylineFlags.closed) !== 0;

// --- Damage ---

/** Something shows that entities or vertices are lost: a damaged file must not pass for a smaller drawing. */
export class DamagedDxfError extends Error {}

/** Throws where an entity of a type that is read got lost: in the record before it, or as a type that doesn't exist. */
export function refuseLostEntity(record: DxfRecord, readTypes: readonly string[]): void {
  const { type } = record;
  if (hidesAnotherEntity(record, readTypes)) throw new DamagedDxfError(`entity lost in ${type}`);
  if (readTypes.some((known) => differInOneBit(known, type)))
    throw new DamagedDxfError(`entity type ${type}`);
}

/**
 * Whether the record holds a second entity whose first group is damaged. It then names two layers, and has the second
 * entity's type among its values.
 */
function hidesAnotherEntity({ codes }: DxfRecord, readTypes: readonly string[]): boolean {
  let layers = 0;
  for (const { code } of codes) if (code === 8) layers++;
  return layers > 1 && codes.some(({ val }) => readTypes.includes(val.trim()));
}

function differInOneBit(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let i = 0; i < a.length; i++) {
    const bits = a.charCodeAt(i) ^ b.charCodeAt(i);
    if (bits === 0) continue;
    if (difference !== 0 || (bits & (bits - 1)) !== 0) return false;
    difference = bits;
  }
  return difference !== 0;
}
