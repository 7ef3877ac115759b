import { nameUtmSystem } from '../../core/systemText';
import { checkPointRanges } from '../checkPointRanges';
import { normalizeRawPoints } from '../normalize';
import type { RawPoint } from '../rawPoints';
import { type ImportOptions, type ImportResult, noticeNoPoints } from '../results';
import type { CadBoundary } from './cadBoundary';
import type { CadLot } from './cadLots';
import { isAtLeastHalf, nameCorners } from './cadMarkers';
import { isGeographicVertexSet } from './cadPlacement';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { nameVerticesFromTexts } from './cornerNames';
import { findCurvedSides } from './curvedSides';

export type CadFormat = 'dxf' | 'dwg';

/** A drawing with all that its reading depends on. */
export interface CadSource {
  drawing: CadDrawing;
  format: CadFormat;
  options: ImportOptions;
}

export function buildCadPoints(
  boundary: CadBoundary,
  { drawing, format, options }: CadSource,
  lot?: CadLot,
): ImportResult {
  const { vertices } = boundary;
  const names = nameVertices(vertices, drawing);
  const isGeographic = isGeographicVertexSet(vertices);
  // Drawings seldom have heights: a 0 spares a warning for each vertex, and documents print no height for it.
  const rows = vertices.map(({ x, y, z = 0 }, i): RawPoint => {
    const name = names?.[i];
    return isGeographic ? { name, lat: y, lon: x, h: z } : { name, e: x, n: y, h: z };
  });
  const normalized = normalizeRawPoints(rows, { utmZone: options.utmZone, parserId: format });
  const { points, usedZone } = normalized;
  return {
    points,
    skipped: normalized.invalidIndices.flatMap((i) => rows[i] ?? []),
    warnings: [
      ...boundary.warnings,
      ...findCurvedSides(vertices, drawing),
      ...normalized.warnings,
      ...checkPointRanges(points).warnings,
    ],
    errors: noticeNoPoints(points, 'Nenhum ponto válido foi encontrado no desenho.'),
    info: lot?.name ? { name: lot.name } : undefined,
    detectedFormat: format,
    // Drawings in degrees come from map programs, whose datum this is.
    coordSystem: options.coordSystem ?? (usedZone && nameUtmSystem('WGS84', usedZone)),
    needsCoordinateSystem: !isGeographic && options.coordSystem === undefined,
    preserveVertexNames: names ? true : undefined,
    sourceParcel: lot?.name,
  };
}

/**
 * The names that the vertices have already, else those of the texts beside them, else those of the markers on them; none when
 * they name less than half.
 */
function nameVertices(
  vertices: readonly BoundaryVertex[],
  drawing: CadDrawing,
): (string | undefined)[] | undefined {
  const nameMost = (names: (string | undefined)[]) =>
    isAtLeastHalf(names.filter(Boolean).length, names.length) ? names : undefined;
  return (
    nameMost(vertices.map(({ name }) => name)) ??
    nameMost(nameVerticesFromTexts(vertices, drawing.texts)) ??
    nameMost(nameCorners(vertices, drawing).map(({ name }) => name))
  );
}
