import { isFinitePosition, isRecord } from '../../../core/checks';
import { findBox, isPointInRing, sidesOf, signedRingArea } from '../../../core/geometry/ring';
import type { LatLon, LonLat } from '../../../core/records';

/** What is needed to take a picture of a property: its outline, and places within it at which scenes are checked. */
export interface CaptureFootprint {
  /** Every position of every ring. */
  captureCoordinates: LonLat[];
  overlayRings: LonLat[][];
  /** A place inside the largest part. */
  focus: LatLon;
  /** The places at which a picture must show the same scene. */
  metadataSamples: LatLon[];
  /** Every part of the property has a sample; one without any ground needs none. */
  metadataCoverageComplete: boolean;
}

const maxSamples = 8;
/** The heights at which lines are drawn across a part, as shares of its own height. */
const scanShares = [0.5, 0.25, 0.75, 0.1, 0.9];
const gridSteps = 10;

const toPoint = ([x, y]: LonLat) => ({ x, y });

/** The polygons of a geometry from outside, each with its usable rings, the outer one first. */
export function readPolygonParts(geometry: unknown): LonLat[][][] {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return [];
  const { type, coordinates } = geometry;
  const polygons = type === 'Polygon' ? [coordinates] : type === 'MultiPolygon' ? coordinates : [];
  return polygons.map(readRings).filter((rings) => rings.length > 0);
}

function readRings(polygon: unknown): LonLat[][] {
  if (!Array.isArray(polygon)) return [];
  return polygon
    .map((ring: unknown) => (Array.isArray(ring) ? ring.filter(isFinitePosition) : []))
    .filter((ring) => ring.length >= 3);
}

/** The middles of the stretches in which a horizontal line runs inside the ring. */
export function scanlineMidpoints(ring: readonly LonLat[], y: number): LonLat[] {
  const crossings = sidesOf(ring)
    .flatMap(([[x0, y0], [x1, y1]]) => (y0 > y === y1 > y ? [] : [x0 + ((y - y0) / (y1 - y0)) * (x1 - x0)]))
    .sort((a, b) => a - b);
  // The line enters the ring at every other crossing and leaves it at the next.
  return crossings.flatMap((entry, index): LonLat[] => {
    const exit = crossings[index + 1];
    return index % 2 === 0 && exit !== undefined ? [[(entry + exit) / 2, y]] : [];
  });
}

/** Places inside a polygon, given by its rings; the best ones first. */
export function sampleInteriorPoints(rings: readonly (readonly LonLat[])[]): LonLat[] {
  const [outer, ...inner] = rings;
  if (!outer?.length) return [];
  const outline = outer.map(toPoint);
  const holes = inner.map((ring) => ring.map(toPoint));
  const isInside = (place: LonLat) =>
    isPointInRing(toPoint(place), outline) && !holes.some((hole) => isPointInRing(toPoint(place), hole));
  const { minX, maxX, minY, maxY } = findBox(outline);
  const middleX = (minX + maxX) / 2;
  const onLines = scanShares.flatMap((share) =>
    scanlineMidpoints(outer, minY + share * (maxY - minY)).sort(
      ([a], [b]) => Math.abs(a - middleX) - Math.abs(b - middleX),
    ),
  );
  const steps = Array.from({ length: gridSteps - 1 }, (_, index) => (index + 1) / gridSteps);
  const onGrid = steps.flatMap((row) =>
    steps.map((column): LonLat => [minX + (maxX - minX) * column, minY + (maxY - minY) * row]),
  );
  const places = new Map<string, LonLat>();
  for (const place of [...onLines, ...onGrid].filter(isInside)) {
    const key = place.map((value) => value.toFixed(10)).join(' ');
    if (!places.has(key)) places.set(key, place);
  }
  return [...places.values()];
}

export function buildCaptureFootprint(geometry: unknown): CaptureFootprint | null {
  const parts = readPolygonParts(geometry);
  const areaOf = ([outer = []]: LonLat[][]) => Math.abs(signedRingArea(outer.map(toPoint)));
  const samples = parts.toSorted((a, b) => areaOf(b) - areaOf(a)).map(sampleInteriorPoints);
  const [focus, ...others] = samples[0] ?? [];
  if (!focus) return null;
  const firsts = samples.flatMap(([first]) => (first ? [first] : []));
  const toLatLon = ([lon, lat]: LonLat) => ({ lat, lon });
  const overlayRings = parts.flat();
  return {
    captureCoordinates: overlayRings.flat(),
    overlayRings,
    focus: toLatLon(focus),
    metadataSamples: spreadSamples(firsts, others).map(toLatLon),
    metadataCoverageComplete: firsts.length <= maxSamples,
  };
}

/**
 * Chooses one place of each part, and then always the place farthest from those chosen. Two scenes may meet within a
 * property, and places that lie close together would show only one of them.
 */
function spreadSamples(firsts: readonly LonLat[], others: readonly LonLat[]): LonLat[] {
  const chosen = firsts.slice(0, maxSamples);
  const distanceToChosen = ([lon, lat]: LonLat) =>
    Math.min(...chosen.map(([x, y]) => Math.hypot(lon - x, lat - y)));
  while (chosen.length < Math.min(maxSamples, firsts.length + others.length)) {
    chosen.push(
      others.reduce((best, other) => (distanceToChosen(other) > distanceToChosen(best) ? other : best)),
    );
  }
  return chosen;
}
