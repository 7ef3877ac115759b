/** What the survey import uses of a CAD drawing, in the drawing's own numbers and units. */
export interface CadDrawing {
  /** Lines are polylines of two vertices. */
  polylines: CadPolyline[];
  points: CadPoint[];
  texts: CadText[];
  /** Block references: the markers of a survey. */
  inserts: CadInsert[];
  /** Part of the file could not be read: entities may be missing. */
  incomplete?: boolean;
}

export interface CadPoint {
  x: number;
  y: number;
  z?: number;
}

export interface CadPolyline {
  /** At least one. */
  vertices: CadPoint[];
  closed: boolean;
}

export interface CadText {
  x: number;
  y: number;
  content: string;
}

export interface CadInsert extends CadPoint {
  /** Vertex name from the attributes. */
  name?: string;
}

export const hasFinitePosition = ({ x, y }: { x: number; y: number }) =>
  Number.isFinite(x) && Number.isFinite(y);
