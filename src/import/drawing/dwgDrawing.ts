/*
 * Turns the database of a DWG decoder into the lines, points, texts and inserts of a CadDrawing.
 * An entity is first assigned to paper or to the drawing itself, then turned over if its plane
 * points downwards, read into a small part and marked if hidden; the parts are joined at the end.
 * Two running states, the paper flag and the hiddenness of the last owner, pass from one entity to
 * the next, so the list must keep its order, with attributes behind their block reference.
 * Positions without numbers drop out in readPoints, so that damaged records yield empty parts.
 */
import { cleanMtext, decodeCadText } from '../../core/drawing/cadText';
import { splineFrameFlag } from '../../core/drawing/dxfRecords';
import { type CadAttribute, findMarkerName, normalizeTag, readMarker, readRemark } from './cadAttributes';
import {
  type CadDrawing,
  type CadPart,
  type CadPoint,
  hidePart,
  joinParts,
  placeText,
  readAttachment,
  straightenArc,
  type TextLook,
} from './cadRecords';
import type {
  DwgAttribute,
  DwgDatabase,
  DwgEntity,
  DwgMtext,
  DwgPlane,
  DwgPolyline,
  DwgPosition,
  DwgSpline,
  DwgText,
  DwgVertex,
} from './dwgRecords';
import { listSplinePoints } from './splinePoints';

export function extractDwgDrawing(database: DwgDatabase): CadDrawing {
  // Layer names are compared in lower case, here and in isOnHidden, so a frozen "ANTIGO" also
  // hides what names its layer "Antigo". Without a layer table the set is empty.
  const hiddenLayers = new Set(
    database.tables?.LAYER?.entries.flatMap(({ name, frozen, off }) =>
      frozen || off ? [name.toLowerCase()] : [],
    ),
  );
  const isOnHidden: IsHidden = ({ layer = '', isVisible = true }) =>
    !isVisible || hiddenLayers.has(layer.toLowerCase());
  let isOwnerHidden = false;
  const parts = placeInSpaces(database).map(({ entity, isOnPaper }) => {
    // Returns before isOwnerHidden is touched: paper yields remarks whatever its layer, and does
    // not change what the next attribute in the drawing inherits.
    if (isOnPaper) return readPaper(entity);
    const isHidden = isOnHidden(entity);
    // Attributes follow their block reference, and are seen with it.
    if (entity.type !== 'ATTRIB') isOwnerHidden = isHidden;
    // Turning comes first, so that the readers can take x as running eastwards. Attributes are the
    // exception: readAttribute turns them itself, because their plane may stand in the text record
    // inside them.
    const part = readEntity(placeEntity(entity), isOnHidden);
    return isHidden || isOwnerHidden ? hidePart(part) : part;
  });
  return { ...joinParts(parts), headerUnit: database.header?.INSUNITS };
}

type IsHidden = (entity: { layer?: string; isVisible?: boolean }) => boolean;

/** The entities, and whether each belongs to the drawing itself or to one of its sheets of paper. */
function placeInSpaces({ entities, tables }: DwgDatabase): { entity: DwgEntity; isOnPaper: boolean }[] {
  // Matches by the beginning of the name, so "*Paper_Space0" counts as well as "*Paper_Space".
  // Entities refer to these blocks by handle.
  const paperSpaces = new Set(
    tables?.BLOCK_RECORD?.entries
      .filter(({ name }) => /^\*paper_space/i.test(name))
      .map(({ handle }) => handle),
  );
  let isOnPaper = false;
  return entities.map((entity) => {
    // Attributes follow their block reference and belong to it, not to a layout.
    if (entity.type !== 'ATTRIB' || entity.isInPaperSpace) {
      // An attribute that is not flagged as paper itself skips this and keeps the answer of the
      // entity before it, even if its own owner handle is unknown here.
      isOnPaper = entity.isInPaperSpace || paperSpaces.has(entity.ownerBlockRecordSoftId ?? '');
    }
    return { entity, isOnPaper };
  });
}

function readPaper(entity: DwgEntity): CadPart {
  if (entity.type === 'TEXT') return readRemark(decodeCadText(entity.text ?? ''));
  if (entity.type === 'MTEXT') return readRemark(cleanMtext(entity.text ?? ''));
  const attribute = entity.type === 'ATTRIB' ? readAttribute(entity) : undefined;
  // An attribute is worded as "tag: value"; one without a value, like any other kind of entity,
  // leaves nothing from paper.
  return attribute ? readRemark(`${attribute.tag}: ${attribute.value}`) : {};
}

/**
 * An entity as the drawing shows it, where x runs eastwards. Some have positions in a plane of their own, which is seen
 * from below once they were mirrored.
 */
function placeEntity(entity: DwgEntity): DwgEntity {
  if (!isSeenFromBelow(entity)) return entity;
  switch (entity.type) {
    case 'LWPOLYLINE':
    case 'POLYLINE2D':
      return { ...entity, vertices: entity.vertices?.map(turnOver), elevation: negate(entity.elevation) };
    case 'ARC': {
      const { center, startAngle, endAngle } = entity;
      // Mirroring takes an angle a to π − a and reverses the sense of turning, so start and end
      // change places: an arc from 0 to π/2 becomes one from π/2 to π.
      return {
        ...entity,
        center: turnOver(center),
        startAngle: endAngle === undefined ? undefined : Math.PI - endAngle,
        endAngle: startAngle === undefined ? undefined : Math.PI - startAngle,
      };
    }
    case 'TEXT':
      // A level text, or one without a rotation, gets π and so runs westwards from its turned
      // start.
      return {
        ...entity,
        startPoint: turnOver(entity.startPoint),
        rotation: Math.PI - (entity.rotation ?? 0),
      };
    case 'INSERT':
      return { ...entity, insertionPoint: turnOver(entity.insertionPoint) };
    default:
      return entity;
  }
}

/**
 * A missing plane, direction or z counts as pointing upwards.
 */
const isSeenFromBelow = (plane: DwgPlane | undefined) => (plane?.extrusionDirection?.z ?? 1) < 0;

/**
 * Seen from below, x and z change sign while y stays, and a curve bends to the other side: x -5, y
 * 2, z -7, bulge 0.5 becomes 5, 2, 7, -0.5. A missing position stays missing.
 */
const turnOver = (position: DwgPosition): DwgPosition =>
  position && { ...position, x: negate(position.x), z: negate(position.z), bulge: negate(position.bulge) };

/** Leaves a 0 without a sign. */
const negate = (value: number | undefined) => value && -value;

function readEntity(entity: DwgEntity, isHidden: IsHidden): CadPart {
  switch (entity.type) {
    case 'LWPOLYLINE':
    case 'POLYLINE2D':
    case 'POLYLINE3D':
      return readPolyline(entity);
    case 'LINE': {
      const vertices = readPoints([entity.startPoint, entity.endPoint]);
      // An end without numbers has been dropped by now, and one point makes no line.
      return vertices.length === 2 ? { polylines: [{ vertices, closed: false }] } : {};
    }
    case 'ARC': {
      const { radius, startAngle, endAngle } = entity;
      const [center] = readPoints([entity.center]);
      // Compared with undefined, since an angle of 0 is a valid one.
      const isWhole = center && radius !== undefined && startAngle !== undefined && endAngle !== undefined;
      return isWhole ? { arcs: [straightenArc(center, radius, startAngle, endAngle)] } : {};
    }
    case 'SPLINE':
      return readSpline(entity);
    case 'POINT':
      return { points: readPoints([entity.position]) };
    case 'TEXT':
      return readText(entity);
    case 'MTEXT':
      return readMtext(entity);
    case 'INSERT': {
      const [point] = readPoints([entity.insertionPoint]);
      // Marks attributes by their own layer alone; a hidden block reference hides the whole part
      // later, in extractDwgDrawing.
      const attributes = (entity.attribs ?? []).flatMap((attribute) => {
        const read = readAttribute(attribute);
        return read ? [{ ...read, isHidden: isHidden(attribute) }] : [];
      });
      return point ? readMarker(point, attributes) : {};
    }
    // The place here is that of the attribute, not of its block, so it yields a text rather than
    // an insert, and just when its tag makes it a name.
    case 'ATTRIB': {
      const attribute = readAttribute(entity);
      const name = attribute && findMarkerName([attribute]);
      const point = attribute?.point;
      return name && point ? { texts: [{ x: point.x, y: point.y, content: name }] } : {};
    }
    case 'LEADER': {
      const vertices = readPoints(entity.vertices);
      return vertices.length >= 2 ? { leaders: [{ vertices, closed: false }] } : {};
    }
    case 'MULTILEADER': {
      const arrows = entity.leaderSections?.flatMap(({ leaderLines = [] }) => leaderLines) ?? [];
      // The text is placed at the first vertex of the first arrow, which is the place pointed at,
      // not where the words are written.
      return placeContent(arrows[0]?.vertices?.[0], cleanMtext(entity.textContent ?? ''), {});
    }
    case 'HATCH':
      return { hasHatches: true };
    default:
      return {};
  }
}

const closedFlag = 1;
/** Lightweight polylines keep theirs here in the file: their 1 says that a direction follows, as after mirroring. */
const lightweightClosedFlag = 512;

function readPolyline({ type, vertices, elevation, flag = 0 }: DwgPolyline): CadPart {
  const isLightweight = type === 'LWPOLYLINE';
  const isOnLine = (vertex: DwgVertex | null | undefined) => !((vertex?.flag ?? 0) & splineFrameFlag);
  const points = readPoints(isLightweight ? vertices : vertices?.filter(isOnLine));
  if (points.length === 0) return {};
  // Flags 513 close a lightweight polyline, as 513 & 512 is 512, while 1 leaves it open; the older
  // kinds close with 1.
  const closed = (flag & (isLightweight ? lightweightClosedFlag : closedFlag)) !== 0;
  // In older kinds a height of 0 counts as missing and gives way to the common elevation.
  const heightOf = ({ z }: CadPoint) => (isLightweight ? elevation : z || elevation);
  return { polylines: [{ vertices: points.map((point) => ({ ...point, z: heightOf(point) })), closed }] };
}

function readSpline({ degree = 3, knots = [], weights, controlPoints, fitPoints }: DwgSpline): CadPart {
  const places = listSplinePoints({
    degree,
    knots,
    weights,
    controlPoints: readPoints(controlPoints),
    fitPoints: readPoints(fitPoints),
  });
  if (places.length < 2) return {};
  return { splines: [{ vertices: places.map((place) => ({ ...place, bulge: 1 })), closed: false }] };
}

const readText = ({ text, startPoint, textHeight: height, rotation: angle }: DwgText): CadPart =>
  placeContent(startPoint, decodeCadText(text ?? ''), { height, angle });

function readMtext({ text, insertionPoint, textHeight: height, ...mtext }: DwgMtext): CadPart {
  const [direction] = readPoints([mtext.direction]);
  // A direction of x 0, y 1 gives π/2, a text running north; without a direction the angle stays
  // undefined.
  const angle = direction && Math.atan2(direction.y, direction.x);
  return placeContent(insertionPoint, cleanMtext(text ?? ''), {
    height,
    angle,
    ...readAttachment(mtext.attachmentPoint),
  });
}

function placeContent(position: DwgPosition, content: string, look: TextLook): CadPart {
  const [point] = readPoints([position]);
  // Text that held nothing but formatting is empty once cleaned, and is dropped.
  return point && content !== '' ? { texts: [placeText(point, content, look)] } : {};
}

/** The positions whose x and y are numbers. */
function readPoints(positions: readonly DwgPosition[] = []): CadPoint[] {
  return positions.flatMap((position) => {
    const { x, y, z, bulge } = position ?? {};
    // The bulge is left out when it is 0 or missing, so straight sides carry no such key. A
    // missing z is let through.
    return typeof x === 'number' && typeof y === 'number' ? [{ x, y, z, ...(bulge && { bulge }) }] : [];
  });
}

function readAttribute(attribute: DwgAttribute): (CadAttribute & { point?: CadPoint }) | undefined {
  const inner = typeof attribute.text === 'string' ? { text: attribute.text } : attribute.text;
  const value = decodeCadText(inner?.text ?? '').trim();
  if (!value) return undefined;
  // The attribute's own place wins over those of its inner text. One turn is made even if both
  // planes point downwards, since a second would undo the first.
  const position = attribute.insertionPoint ?? inner?.insertionPoint ?? inner?.startPoint;
  const isTurned = isSeenFromBelow(attribute) || isSeenFromBelow(inner);
  const [point] = readPoints([isTurned ? turnOver(position) : position]);
  return { tag: normalizeTag(attribute.tag ?? ''), value, point };
}
