import { readDxfText } from '../../core/cadText';
import { type DxfRecord, polylineFlags } from '../../core/dxfRecords';
import type { PlaneVertex } from '../../core/ringGeometry';
import {
  divideArcs,
  dxfGroupNumber,
  findWrittenArc,
  listArcPoints,
  listOutlineVertices,
  type OutlineVertex,
} from './dxfOutlines';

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
