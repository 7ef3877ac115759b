import { cleanMtext, decodeCadText } from '../core/cadText';
import { type CadAttribute, isPlausibleVertexName, readCadAttributes } from './cadAttributes';
import { type CadDrawing, type CadPoint, type CadPolyline, placeText, straightenArc } from './cadRecords';
import { listSplinePoints } from './splinePoints';

/** What is read of the decoder's database. */
export interface DwgDatabase {
  entities: DwgEntity[];
  header?: { INSUNITS?: number };
  tables?: { BLOCK_RECORD?: { entries: { name: string; handle: string }[] } };
}

export type DwgPosition = Partial<CadPoint> | null;

/** The fields of all kinds of entity that are read here. */
interface DwgEntity {
  type: string;
  /** Hexadecimal. */
  handle?: string;
  isInPaperSpace?: boolean;
  /** Handle of the block, so also of the layout, that holds the entity. */
  ownerBlockRecordSoftId?: string;
  vertices?: DwgPosition[];
  elevation?: number;
  flag?: number;
  startPoint?: DwgPosition;
  endPoint?: DwgPosition;
  position?: DwgPosition;
  center?: DwgPosition;
  radius?: number;
  /** Radians, as the end angle. */
  startAngle?: number;
  endAngle?: number;
  extrusionDirection?: DwgPosition;
  degree?: number;
  knots?: number[];
  weights?: number[];
  controlPoints?: DwgPosition[];
  fitPoints?: DwgPosition[];
  insertionPoint?: DwgPosition;
  text?: string | { text?: string; startPoint?: DwgPosition; insertionPoint?: DwgPosition };
  textHeight?: number;
  /** Radians. */
  rotation?: number;
  /** Of a multi-line text, row by row from 1: where it is held. */
  attachmentPoint?: number;
  tag?: string;
  attribs?: DwgEntity[];
}

const closedFlag = 1;
/** Lightweight polylines keep theirs here in the file: their 1 says that a direction follows, as after mirroring. */
const lightweightClosedFlag = 512;

export function extractDwgDrawing(database: DwgDatabase): CadDrawing {
  const drawing: CadDrawing = {
    polylines: [],
    points: [],
    texts: [],
    inserts: [],
    arcs: [],
    splines: [],
    headerUnit: database.header?.INSUNITS,
  };
  const paperSpaces = new Set(
    database.tables?.BLOCK_RECORD?.entries
      .filter(({ name }) => /^\*paper_space/i.test(name))
      .map(({ handle }) => handle),
  );
  let isInPaperSpace = false;
  for (const entity of database.entities) {
    // Attributes follow their block reference and belong to it, not to a layout.
    if (entity.type !== 'ATTRIB' || entity.isInPaperSpace) {
      isInPaperSpace = entity.isInPaperSpace || paperSpaces.has(entity.ownerBlockRecordSoftId ?? '');
    }
    if (!isInPaperSpace) entityReaders.get(entity.type)?.(placeEntity(entity), drawing);
  }
  return drawing;
}

/** Entities with positions in a plane of their own. Once mirrored, that plane is seen from below. */
const planarTypes = ['LWPOLYLINE', 'POLYLINE2D', 'ARC', 'TEXT', 'INSERT'];

const turnOver = (position: DwgPosition | undefined): DwgPosition | undefined =>
  position && {
    ...position,
    x: position.x && -position.x,
    z: position.z && -position.z,
    bulge: position.bulge && -position.bulge,
  };

/** An entity that may be seen from below, as the drawing shows it: x runs eastwards. */
function placeEntity(entity: DwgEntity): DwgEntity {
  if (!planarTypes.includes(entity.type) || !((entity.extrusionDirection?.z ?? 1) < 0)) return entity;
  const { vertices, elevation, startPoint, center, insertionPoint, startAngle, endAngle } = entity;
  return {
    ...entity,
    vertices: vertices?.map((vertex) => turnOver(vertex) ?? null),
    elevation: elevation && -elevation,
    startPoint: turnOver(startPoint),
    center: turnOver(center),
    insertionPoint: turnOver(insertionPoint),
    startAngle: endAngle === undefined ? undefined : Math.PI - endAngle,
    endAngle: startAngle === undefined ? undefined : Math.PI - startAngle,
  };
}

type EntityReader = (entity: DwgEntity, drawing: CadDrawing) => void;

/** Older outlines may have a height at each vertex. */
const readOldPolyline: EntityReader = ({ vertices, elevation, flag = 0 }, drawing) =>
  addPolyline(drawing, {
    vertices: readPoints(vertices).map((vertex) => ({ ...vertex, z: vertex.z || elevation })),
    closed: (flag & closedFlag) !== 0,
  });

/** `before` is the part of the text that stands before its place. */
function addText(entity: DwgEntity, drawing: CadDrawing, content: string, before: number): void {
  const [point] = readPoints([entity.insertionPoint ?? entity.startPoint]);
  const { textHeight: height, rotation: angle } = entity;
  if (point && content !== '') drawing.texts.push(placeText(point, content, { height, angle, before }));
}

const writtenText = ({ text }: DwgEntity) => (typeof text === 'string' ? text : '');

const entityReaders = new Map<string, EntityReader>([
  [
    'LWPOLYLINE',
    ({ vertices, elevation, flag = 0 }, drawing) =>
      addPolyline(drawing, {
        vertices: readPoints(vertices).map((vertex) => ({ ...vertex, z: elevation })),
        closed: (flag & lightweightClosedFlag) !== 0,
      }),
  ],
  ['POLYLINE2D', readOldPolyline],
  ['POLYLINE3D', readOldPolyline],
  [
    'LINE',
    ({ startPoint, endPoint }, { polylines }) => {
      const vertices = readPoints([startPoint, endPoint]);
      if (vertices.length === 2) polylines.push({ vertices, closed: false });
    },
  ],
  [
    'ARC',
    ({ center, radius, startAngle, endAngle }, { arcs }) => {
      const [place] = readPoints([center]);
      if (!place || radius === undefined || startAngle === undefined || endAngle === undefined) return;
      arcs?.push(straightenArc(place, radius, startAngle, endAngle));
    },
  ],
  [
    'SPLINE',
    ({ degree = 3, knots = [], weights, ...entity }, { splines }) => {
      const [controlPoints, fitPoints] = [readPoints(entity.controlPoints), readPoints(entity.fitPoints)];
      const vertices = listSplinePoints({ degree, knots, weights, controlPoints, fitPoints });
      if (vertices.length < 2) return;
      splines?.push({ vertices: vertices.map((place) => ({ ...place, bulge: 1 })), closed: false });
    },
  ],
  [
    'HATCH',
    (_, drawing) => {
      drawing.hasHatches = true;
    },
  ],
  ['POINT', ({ position }, { points }) => points.push(...readPoints([position]))],
  ['TEXT', (entity, drawing) => addText(entity, drawing, decodeCadText(writtenText(entity)), 0)],
  [
    'MTEXT',
    (entity, drawing) => {
      const column = ((entity.attachmentPoint ?? 1) - 1) % 3;
      addText(entity, drawing, cleanMtext(writtenText(entity)), column / 2);
    },
  ],
  [
    'INSERT',
    ({ insertionPoint, attribs }, { inserts }) => {
      const [point] = readPoints([insertionPoint]);
      const attributes = (attribs ?? []).map(readDwgAttribute).filter((found) => found !== undefined);
      if (point) inserts.push(readCadAttributes(point, attributes));
    },
  ],
  [
    'ATTRIB',
    (entity, { texts }) => {
      const { point, value } = readDwgAttribute(entity) ?? {};
      if (point && value && isPlausibleVertexName(value))
        texts.push({ x: point.x, y: point.y, content: value });
    },
  ],
]);

function addPolyline(drawing: CadDrawing, polyline: CadPolyline): void {
  if (polyline.vertices.length > 0) drawing.polylines.push(polyline);
}

/** The positions whose x and y are numbers. */
function readPoints(positions: (DwgPosition | undefined)[] = []): CadPoint[] {
  return positions.flatMap((position) => {
    const { x, y, z, bulge } = position ?? {};
    return typeof x === 'number' && typeof y === 'number' ? [{ x, y, z, ...(bulge && { bulge }) }] : [];
  });
}

/** The text and its position stand in the attribute itself or in a record inside it. */
function readDwgAttribute(entity: DwgEntity): (CadAttribute & { point?: CadPoint }) | undefined {
  const inner = typeof entity.text === 'string' ? { text: entity.text } : entity.text;
  const value = decodeCadText(inner?.text ?? '').trim();
  if (!value) return undefined;
  const [point] = readPoints([entity.insertionPoint ?? inner?.insertionPoint ?? inner?.startPoint]);
  return { tag: (entity.tag ?? '').toUpperCase(), value, point };
}
