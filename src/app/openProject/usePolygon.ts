import { useMemo } from 'react';
import { buildMemorialModel, renderMemorialText } from '../../core/memorial';
import { describeProperty } from '../../core/propertyInfo';
import { trimTexts } from '../../core/trimTexts';
import { keepsVertexNames } from '../../core/vertexNames';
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

/** What is printed of property and company. */
export function usePrintedTexts({ companyInfo, project: { propertyInfo, sigefProvided } }: AppState) {
  const { sncr } = sigefProvided;
  return {
    info: useMemo(() => describeProperty(propertyInfo, { sncr }), [propertyInfo, sncr]),
    companyInfo: useMemo(() => trimTexts(companyInfo), [companyInfo]),
  };
}

/** What the screens that hand over documents are given, or null while the project can't have any. */
export function useExportProject(state: AppState) {
  const {
    photos,
    project: { parsedData },
  } = state;
  const { info, companyInfo } = usePrintedTexts(state);
  const polygon = usePolygon(state);
  const coordinateSystem = parsedData?.info.coordinateSystem ?? '';
  const memorial = useMemo(
    () => (polygon ? renderMemorialText(polygon, info, coordinateSystem) : ''),
    [polygon, info, coordinateSystem],
  );
  return polygon && parsedData && { polygon, info, parsedData, memorial, companyInfo, photos };
}
