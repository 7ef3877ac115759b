import type { LatLon, VertexSource } from '../records';

export interface CadVertex extends LatLon {
  id: string;
  name?: string;
  /** UTM zone of the file or the typed coordinates that it comes from. */
  zone?: string;
  /** How it came about, if it was not traced with a finger. */
  source?: VertexSource;
}

export type CadEntityType = 'point' | 'line' | 'polyline' | 'polygon' | 'circle' | 'arc' | 'text';

export interface CadEntity {
  id: string;
  type: CadEntityType;
  layerId: string;
  /** A circle has its centre, an arc its start, a point between and its end, a text its insertion point. */
  vertices: readonly CadVertex[];
  closed?: boolean;
  radiusM?: number;
  text?: string;
  textHeightM?: number;
  filled?: boolean;
}

export interface CadLayer {
  id: string;
  name: string;
  /** "#" and six hexadecimal digits. */
  color: string;
  visible: boolean;
  /** What shows although the layer is hidden: it was drawn since. */
  shownIds?: readonly string[];
  locked: boolean;
  dashed?: boolean;
}

/**
 * What the CAD editor draws, on the earth rather than in a plane. A value: every edit makes a new one, because
 * undoing goes back to earlier ones. Later layers and entities stand later in their lists.
 */
export interface CadEditorDrawing {
  coordSystem: string;
  /**
   * Where an empty grid was drawn on: nobody has said yet where on the earth the figures about this place lie. None
   * once somebody has.
   */
  unplacedAt?: LatLon;
  layers: readonly CadLayer[];
  entities: readonly CadEntity[];
}
