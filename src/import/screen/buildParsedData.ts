/*
 * Turns an import result into the survey record, filling gaps in its info with defaults; points
 * and boundaries are passed on as they are, not copied.
 */
import type { ParsedData } from '../../core/records';
import { findImportFormat } from '../formats';
import type { ImportResult } from '../results';

/** The project's survey; a coordinate system that the user chose goes before the file's own. */
export function buildParsedData(
  result: ImportResult,
  chosenCoordinateSystem?: string,
  isZoneGuessed = false,
): ParsedData {
  const { info, points, boundaries, prefilledInfo, importedSigef, preserveVertexNames } = result;
  // Where no format is found, the survey counts as 'LS7' and its `fileKind` stays undefined.
  const format = findImportFormat(result.detectedFormat);
  return {
    info: {
      name: info?.name ?? '',
      coordinateSystem: chosenCoordinateSystem ?? result.coordSystem ?? info?.coordinateSystem ?? '',
      ...(isZoneGuessed && { isZoneGuessed }),
      distanceUnit: info?.distanceUnit ?? 'm',
      version: info?.version,
      operator: info?.operator,
    },
    points,
    format: format?.surveyFormat ?? 'LS7',
    fileKind: format?.fileKind,
    boundaries,
    prefilledInfo,
    importedSigef,
    preserveVertexNames,
  };
}
