import { useMemo } from 'react';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { keepsVertexNames } from '../../core/survey/vertexNames';
import type { AppState } from '../appState';

/** The memorial model of the open project's perimeter, or null with fewer than three vertices. */
export function usePolygon({ project }: AppState) {
  const { orderedVertices, confrontantes, parsedData } = project;
  const isOfficial = parsedData?.preserveVertexNames;
  const shape = useMemo(
    () =>
      orderedVertices.length >= 3
        ? buildMemorialModel(orderedVertices, [], keepsVertexNames(orderedVertices, isOfficial))
        : null,
    [orderedVertices, isOfficial],
  );
  // A neighbour's name is typed letter by letter; the sides stay as they are.
  return useMemo(
    () =>
      shape && {
        ...shape,
        segments: shape.segments.map((side, i) => ({ ...side, confrontante: confrontantes[i] ?? '' })),
      },
    [shape, confrontantes],
  );
}
