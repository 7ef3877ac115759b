/*
 * Maps what an importer found to the project's survey record: the detected format picks the labels
 * from two tables, gaps in the survey's details get defaults, and the rest passes through
 * unchanged.
 */
import type { ParsedData, SurveyFormat } from '../core/records';
import type { ImportFormat, ImportResult } from './results';

/**
 * A format without an entry, such as kml or dxf, ends up as 'LS7'.
 */
const surveyFormats: { [format in ImportFormat]?: SurveyFormat } = { ods: 'ODS', 'sigef-pdf': 'SIGEF_PDF' };

/**
 * Without an entry here, fileKind stays undefined; there is no default.
 */
const fileKinds: { [format in ImportFormat]?: string } = {
  'landstar-html': 'LandStar',
  kml: 'KML',
  'generic-csv': 'CSV',
  ods: 'ODS',
  'sigef-pdf': 'PDF SIGEF',
  dxf: 'DXF',
  dwg: 'DWG',
};

/** The project's survey; a coordinate system that the user chose goes before the file's own. */
export function buildParsedData(result: ImportResult, chosenCoordinateSystem?: string): ParsedData {
  // info may be missing, hence the optional chaining. Since ?? skips only null and undefined, an
  // empty chosenCoordinateSystem still wins over the file's.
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
    fileKind: fileKinds[result.detectedFormat],
    boundaries,
    prefilledInfo,
    importedSigef,
    preserveVertexNames,
  };
}
