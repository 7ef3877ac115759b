/*
 * Derives the sides, area, perimeter and centroid of a parcel from its ordered vertices. Labels
 * are settled first, then each side is measured between two neighbouring corners, the last one
 * leading back to the first.
 */
import { formatAzimuthDms } from '../format/formatAngle';
import { sidesOf } from '../geometry/ring';
import {
  computeRingAreaEn,
  computeRingPerimeterEn,
  computeSideAzimuth,
  computeSideDistance,
  computeVertexCentroid,
} from '../geometry/ringGeometry';
import type { ConfrontanteList, MemorialModel, MemorialSegment, SurveyPoint } from '../records';
import { labelVertices } from '../survey/vertexNames';

/** The perimeter as documents describe it: its sides with their measures and neighbours, area and length. */
export function buildMemorialModel(
  vertices: SurveyPoint[],
  confrontantes: ConfrontanteList,
  preserveNames = false,
): MemorialModel {
  const labels = labelVertices(vertices, preserveNames);
  // Pairing each vertex with its label lets a side carry both ends' labels without index
  // arithmetic at the closing side.
  const corners = vertices.map((vertex, i) => ({ vertex, label: labels[i]! }));
  // Side i starts at vertex i and takes neighbour i, so both lists must keep the same order; a
  // missing neighbour becomes empty text.
  const segments = sidesOf(corners).map(([{ vertex: from, label: fromLabel }, end], i): MemorialSegment => {
    const { vertex: to, label: toLabel } = end;
    const azimuth = computeSideAzimuth(from, to);
    return {
      from,
      to,
      fromLabel,
      toLabel,
      distance: computeSideDistance(from, to),
      azimuth,
      azimuthDMS: formatAzimuthDms(azimuth),
      confrontante: confrontantes[i] ?? '',
    };
  });
  // Holds the caller's vertex array itself, so later changes to it would no longer match the
  // measures.
  return {
    vertices,
    segments,
    area: computeRingAreaEn(vertices),
    perimeter: computeRingPerimeterEn(vertices),
    centroid: computeVertexCentroid(vertices),
    preserveNames,
  };
}
