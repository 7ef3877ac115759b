import { useMemo } from 'react';
import { renderMemorialText } from '../../core/memorial/memorialText';
import { describeProperty } from '../../core/memorial/propertyInfo';
import { trimTexts } from '../../core/texts';
import { listPhotographs } from '../../photos/photographs';
import type { AppState } from '../appState';
import { usePolygon } from './usePolygon';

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
  // A new division of the farm, or another device, may have taken away the vertex of a photo.
  const shownPhotos = useMemo(
    () =>
      new Map(listPhotographs(parsedData?.points ?? [], photos).map(({ point, photo }) => [point.id, photo])),
    [parsedData, photos],
  );
  return polygon && parsedData && { polygon, info, parsedData, memorial, companyInfo, photos: shownPhotos };
}
