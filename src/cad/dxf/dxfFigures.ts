import { readDxfText } from '../../core/drawing/cadText';
import { arcSegments, circumcenter } from '../../core/drawing/drawingConstructions';
import { type DxfRecord, polylineFlags, readDxfNumber } from '../../core/drawing/dxfRecords';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { computeSideDistance } from '../../core/geometry/ringGeometry';
import type { PlaneVertex } from '../../core/records';

/** A record of a DXF file; that of an older outline is followed by its vertices, which are records of their own. */
export interface DxfObject {
  record: DxfRecord;
  vertices: readonly OutlineVertex[];
}

/** What an object draws, in the file's plane and unit. */
export type DxfFigure = { places: readonly PlaneVertex[] } & (
  | { type: 'outline'; isClosed: boolean }
  | { type: 'line' }
  | { type: 'arc' }
  | { type: 'point'; name: string }
  | { type: 'circle'; radius: number }
  /** Without a height where the file tells none. */
  | { type: 'text'; text: string; height?: number }
);

/** What is not read, in Portuguese. */
interface LeftOut {
  type: 'left out';
  what: string;
}

type Reading = DxfFigure | LeftOut | undefined;

const leaveOut = (what: string): LeftOut => ({ type: 'left out', what });
const otherObjects = leaveOut('outros objetos');
const withoutRadius = leaveOut('círculos e arcos sem raio');

const unreadTypes = new Map(
  Object.entries({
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
  }),
);

/** Parts of others, and frames that draw nothing. */
const silentTypes = ['SEQEND', 'ATTRIB', 'ATTDEF', 'VIEWPORT', 'ENDSEC', 'EOF'];

/** Of a circle that tells none. */
const usualRadius = 1;

const readers = new Map<string, (object: DxfObject) => Reading>(
  Object.entries({
    POLYLINE: ({ record, vertices }) =>
      hasFlag(record, polylineFlags.mesh) ? otherObjects : readOutline(record, vertices),
    LWPOLYLINE: ({ record }) => readOutline(record, listOutlineVertices(record)),
    LINE: ({ record }) => ({ type: 'line', places: [readPlace(record), readPlace(record, 11)] }),
    POINT: ({ record }) => ({
      type: 'point',
      places: [readPlace(record)],
      name: readDxfText(record).trim(),
    }),
    CIRCLE({ record }) {
      const radius = readLength(record, usualRadius);
      return radius === undefined ? withoutRadius : { type: 'circle', places: [readPlace(record)], radius };
    },
    ARC({ record }) {
      const radius = readLength(record, usualRadius);
      return radius === undefined ? withoutRadius : { type: 'arc', places: listArcPoints(record, radius) };
    },
    TEXT: readText,
    MTEXT: readText,
  } satisfies Record<string, (object: DxfObject) => Reading>),
);

/** The figure of an object, or what is missing without it; neither where nothing is drawn in the model. */
export function readDxfFigure(object: DxfObject): Reading {
  const { record } = object;
  const isOnSheet = dxfGroupNumber(record, 67) !== 0;
  if (isOnSheet || silentTypes.includes(record.type)) return undefined;
  const read = readers.get(record.type);
  if (read) return read(object);
  const what = unreadTypes.get(record.type);
  return what ? leaveOut(what) : otherObjects;
}

function readOutline(record: DxfRecord, vertices: readonly OutlineVertex[]): Reading {
  if (vertices.length < 2) return undefined;
  const isClosed = hasFlag(record, polylineFlags.closed);
  const arc = isClosed ? undefined : findWrittenArc(vertices);
  return arc
    ? { type: 'arc', places: arc }
    : { type: 'outline', places: divideArcs(vertices, isClosed), isClosed };
}

function readText({ record }: DxfObject): DxfFigure {
  return {
    type: 'text',
    places: [readPlace(record)],
    text: readDxfText(record).trim(),
    height: readLength(record),
  };
}

/** The place whose easting stands in the given group, and its northing in that ten further on. */
const readPlace = (record: DxfRecord, eastingCode = 10): PlaneVertex => ({
  e: dxfGroupNumber(record, eastingCode),
  n: dxfGroupNumber(record, eastingCode + 10),
});

/** A radius or the height of a text; nothing when what is written there is no length. */
function readLength(record: DxfRecord, fallback?: number): number | undefined {
  const length = dxfGroupNumber(record, 40, fallback);
  return length > 0 && Number.isFinite(length) ? length : undefined;
}

const hasFlag = (record: DxfRecord, flag: number) => (dxfGroupNumber(record, 70) & flag) !== 0;

/** A vertex with the bulge of the side that begins there: not 0 when that is an arc. */
export interface OutlineVertex extends PlaneVertex {
  bulge: number;
}

export const readVertex = (record: DxfRecord): OutlineVertex => ({
  e: dxfGroupNumber(record, 10),
  n: dxfGroupNumber(record, 20),
  bulge: dxfGroupNumber(record, 42),
});

/** Of an LWPOLYLINE: the groups of each vertex begin with its easting. */
export function listOutlineVertices({ codes }: DxfRecord): OutlineVertex[] {
  const vertices: OutlineVertex[] = [];
  let e: number | undefined;
  for (const { code, val } of codes) {
    if (code === 10) e = readDxfNumber(val);
    else if (code === 20 && e !== undefined) {
      vertices.push({ e, n: readDxfNumber(val), bulge: 0 });
      e = undefined;
    } else if (code === 42 && vertices.length > 0) vertices.at(-1)!.bulge = readDxfNumber(val);
  }
  return vertices;
}

/** So far a place can lie beside its arc when its coordinates were written to the millimetre. */
const writtenM = 0.003;

/** The start, middle and end of an outline that is an arc: this program writes one as so many equal chords. */
export function findWrittenArc(outline: readonly OutlineVertex[]): readonly PlaneVertex[] | undefined {
  const [start, second] = outline;
  const [middle, end] = [outline[arcSegments / 2], outline.at(-1)];
  if (outline.length !== arcSegments + 1 || !start || !second || !middle || !end) return undefined;
  const center = circumcenter(start, middle, end);
  if (!center) return undefined;
  const radius = computeSideDistance(center, start);
  const chord = computeSideDistance(start, second);
  const isSame = (a: number, b: number) => Math.abs(a - b) <= writtenM;
  const isOnArc = (vertex: OutlineVertex) =>
    !vertex.bulge && isSame(computeSideDistance(center, vertex), radius);
  const chords = sidesOf(outline).slice(0, -1);
  const isArc =
    outline.every(isOnArc) && chords.every(([from, to]) => isSame(computeSideDistance(from, to), chord));
  return isArc ? [start, middle, end] : undefined;
}

/** How far a chord may leave its arc before there are more of them: the area of a pivot must be right. */
const chordReachM = 0.01;
/** Only half circles of more than two kilometres need more, and drawings in millimetres, where it is far too fine. */
const mostChords = 500;

/** The vertices with those of the short chords that stand for arcs. */
export function divideArcs(outline: readonly OutlineVertex[], isClosed: boolean): readonly PlaneVertex[] {
  if (outline.every(({ bulge }) => !bulge)) return outline;
  return outline.flatMap((from, i) => {
    const to = isClosed || i + 1 < outline.length ? valueAround(outline, i + 1) : from;
    const length = computeSideDistance(from, to);
    if (!from.bulge || !length) return [from];
    // A bulge is the tangent of a quarter of the arc's angle.
    const halfSweep = 2 * Math.atan(from.bulge);
    const radius = length / 2 / Math.sin(Math.abs(halfSweep));
    // Half the angle of the widest chord that stays within reach of its arc.
    const widestHalfChord = Math.acos(Math.max(0, 1 - chordReachM / radius));
    const count = Math.min(mostChords, Math.ceil(Math.abs(halfSweep) / widestHalfChord));
    const direction = Math.atan2(to.n - from.n, to.e - from.e) - halfSweep;
    return Array.from({ length: count }, (_, k) => {
      const turn = (halfSweep * k) / count;
      const distance = (length * Math.sin(turn)) / Math.sin(halfSweep);
      return {
        e: from.e + distance * Math.cos(direction + turn),
        n: from.n + distance * Math.sin(direction + turn),
      };
    });
  });
}

/** Start, middle and end of an ARC, whose angles run counter-clockwise from east. */
export function listArcPoints(record: DxfRecord, radius: number): PlaneVertex[] {
  const e = dxfGroupNumber(record, 10);
  const n = dxfGroupNumber(record, 20);
  const start = dxfGroupNumber(record, 50);
  const end = dxfGroupNumber(record, 51);
  const middle = (start + (end > start ? end : end + 360)) / 2;
  return [start, middle, end].map((degrees) => {
    const angle = (degrees * Math.PI) / 180;
    return { e: e + radius * Math.cos(angle), n: n + radius * Math.sin(angle) };
  });
}

/** NaN when the group holds no number, which no position can be made of. */
export function dxfGroupNumber(record: DxfRecord, code: number, fallback = 0): number {
  const group = record.codes.find((candidate) => candidate.code === code);
  return group ? readDxfNumber(group.val) : fallback;
}
