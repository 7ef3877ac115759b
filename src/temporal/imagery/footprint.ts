import { findBox, isPointInRing, signedRingArea } from '../../core/geometry/ring';
import { isRecord } from '../../core/isRecord';
import type { LatLon } from '../../core/records';
import type { LonLat } from '../../core/webMercator';

/** How a property is pictured: its outline, and places within it that stand for the whole. */
export interface CaptureFootprint {
  /** Every position of every ring. */
  captureCoordinates: LonLat[];
  overlayRings: LonLat[][];
  /** Surely inside the largest part. */
  focus: LatLon;
  /** Where a picture is checked to be of one scene. */
  metadataSamples: LatLon[];
  /** Every part of the property has a sample. */
  metadataCoverageComplete: boolean;
}

const maxSamples = 8;
/** Where lines are drawn across a part, as shares of its height. */
const scanShares = [0.5, 0.25, 0.75, 0.1, 0.9];
const gridSteps = 10;

const toPoint = ([x, y]: LonLat) => ({ x, y });

/** The polygons of whatever a source calls a geometry, each with its usable rings, the outer one first. */
export function readPolygonParts(geometry: unknown): LonLat[][][] {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return [];
  const { type, coordinates } = geometry;
  const polygons = type === 'Polygon' ? [coordinates] : type === 'MultiPolygon' ? coordinates : [];
  return polygons.map(readRings).filter((rings) => rings.length > 0);
}

function readRings(polygon: unknown): LonLat[][] {
  if (!Array.isArray(polygon)) return [];
  return polygon
    .map((ring: unknown) => (Array.isArray(ring) ? ring.flatMap(readPosition) : []))
    .filter((ring) => ring.length >= 3);
}

function readPosition(position: unknown): [LonLat] | [] {
  if (!Array.isArray(position)) return [];
  const [x, y] = position;
  return Number.isFinite(x) && Number.isFinite(y) ? [[x, y]] : [];
}

/** The middle of each stretch of a level line within the ring. */
export function scanlineMidpoints(ring: readonly LonLat[], y: number): LonLat[] {
  const crossings = ring
    .flatMap(([x0, y0], index) => {
      const [x1, y1] = ring[(index + 1) % ring.length]!;
      return y0 > y === y1 > y ? [] : [x0 + ((y - y0) / (y1 - y0)) * (x1 - x0)];
    })
    .sort((a, b) => a - b);
  const midpoints: LonLat[] = [];
  for (let i = 0; i + 1 < crossings.length; i += 2)
    midpoints.push([(crossings[i]! + crossings[i + 1]!) / 2, y]);
  return midpoints;
}

/** Places within a polygon, best first, given as its rings. */
export function sampleInteriorPoints(rings: readonly (readonly LonLat[])[]): LonLat[] {
  const [outer] = rings;
  if (!outer?.length) return [];
  const [outline, ...holes] = rings.map((ring) => ring.map(toPoint));
  const isInside = (place: LonLat) =>
    isPointInRing(toPoint(place), outline!) && !holes.some((hole) => isPointInRing(toPoint(place), hole));
  const { minX, maxX, minY, maxY } = findBox(outline!);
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

/**
 * One place of each part, then always the one farthest from those chosen: where two scenes meet within a property, the
 * first few places, which lie on its middle line, would show only one.
 */
function spreadSamples(firsts: readonly LonLat[], others: readonly LonLat[]): LonLat[] {
  const chosen = firsts.slice(0, maxSamples);
  const nearest = ([lon, lat]: LonLat) => Math.min(...chosen.map(([x, y]) => Math.hypot(lon - x, lat - y)));
  while (chosen.length < Math.min(maxSamples, firsts.length + others.length)) {
    const distances = others.map(nearest);
    chosen.push(others[distances.indexOf(Math.max(...distances))]!);
  }
  return chosen;
}

export function buildCaptureFootprint(geometry: unknown): CaptureFootprint | null {
  const parts = readPolygonParts(geometry);
  const areaOf = ([outer]: LonLat[][]) => Math.abs(signedRingArea(outer!.map(toPoint)));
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
    metadataCoverageComplete: parts.length <= maxSamples,
  };
}
