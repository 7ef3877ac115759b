import type { NeighbourName } from './findNeighbourName';
import {
  computeVertexObstacle,
  type LabelBox,
  listSides,
  type PageLine,
  type PlanLabelInput,
} from './labelBoxes';
import { placeNeighbourNames } from './placeNeighbourNames';
import {
  describeSideLabels,
  listPageSides,
  type PageSide,
  placeAzimuths,
  placeDistances,
  type SegmentLabelPlacement,
  type SideTextGround,
  type SideTexts,
} from './sideLabels';
import { type NamedVertices, nameVertices, pickLedLabels, type VertexLabelPlacement } from './vertexLabels';

export interface PlanLabelLayout {
  vertexLabels: VertexLabelPlacement[];
  segmentLabels: SegmentLabelPlacement[];
  neighbours: NeighbourName[];
}

/** Places the names of vertices and sides of a plan so that no text lies on another. */
export function layoutPlanLabels(input: PlanLabelInput): PlanLabelLayout {
  const { taken, vertexLabels, segmentLabels } = arrangeBest(input);
  const neighbours = placeNeighbourNames(input.pts, input.segments, {
    frame: input.frame,
    obstacles: taken,
    leaders: listLeaders(vertexLabels),
  });
  return { vertexLabels, segmentLabels, neighbours };
}

function listLeaders(vertexLabels: readonly VertexLabelPlacement[]): PageLine[] {
  return pickLedLabels(vertexLabels).map(({ cx, cy, lx, ly }) => ({ x1: cx, y1: cy, x2: lx, y2: ly }));
}

interface Arrangement extends Omit<PlanLabelLayout, 'neighbours'> {
  /** By all that is placed, and by what was there before. */
  taken: LabelBox[];
}

/** On a crowded plan more texts fit when the sides have theirs first. */
function arrangeBest(input: PlanLabelInput): Arrangement {
  const usual = arrangeVerticesFirst(input);
  if (rateArrangement(usual) === 3 * input.pts.length) return usual;
  const withSidesFirst = arrangeSidesFirst(input);
  return rateArrangement(withSidesFirst) > rateArrangement(usual) ? withSidesFirst : usual;
}

/** Three points for each vertex whose name and side are written. */
function rateArrangement({ vertexLabels, segmentLabels }: Arrangement): number {
  const names = vertexLabels.filter(({ showLabel }) => showLabel).length;
  const distances = segmentLabels.filter(({ hidden }) => !hidden).length;
  // A name counts twice: without it the vertex can't be found in the table. A side's distance stands there anyway.
  return 2 * names + distances;
}

/** Each text keeps off all that was placed before it. */
function arrangeVerticesFirst(input: PlanLabelInput): Arrangement {
  const sides = listPageSides(input);
  const names = nameVertices(input, listObstacles(input), 'outward');
  const distances = placeDistances(sides, buildSideGround(input, names), 'outside');
  return addAzimuths(input, sides, distances.texts, { labels: names.labels, taken: distances.taken });
}

/** The distances stand along the inner side of the outline, the vertices' names outside. */
function arrangeSidesFirst(input: PlanLabelInput): Arrangement {
  const sides = listPageSides(input);
  const unnamed = { labels: [], taken: listObstacles(input) };
  const distances = placeDistances(sides, buildSideGround(input, unnamed), 'inside');
  const names = nameVertices(input, distances.taken, 'nearest');
  return addAzimuths(input, sides, distances.texts, names);
}

function addAzimuths(
  input: PlanLabelInput,
  sides: readonly PageSide[],
  distances: SideTexts,
  named: NamedVertices,
): Arrangement {
  const azimuths = placeAzimuths(sides, distances, buildSideGround(input, named));
  return {
    vertexLabels: named.labels,
    segmentLabels: describeSideLabels(input, distances, azimuths.texts),
    taken: azimuths.taken,
  };
}

function buildSideGround({ pts, sideX }: PlanLabelInput, { labels, taken }: NamedVertices): SideTextGround {
  return { outline: listSides(pts), leaders: listLeaders(labels), taken, sideX };
}

function listObstacles({ pts, obstacles }: PlanLabelInput): LabelBox[] {
  return [...pts.map(({ x, y }) => computeVertexObstacle(x, y)), ...obstacles];
}
