import { useMemo } from 'react';
import { renderMemorialText } from '../../core/memorial/memorialText';
import { describeProperty } from '../../core/memorial/propertyInfo';
import { trimTexts } from '../../core/texts';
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
  return polygon && parsedData && { polygon, info, parsedData, memorial, companyInfo, photos };
}
