import type { CadPoint } from './cadRecords';

/** What is read of the decoder's database. */
export interface DwgDatabase {
  entities: DwgEntity[];
  header?: { INSUNITS?: number };
  tables?: {
    BLOCK_RECORD?: { entries: { name: string; handle: string }[] };
    LAYER?: { entries: { name: string; frozen?: boolean; off?: boolean }[] };
  };
}

/** Damaged files lack some of the numbers, or the whole position. */
export type DwgPosition = Partial<CadPoint> | null | undefined;

export type DwgVertex = DwgPosition & {
  /** The bits that a DXF has in group 70; only older kinds of polylines have them. */
  flag?: number;
};

/** Angles are in radians. */
export type DwgEntity = DwgPlacing &
  (
    | DwgPolyline
    | { type: 'LINE'; startPoint: DwgPosition; endPoint: DwgPosition }
    | { type: 'ARC'; center: DwgPosition; radius?: number; startAngle?: number; endAngle?: number }
    | DwgSpline
    | { type: 'POINT'; position: DwgPosition }
    | DwgText
    | DwgMtext
    | { type: 'LEADER'; vertices?: DwgPosition[] }
    | DwgMultileader
    | { type: 'INSERT'; insertionPoint: DwgPosition; attribs?: DwgAttribute[] }
    | DwgAttribute
    | { type: 'HATCH' }
    /** Passed over, as are all others that a file may have. */
    | { type: 'CIRCLE' | 'ELLIPSE' | 'DIMENSION' }
  );

interface DwgPlacing extends DwgPlane {
  /** Hexadecimal. */
  handle?: string;
  layer?: string;
  /** Whether it is seen where its layer is. */
  isVisible?: boolean;
  isInPaperSpace?: boolean;
  /** Handle of the block, so also of the layout, that holds the entity. */
  ownerBlockRecordSoftId?: string;
}

/** The plane of an entity's positions. */
export interface DwgPlane {
  /** Downwards where the entity was mirrored. */
  extrusionDirection?: DwgPosition;
}

export interface DwgPolyline {
  type: 'LWPOLYLINE' | 'POLYLINE2D' | 'POLYLINE3D';
  vertices?: (DwgVertex | null | undefined)[];
  /** Of all vertices; older outlines may have a height at each. */
  elevation?: number;
  flag?: number;
}

export interface DwgSpline {
  type: 'SPLINE';
  degree?: number;
  knots?: number[];
  weights?: number[];
  controlPoints?: DwgPosition[];
  fitPoints?: DwgPosition[];
}

export interface DwgText {
  type: 'TEXT';
  text?: string | null;
  startPoint?: DwgPosition;
  textHeight?: number;
  rotation?: number;
}

/** Of several lines. */
export interface DwgMtext {
  type: 'MTEXT';
  text?: string | null;
  insertionPoint?: DwgPosition;
  textHeight?: number;
  /** Along its lines. The decoder gives no rotation. */
  direction?: DwgPosition;
  /** Row by row from 1: where it is held. */
  attachmentPoint?: number;
}

/** A text with arrows of its own, each from the place that it points at. */
export interface DwgMultileader {
  type: 'MULTILEADER';
  textContent?: string;
  leaderSections?: { leaderLines?: { vertices?: DwgPosition[] }[] }[];
}

export interface DwgAttribute extends DwgPlane {
  type: 'ATTRIB';
  layer?: string;
  tag?: string;
  /** The text and its place stand in the attribute itself or in a record inside it. */
  text?: string | (DwgPlane & { text?: string; startPoint?: DwgPosition; insertionPoint?: DwgPosition });
  insertionPoint?: DwgPosition;
}
