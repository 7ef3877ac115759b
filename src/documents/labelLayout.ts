import type { MemorialSegment, SurveyPoint } from '../core/records';
import { computeVertexObstacle, type LabelBox, type PageLine } from './labelBoxes';
import { type NeighbourName, placeNeighbourNames } from './neighbourNames';
import type { PagePoint } from './planGeometry';
import { describeSides, placeAzimuths, placeDistances, type SegmentLabelPlacement } from './sideLabels';
import { nameVertices, type VertexLabelPlacement } from './vertexLabels';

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
  /** Where the neighbours' names may stand, outside the perimeter; without it they are not drawn. */
  frame?: LabelBox;
}

export interface PlanLabelLayout {
  vertexLabels: VertexLabelPlacement[];
  segmentLabels: SegmentLabelPlacement[];
  neighbours: NeighbourName[];
}

/** The note on a plan that has no room for every vertex name; it follows the word "Vértice". */
export const unnamedVertexNote = 'sem nome: na ordem do quadro';

/** Places the names of vertices and sides of a plan so that no text lies on another. */
export function layoutPlanLabels(input: PlanLabelInput): PlanLabelLayout {
  const { obstacles, ...labels } = arrangeBest(input);
  const leaders = listLeaders(labels.vertexLabels);
  const neighbours = input.frame
    ? placeNeighbourNames(input.pts, input.segments, input.frame, obstacles, leaders)
    : [];
  return { ...labels, neighbours };
}

function listLeaders(vertexLabels: readonly VertexLabelPlacement[]): PageLine[] {
  return vertexLabels
    .filter(({ showLabel, useLeader }) => showLabel && useLeader)
    .map(({ cx, cy, lx, ly }) => ({ x1: cx, y1: cy, x2: lx, y2: ly }));
}

interface Arrangement extends Omit<PlanLabelLayout, 'neighbours'> {
  /** Everything placed, and what was there before. */
  obstacles: LabelBox[];
}

function arrangeBest(input: PlanLabelInput): Arrangement {
  const usual = arrangeLabels(input, false);
  const [names, distances] = countLabels(usual);
  if (names + distances === 2 * input.pts.length) return usual;
  const withSidesFirst = arrangeLabels(input, true);
  const [otherNames, otherDistances] = countLabels(withSidesFirst);
  // A missing vertex name counts twice: without it the vertex can't be found in the table. A side's distance stands
  // in the table anyway.
  return 2 * otherNames + otherDistances > 2 * names + distances ? withSidesFirst : usual;
}

function countLabels({ vertexLabels, segmentLabels }: Arrangement): [names: number, distances: number] {
  return [
    vertexLabels.filter(({ showLabel }) => showLabel).length,
    segmentLabels.filter(({ hidden }) => !hidden).length,
  ];
}

/**
 * Vertices are named first, then sides where room is left. On a crowded plan more fits the other way round: the
 * distances along the inner side of the outline, the vertices outside.
 */
function arrangeLabels(input: PlanLabelInput, sidesFirst: boolean): Arrangement {
  const { pts } = input;
  /** Everything placed so far; each later text keeps clear of all of it. */
  const obstacles = [...pts.map(({ x, y }) => computeVertexObstacle(x, y)), ...(input.obstacles ?? [])];
  const { labels: segmentLabels, sides } = describeSides(input);
  if (sidesFirst) placeDistances(sides, true, input, obstacles);
  const vertexLabels = nameVertices(input, !sidesFirst, obstacles);
  const ground = { ...input, leaders: listLeaders(vertexLabels) };
  if (!sidesFirst) placeDistances(sides, false, ground, obstacles);
  placeAzimuths(sides, ground, obstacles);
  return { vertexLabels, segmentLabels, obstacles };
}
