import { useMemo } from 'react';
import { buildMemorialModel, renderMemorialText } from '../core/memorial';
import type { AppState } from './appState';

/** The memorial model of the open project's perimeter, or null with fewer than three vertices. */
export function usePolygon({ project }: AppState) {
  const { orderedVertices, confrontantes, parsedData } = project;
  const keepsNames = parsedData?.preserveVertexNames ?? false;
  return useMemo(
    () =>
      orderedVertices.length >= 3 ? buildMemorialModel(orderedVertices, confrontantes, keepsNames) : null,
    [orderedVertices, confrontantes, keepsNames],
  );
}

/** What the screens that hand over documents are given, or null while the project can't have any. */
export function useExportProject(state: AppState) {
  const { companyInfo, photos, project } = state;
  const { parsedData, propertyInfo: info } = project;
  const polygon = usePolygon(state);
  const coordSystem = parsedData?.info.coordinateSystem ?? '';
  const memorial = useMemo(
    () => (polygon ? renderMemorialText(polygon, info, coordSystem) : ''),
    [polygon, info, coordSystem],
  );
  return polygon && parsedData && { polygon, info, parsedData, memorial, companyInfo, photos };
}
