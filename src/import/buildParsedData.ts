import type { ParsedData, SurveyFormat } from '../core/records';
import type { ImportFormat, ImportResult } from './results';

const surveyFormats: { [format in ImportFormat]?: SurveyFormat } = { ods: 'ODS', 'sigef-pdf': 'SIGEF_PDF' };

/** The project's survey; a coordinate system that the user chose goes before the file's own. */
export function buildParsedData(result: ImportResult, chosenCoordinateSystem?: string): ParsedData {
  const { info, points, boundaries, prefilledInfo, importedSigef, preserveVertexNames } = result;
  return {
    info: {
      name: info?.name ?? '',
      coordinateSystem: chosenCoordinateSystem ?? result.coordSystem ?? info?.coordinateSystem ?? '',
      distanceUnit: info?.distanceUnit ?? 'm',
      version: info?.version,
      operator: info?.operator,
    },
    points,
    format: surveyFormats[result.detectedFormat] ?? 'LS7',
    boundaries,
    prefilledInfo,
    importedSigef,
    preserveVertexNames,
  };
}
