import { squaredDistanceToSegment } from '../core/geometry/segment';
import { groupBy } from '../core/groupBy';
import type { MemorialSegment, SurveyPoint } from '../core/records';
import {
  computeLabelBox,
  computeRotatedTextBox,
  computeSlantedTextBoxes,
  computeVertexObstacle,
  isOnOutline,
  isUnmistakable,
  type LabelBox,
  type LeaderLine,
  leaderBetween,
  minHalfWidth,
  minLabelWidth,
  type NamedPlace,
  overlapsAnyBox,
  vertexLabelHeight,
} from './labelBoxes';
import { computePointsCentroid, type PagePoint } from './planGeometry';

export interface LabelLayoutParams {
  /** Vertices this close to each other belong to one cluster. */
  denseClusterRadiusPx: number;
  /** The smallest cluster that gets one call-out in place of its labels. */
  maxLabelsInClusterBeforeCallout: number;
}

export const classicLabelLayoutParams: LabelLayoutParams = {
  denseClusterRadiusPx: 24,
  maxLabelsInClusterBeforeCallout: 4,
};
export const premiumLabelLayoutParams: LabelLayoutParams = {
  denseClusterRadiusPx: 26,
  maxLabelsInClusterBeforeCallout: 5,
};

export interface PlanLabelInput {
  /** Page position of every perimeter vertex. */
  pts: readonly PagePoint[];
  segments: readonly MemorialSegment[];
  vertices: readonly SurveyPoint[];
  centX: number;
  centY: number;
  /** Left edge of the side panel; labels stay left of it. */
  sideX: number;
  labels?: readonly string[];
  /** Second line under each label; empty texts have none. */
  codes?: readonly string[];
  /** Areas that labels keep free. */
  obstacles?: readonly LabelBox[];
}

export interface VertexLabelPlacement {
  cx: number;
  cy: number;
  lx: number;
  ly: number;
  /** Unit vector from the vertex towards its label. */
  dx: number;
  dy: number;
  useLeader: boolean;
  showCode: boolean;
  showLabel: boolean;
  labelFs: number;
}

export interface SegmentLabelPlacement {
  hidden: boolean;
  dmx: number;
  dmy: number;
  amx: number;
  amy: number;
  rot: number;
  distFs: number;
  showAz: boolean;
  dist: string;
  az: string;
}

export interface ClusterCallout {
  members: number[];
  firstIdx: number;
  lastIdx: number;
  /** Names the members: "P3–P9", also where they run past the last vertex. */
  text: string;
  lx: number;
  ly: number;
  leaders: LeaderLine[];
}

export interface PlanLabelLayout {
  vertexLabels: VertexLabelPlacement[];
  segmentLabels: SegmentLabelPlacement[];
  clusters: ClusterCallout[];
}

const ringStep = 10;
/** Rings searched beyond the usual ones before a label is given up. */
const spareRings = 14;
const calloutDistance = 48;
const calloutHalfHeight = 12;
const codeLineOffset = 11;
const codeFontSize = 6;

export const labelDirections: readonly PagePoint[] = [
  { x: 0, y: -1 },
  { x: Math.SQRT1_2, y: -Math.SQRT1_2 },
  { x: 1, y: 0 },
  { x: Math.SQRT1_2, y: Math.SQRT1_2 },
  { x: 0, y: 1 },
  { x: -Math.SQRT1_2, y: Math.SQRT1_2 },
  { x: -1, y: 0 },
  { x: -Math.SQRT1_2, y: -Math.SQRT1_2 },
];

export function estimateVertexLabelWidth(text: string, fontSize: number): number {
  return Math.max(minLabelWidth, text.length * fontSize * 0.62 + 8);
}

export function estimateCalloutWidth(text: string): number {
  return Math.max(40, text.length * 8 * 0.62 + 12);
}

export function clampCalloutPosition(
  x: number,
  y: number,
  sideX: number,
  halfWidth = minHalfWidth,
): PagePoint {
  return {
    x: Math.max(12 + halfWidth + 3, Math.min(sideX - halfWidth - 7, x)),
    y: Math.max(76, Math.min(698, y)),
  };
}

/** Unit vector pointing from the second point to the first. */
export function computeUnitDirection(x: number, y: number, fromX: number, fromY: number): PagePoint {
  const length = Math.hypot(x - fromX, y - fromY) || 1;
  return { x: (x - fromX) / length, y: (y - fromY) / length };
}

export type SegmentLabelTier = 'skip' | 'compact' | 'medium' | 'full';

export function classifySegmentLabel(pageLength: number, distanceM: number): SegmentLabelTier {
  if (pageLength < 18) return 'skip';
  if (pageLength < 46 || distanceM < 6) return 'compact';
  return pageLength < 82 ? 'medium' : 'full';
}

/** Groups of at least `minimumCount` points linked by steps of at most the radius, each list ascending. */
export function findDenseClusters(
  points: readonly PagePoint[],
  radius: number,
  minimumCount: number,
): number[][] {
  const parent = points.map((_, index) => index);
  const findRoot = (index: number): number => {
    let root = index;
    while (parent[root] !== root) root = parent[root];
    parent[index] = root;
    return root;
  };
  const link = (first: number, second: number) => {
    const [root, otherRoot] = [findRoot(first), findRoot(second)];
    // The smaller index stays the root, so that sets come out in the order of their first member.
    parent[Math.max(root, otherRoot)] = Math.min(root, otherRoot);
  };
  const isNear = (first: number, second: number) =>
    (points[first].x - points[second].x) ** 2 + (points[first].y - points[second].y) ** 2 <= radius * radius;

  // All points in a square with this diagonal are near each other; only squares close by have to be compared.
  const sidePx = radius / Math.SQRT2;
  const squareOf = (index: number) => [points[index].x, points[index].y].map((at) => Math.floor(at / sidePx));
  const squares = groupBy([...parent.keys()], (index) => squareOf(index).join());
  for (const [first, ...others] of squares.values()) for (const other of others) link(first, other);
  const steps = [-2, -1, 0, 1, 2];
  for (const square of squares.values()) {
    const [column, row] = squareOf(square[0]);
    for (const near of steps.flatMap((dx) => steps.map((dy) => `${column + dx},${row + dy}`))) {
      const others = squares.get(near);
      if (!others || findRoot(others[0]) === findRoot(square[0])) continue;
      if (square.some((index) => others.some((other) => isNear(index, other)))) link(square[0], others[0]);
    }
  }
  return [...groupBy([...parent.keys()], findRoot).values()].filter(
    (cluster) => cluster.length >= minimumCount,
  );
}

/**
 * The place of one vertex label: the given direction first, then the eight others, ring by ring outward. When
 * nothing is free it answers the first place tried.
 */
export function placeVertexLabel(
  vertex: PagePoint,
  dx: number,
  dy: number,
  baseDistance: number,
  obstacles: readonly LabelBox[],
  sideX: number,
  dense: boolean,
  halfWidth: number = minHalfWidth,
  isTidy: (place: PagePoint, box: LabelBox) => boolean = () => true,
): { lx: number; ly: number; useLeader: boolean } {
  const directions = [{ x: dx, y: dy }, ...labelDirections];
  const rings = 3 + Math.min(4, Math.round(Math.max(0, halfWidth - minHalfWidth) / 10));
  const placeAt = (direction: PagePoint, distance: number) =>
    clampCalloutPosition(
      vertex.x + direction.x * distance,
      vertex.y + direction.y * distance,
      sideX,
      halfWidth,
    );
  for (let index = 0; index < rings * directions.length; index++) {
    const distance = baseDistance + ringStep * Math.floor(index / directions.length);
    const place = placeAt(directions[index % directions.length], distance);
    const box = computeLabelBox(place.x, place.y, halfWidth);
    if (overlapsAnyBox(box, obstacles) || !isTidy(place, box)) continue;
    const isUsualPlace = index === 0 && !dense && baseDistance <= 27;
    return { lx: place.x, ly: place.y, useLeader: !isUsualPlace };
  }
  const first = placeAt(directions[0], baseDistance);
  return { lx: first.x, ly: first.y, useLeader: true };
}

/** The free place with the shortest leader, in any direction. */
function findNearestLabelPlace(
  vertex: PagePoint,
  sideX: number,
  halfWidth: number,
  isFree: (place: PagePoint, box: LabelBox) => boolean,
): PagePoint | undefined {
  const candidates = Array.from({ length: 24 }, (_, turn) => {
    const angle = (turn * Math.PI) / 12;
    const [x, y] = [Math.sin(angle), -Math.cos(angle)];
    // Where the label just clears the vertex's marker.
    const nearest = Math.min((halfWidth + 10) / Math.abs(x), (vertexLabelHeight / 2 + 11) / Math.abs(y));
    return Array.from({ length: 14 }, (_, ring) => ({ x, y, distance: nearest + 8 * ring }));
  }).flat();
  candidates.sort((a, b) => a.distance - b.distance);
  for (const { x, y, distance } of candidates) {
    const place = clampCalloutPosition(vertex.x + x * distance, vertex.y + y * distance, sideX, halfWidth);
    if (isFree(place, computeLabelBox(place.x, place.y, halfWidth))) return place;
  }
  return undefined;
}

/** Places the names of vertices and sides of a plan so that no text lies on another. */
export function layoutPlanLabels(
  input: PlanLabelInput,
  params: LabelLayoutParams = classicLabelLayoutParams,
): PlanLabelLayout {
  const usual = arrangeLabels(input, params, false);
  if (countLabels(usual) === 2 * input.pts.length) return usual;
  const withSidesFirst = arrangeLabels(input, params, true);
  return countLabels(withSidesFirst) > countLabels(usual) ? withSidesFirst : usual;
}

function countLabels({ vertexLabels, segmentLabels }: PlanLabelLayout): number {
  return (
    vertexLabels.filter(({ showLabel }) => showLabel).length +
    segmentLabels.filter(({ hidden }) => !hidden).length
  );
}

/**
 * Vertices are named first, then sides where room is left. On a crowded plan more fits the other way round: the
 * distances along the inner side of the outline, the vertices outside.
 */
function arrangeLabels(
  input: PlanLabelInput,
  params: LabelLayoutParams,
  sidesFirst: boolean,
): PlanLabelLayout {
  const { pts, labels, centX, centY, sideX } = input;
  const count = pts.length;
  const lengths = pts.map((point, i) => {
    const next = pts[(i + 1) % count];
    return Math.hypot(next.x - point.x, next.y - point.y);
  });
  const meanLength = lengths.reduce((sum, length) => sum + length, 0) / (count || 1);
  const dense = count > 11 || meanLength < 70;
  const labelFs = dense ? 7.5 : 8.5;

  /** Everything placed so far; each later text keeps clear of all of it. */
  const obstacles = [...pts.map(({ x, y }) => computeVertexObstacle(x, y)), ...(input.obstacles ?? [])];

  const clusters = findDenseClusters(
    pts,
    params.denseClusterRadiusPx,
    params.maxLabelsInClusterBeforeCallout,
  ).map((members) => placeCallout(members, input, obstacles));
  const clustered = new Set(clusters.flatMap((cluster) => cluster.members));
  const sides = describeSides(input, lengths);
  const insideDistances = sidesFirst ? placeDistances(sides, true, input, obstacles) : undefined;

  const named: NamedPlace[] = clusters.map(({ text, lx, ly, leaders }) => ({
    box: calloutBox({ x: lx, y: ly }, text),
    leaders,
  }));

  const vertexLabels = pts.map((point, i): VertexLabelPlacement => {
    const away = computeUnitDirection(point.x, point.y, centX, centY);
    const placement = { cx: point.x, cy: point.y, labelFs, showCode: false, useLeader: false };
    const unlabelled = { ...placement, lx: point.x, ly: point.y, dx: away.x, dy: away.y, showLabel: false };
    if (clustered.has(i)) return unlabelled;
    const shortestSide = Math.min(lengths[(i + count - 1) % count], lengths[i]);
    const baseDistance = Math.round(Math.max(24, Math.min(40, 26 + Math.max(0, 64 - shortestSide) / 4.5)));
    const halfWidth = labels ? estimateVertexLabelWidth(labels[i], labelFs) / 2 : minHalfWidth;
    const isFree = (place: PagePoint, box: LabelBox) =>
      !overlapsAnyBox(box, obstacles) &&
      isUnmistakable({ box, leaders: [leaderBetween(point, place)] }, named, pts);
    const isTidy = (place: PagePoint, box: LabelBox) => isFree(place, box) && !isOnOutline(box, pts);

    const usual = placeVertexLabel(
      point,
      away.x,
      away.y,
      baseDistance,
      obstacles,
      sideX,
      dense,
      halfWidth,
      isTidy,
    );
    const usualPlace = { x: usual.lx, y: usual.ly };
    const isUsual = !sidesFirst && isTidy(usualPlace, computeLabelBox(usual.lx, usual.ly, halfWidth));
    const place = isUsual
      ? usualPlace
      : (findNearestLabelPlace(point, sideX, halfWidth, isTidy) ??
        findNearestLabelPlace(point, sideX, halfWidth, isFree));
    // The vertex is still named by the table; a label over another text would make both unreadable.
    if (!place) return unlabelled;
    const box = computeLabelBox(place.x, place.y, halfWidth);
    let showCode = !dense && shortestSide > 58;
    const code = input.codes?.[i];
    if (showCode && code) {
      const codeBox = computeRotatedTextBox(place.x, place.y + codeLineOffset, code, codeFontSize, 0);
      showCode = !overlapsAnyBox(codeBox, obstacles);
      if (showCode) obstacles.push(codeBox);
    }
    obstacles.push(box);
    named.push({ box, leaders: [leaderBetween(point, place)] });
    const direction = computeUnitDirection(place.x, place.y, point.x, point.y);
    const { x: dx, y: dy } = direction;
    const useLeader = !isUsual || usual.useLeader;
    return { ...placement, lx: place.x, ly: place.y, dx, dy, useLeader, showCode, showLabel: true };
  });

  const segmentLabels = insideDistances ?? placeDistances(sides, false, input, obstacles);
  placeAzimuths(sides, segmentLabels, input, obstacles);
  return { vertexLabels, segmentLabels, clusters };
}

/**
 * The members as runs of neighbouring vertices: two stretches of the outline can lie side by side, and the last
 * vertex is followed by the first.
 */
function listRuns(members: readonly number[], count: number): [first: number, last: number][] {
  const runs: [number, number][] = [];
  for (const index of members) {
    const run = runs[runs.length - 1];
    if (run && run[1] === index - 1) run[1] = index;
    else runs.push([index, index]);
  }
  const last = runs[runs.length - 1];
  if (runs.length > 1 && runs[0][0] === 0 && last[1] === count - 1) {
    runs[0][0] = last[0];
    runs.pop();
  }
  return runs;
}

const mostNamedRuns = 3;

function nameRuns(runs: [number, number][], memberCount: number, labels: readonly string[]): string {
  if (runs.length > mostNamedRuns) return `${memberCount} vértices`;
  return runs.map(([from, to]) => (from === to ? labels[from] : `${labels[from]}–${labels[to]}`)).join(', ');
}

function calloutBox({ x, y }: PagePoint, text: string): LabelBox {
  const halfWidth = estimateCalloutWidth(text) / 2;
  return { x0: x - halfWidth, y0: y - calloutHalfHeight, x1: x + halfWidth, y1: y + calloutHalfHeight };
}

function placeCallout(members: number[], input: PlanLabelInput, obstacles: LabelBox[]): ClusterCallout {
  const { pts, labels, centX, centY, sideX } = input;
  const runs = listRuns(members, pts.length);
  const firstIdx = runs[0][0];
  const lastIdx = runs[runs.length - 1][1];
  const points = members.map((index) => pts[index]);
  const center = computePointsCentroid(points);
  const radius = Math.max(...points.map(({ x, y }) => Math.hypot(x - center.x, y - center.y)));
  const text = labels ? nameRuns(runs, members.length, labels) : '';
  const candidates: PagePoint[] = [];
  // A cluster of the whole perimeter has the page centroid in its middle: there is no outward direction.
  if (Math.hypot(center.x - centX, center.y - centY) > 1) {
    const outward = computeUnitDirection(center.x, center.y, centX, centY);
    const distance = radius + calloutDistance;
    candidates.push({ x: center.x + outward.x * distance, y: center.y + outward.y * distance });
  }
  const ends = computePointsCentroid([pts[firstIdx], pts[lastIdx]]);
  const directions = [computeUnitDirection(ends.x, ends.y, centX, centY), ...labelDirections];
  for (let ring = 0; ring < spareRings; ring++) {
    const distance = calloutDistance + ringStep * ring;
    for (const direction of directions) {
      candidates.push({ x: ends.x + direction.x * distance, y: ends.y + direction.y * distance });
    }
  }
  const halfWidth = estimateCalloutWidth(text) / 2;
  const places = candidates.map(({ x, y }) => clampCalloutPosition(x, y, sideX, halfWidth));
  const place =
    places.find((candidate) => !overlapsAnyBox(calloutBox(candidate, text), obstacles)) ?? places[0];
  obstacles.push(calloutBox(place, text));
  return {
    members,
    firstIdx,
    lastIdx,
    text,
    lx: place.x,
    ly: place.y,
    leaders: [leaderBetween(place, pts[firstIdx]), leaderBetween(place, pts[lastIdx])],
  };
}

const distanceFontSizes = { full: 8.5, medium: 7.5, compact: 7 };
const distanceOffsets = { full: [17, 22, 27, 32, 37, 42], medium: [15, 20, 25, 30, 35, 40] };
/** Where nothing else is free a distance stands smaller and closer to its side. */
const crowdedDistanceFontSize = 6;
const crowdedDistanceOffsets = [8, 10, 13, 17, 22, 27, 32];
const azimuthOffsets = { full: [32, 37, 42, 47, 52], medium: [26, 31, 36, 41, 46] };
const closeAzimuthOffsets = [8, 10, 13, 17, 20];
const azimuthFontSize = 6.5;
/** Places beside a side, as shares of its length from its middle. */
const sideShifts = [0, -0.1, 0.1, -0.2, 0.2, -0.3, 0.3, -0.4, 0.4];

interface PageSide {
  index: number;
  tier: Exclude<SegmentLabelTier, 'skip'>;
  length: number;
  middle: PagePoint;
  /** Unit vectors along the side and outward from it. */
  along: PagePoint;
  outward: PagePoint;
  /** Rotation at which its texts read from left to right. */
  rot: number;
}

/** The sides long enough for a text, the longest first. */
function describeSides(
  { pts, segments, centX, centY }: PlanLabelInput,
  lengths: readonly number[],
): PageSide[] {
  const sides = lengths.flatMap((length, index): PageSide[] => {
    const tier = classifySegmentLabel(length, segments[index].distance);
    if (tier === 'skip') return [];
    const a = pts[index];
    const b = pts[(index + 1) % pts.length];
    const middle = { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
    const along = { x: (b.x - a.x) / length, y: (b.y - a.y) / length };
    const facesCentroid = -along.y * (centX - middle.x) + along.x * (centY - middle.y) >= 0;
    const outward = facesCentroid ? { x: along.y, y: -along.x } : { x: -along.y, y: along.x };
    const angle = (Math.atan2(along.y, along.x) * 180) / Math.PI;
    const rot = Math.abs(angle) > 90 ? angle + 180 : angle;
    return [{ index, tier, length, middle, along, outward, rot }];
  });
  return sides.sort((a, b) => b.length - a.length);
}

function placeDistances(
  sides: readonly PageSide[],
  insideFirst: boolean,
  input: PlanLabelInput,
  obstacles: LabelBox[],
): SegmentLabelPlacement[] {
  const placements = input.segments.slice(0, input.pts.length).map(
    ({ distance, azimuthDMS }): SegmentLabelPlacement => ({
      hidden: true,
      dmx: 0,
      dmy: 0,
      amx: 0,
      amy: 0,
      rot: 0,
      distFs: 0,
      showAz: false,
      dist: distance.toFixed(2),
      az: azimuthDMS,
    }),
  );
  for (const side of sides) {
    const { index, tier, middle, rot } = side;
    const text = `${placements[index].dist} m`;
    const offsets = insideFirst
      ? crowdedDistanceOffsets
      : distanceOffsets[tier === 'full' ? 'full' : 'medium'];
    let distFs = distanceFontSizes[tier];
    const signs: Sign[] = insideFirst ? [-1, 1] : [1, -1];
    let place = findSideTextPlace(side, text, distFs, offsets, signs, input, obstacles);
    if (!place) {
      distFs = crowdedDistanceFontSize;
      place = findSideTextPlace(side, text, distFs, crowdedDistanceOffsets, signs, input, obstacles);
    }
    if (!place) continue;
    Object.assign(placements[index], { hidden: false, dmx: place.x, dmy: place.y, rot, distFs });
    Object.assign(placements[index], { amx: middle.x, amy: middle.y });
  }
  return placements;
}

function placeAzimuths(
  sides: readonly PageSide[],
  placements: readonly SegmentLabelPlacement[],
  input: PlanLabelInput,
  obstacles: LabelBox[],
): void {
  for (const side of sides) {
    const placement = placements[side.index];
    if (placement.hidden || side.tier === 'compact') continue;
    const { middle, outward } = side;
    const distanceAt = (placement.dmx - middle.x) * outward.x + (placement.dmy - middle.y) * outward.y;
    const sameSide: Sign = distanceAt > 0 ? 1 : -1;
    const find = (offsets: readonly number[], sign: Sign) =>
      findSideTextPlace(side, placement.az, azimuthFontSize, offsets, [sign], input, obstacles);
    // Across the line from its distance an azimuth is taken for this side's only where it stands close.
    const place =
      find(azimuthOffsets[side.tier], sameSide) ?? find(closeAzimuthOffsets, sameSide === 1 ? -1 : 1);
    if (place) Object.assign(placement, { showAz: true, amx: place.x, amy: place.y });
  }
}

/** Outward or inward from a side. */
type Sign = 1 | -1;

/** As near to the line as there is room, anywhere along it, before it moves away. */
function findSideTextPlace(
  { index, length, middle, along, outward, rot }: PageSide,
  text: string,
  fontSize: number,
  offsets: readonly number[],
  signs: readonly Sign[],
  { pts, sideX }: PlanLabelInput,
  obstacles: LabelBox[],
): PagePoint | undefined {
  for (const offset of offsets) {
    for (const sign of signs) {
      for (const shift of sideShifts) {
        const place = {
          x: middle.x + outward.x * offset * sign + along.x * shift * length,
          y: middle.y + outward.y * offset * sign + along.y * shift * length,
        };
        if (place.x > sideX - 14 || !isNearestSide(place, index, pts)) continue;
        const boxes = computeSlantedTextBoxes(place, text, fontSize, rot);
        if (boxes.some((box) => overlapsAnyBox(box, obstacles) || isOnOutline(box, pts))) continue;
        obstacles.push(...boxes);
        return place;
      }
    }
  }
  return undefined;
}

/** Whether a reader would take a text at this place for the given side's and no other's. */
function isNearestSide(place: PagePoint, index: number, pts: readonly PagePoint[]): boolean {
  const distanceTo = (side: number) =>
    squaredDistanceToSegment(place.x, place.y, pts[side], pts[(side + 1) % pts.length]);
  const own = distanceTo(index);
  return pts.every((_, side) => side === index || distanceTo(side) >= own - 1e-6);
}
