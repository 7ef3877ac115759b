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
/** Lightweight polylines keep theirs here in the file. */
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
    if (!isInPaperSpace) readEntity(placeEntity(entity), drawing);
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

function readEntity(entity: DwgEntity, drawing: CadDrawing): void {
  switch (entity.type) {
    case 'LWPOLYLINE':
      addPolyline(drawing, {
        vertices: readPoints(entity.vertices).map((vertex) => ({ ...vertex, z: entity.elevation })),
        closed: ((entity.flag ?? 0) & (closedFlag | lightweightClosedFlag)) !== 0,
      });
      break;
    case 'POLYLINE2D':
    case 'POLYLINE3D':
      addPolyline(drawing, {
        vertices: readPoints(entity.vertices).map((vertex) => ({
          ...vertex,
          z: vertex.z || entity.elevation,
        })),
        closed: ((entity.flag ?? 0) & closedFlag) !== 0,
      });
      break;
    case 'LINE': {
      const vertices = readPoints([entity.startPoint, entity.endPoint]);
      if (vertices.length === 2) drawing.polylines.push({ vertices, closed: false });
      break;
    }
    case 'ARC': {
      const [center] = readPoints([entity.center]);
      const { radius, startAngle, endAngle } = entity;
      if (!center || radius === undefined || startAngle === undefined || endAngle === undefined) break;
      drawing.arcs?.push(straightenArc(center, radius, startAngle, endAngle));
      break;
    }
    case 'SPLINE': {
      const { degree = 3, knots = [], weights } = entity;
      const [controlPoints, fitPoints] = [readPoints(entity.controlPoints), readPoints(entity.fitPoints)];
      const vertices = listSplinePoints({ degree, knots, weights, controlPoints, fitPoints });
      if (vertices.length < 2) break;
      drawing.splines?.push({ vertices: vertices.map((place) => ({ ...place, bulge: 1 })), closed: false });
      break;
    }
    case 'HATCH':
      drawing.hasHatches = true;
      break;
    case 'POINT':
      drawing.points.push(...readPoints([entity.position]));
      break;
    case 'TEXT':
    case 'MTEXT': {
      const [point] = readPoints([entity.insertionPoint ?? entity.startPoint]);
      const stored = typeof entity.text === 'string' ? entity.text : '';
      const content = entity.type === 'TEXT' ? decodeCadText(stored) : cleanMtext(stored);
      if (point && content !== '') {
        const { textHeight: height, rotation: angle, attachmentPoint = 1 } = entity;
        const before = entity.type === 'MTEXT' ? ((attachmentPoint - 1) % 3) / 2 : 0;
        drawing.texts.push(placeText(point, content, { height, angle, before }));
      }
      break;
    }
    case 'INSERT': {
      const [point] = readPoints([entity.insertionPoint]);
      const attributes = (entity.attribs ?? []).map(readDwgAttribute).filter((found) => found !== undefined);
      if (point) drawing.inserts.push(readCadAttributes(point, attributes));
      break;
    }
    case 'ATTRIB': {
      const attribute = readDwgAttribute(entity);
      if (attribute?.point && isPlausibleVertexName(attribute.value)) {
        drawing.texts.push({ x: attribute.point.x, y: attribute.point.y, content: attribute.value });
      }
      break;
    }
  }
}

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
