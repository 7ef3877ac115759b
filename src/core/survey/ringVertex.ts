import type { LatLon, SurveyPoint, VertexSource } from '../records';
import { isHeightKnown } from './vertexHeights';
import { nameOutline, vertexSourceOf } from './vertexSources';

/** What a survey tells of a point beside its name, its place and how it came about. */
type PointMeasurement = Omit<SurveyPoint, 'id' | 'name' | 'e' | 'n' | 'h' | 'source'>;

/** A corner of a ring on a map. */
export interface RingVertex extends LatLon {
  name?: string;
  /** How it came about, if it was not traced on the map. */
  source?: VertexSource;
  /** The survey's; the ground's own is looked up for the others. */
  h?: number;
  /** UTM zone of the survey that it comes from. */
  zone?: string;
  measurement?: PointMeasurement;
}

/** What goes along when a survey's point becomes the corner of a ring. */
export function describeCorner(point: SurveyPoint): Omit<RingVertex, 'lat' | 'lon' | 'zone'> {
  const { id: _, name, e: _e, n: _n, h, source: _source, ...measurement } = point;
  return { name, source: vertexSourceOf(point), ...(isHeightKnown(point) && { h }), measurement };
}

/** The map asks for one corner's name at a time. */
const knownNames = new WeakMap<readonly RingVertex[], string[]>();

/**
 * A corner without a name is called by its place in the ring ("P2"), or gets the next free number where another
 * corner has that name already.
 */
export function nameCorners(ring: readonly RingVertex[]): readonly string[] {
  const known = knownNames.get(ring);
  if (known) return known;
  const taken = new Set(ring.map(({ name }) => name));
  let last = ring.length;
  const names = ring.map(({ name }, index) => {
    if (name) return name;
    const place = `P${index + 1}`;
    if (!taken.has(place)) return place;
    do last += 1;
    while (taken.has(`P${last}`));
    return `P${last}`;
  });
  knownNames.set(ring, names);
  return names;
}

/** What the ring is: surveyed, walked, copied or drawn. */
export function nameRing(ring: readonly RingVertex[]): string {
  return nameOutline(ring.map(({ source = 'traced' }) => source));
}

export const isTraced = (ring: readonly RingVertex[]) =>
  ring.every(({ source = 'traced' }) => source === 'traced');
