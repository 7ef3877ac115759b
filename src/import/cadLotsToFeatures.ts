import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { closeRing } from '../core/geometry/ring';
import type { PublicFeature } from '../core/publicFeature';
import type { PlaneVertex } from '../core/ringGeometry';
import { isEasting, isUtmLatitude } from '../core/utmRanges';
import type { LonLat } from '../core/webMercator';
import { isAtLeastHalf } from './cadMarkers';
import { isGeographicVertexSet } from './cadPlacement';
import type { CadParcelOption } from './results';
import { isOnEarth } from './writtenAngles';

type Lots = readonly Pick<CadParcelOption, 'vertices'>[];

const lotWarning =
  'Lote reconstruído do desenho CAD para conferência sobre o satélite. Confira a geometria antes de usar em documentos técnicos.';

const verticesOf = (lots: Lots) =>
  lots.map((lot) => lot.vertices ?? []).filter((vertices) => vertices.length >= 3);

/** Whether the lots stand in longitude and latitude. */
export const isGeographicLotSet = (lots: Lots): boolean =>
  isGeographicVertexSet(
    verticesOf(lots)
      .flat()
      .map(({ e, n }) => ({ x: e, y: n })),
  );

/** Whether the lots have a place in the world: degrees, or eastings of a UTM zone. */
export function isGeoreferencedLotSet(lots: Lots): boolean {
  const vertices = verticesOf(lots).flat();
  if (vertices.length === 0) return false;
  return isGeographicLotSet(lots) || vertices.every(({ e }) => isEasting(Math.abs(e)));
}

/** The lots of a drawing as polygons for the map; those without a place in the world are left out. */
export function convertCadLotsToFeatures(
  lots: readonly CadParcelOption[],
  coordinateSystem: string,
  fileName: string,
): PublicFeature[] {
  if (!isGeoreferencedLotSet(lots)) return [];
  const isGeographic = isGeographicLotSet(lots);
  const system = readCoordinateSystem(coordinateSystem);
  const toLonLat = (vertex: PlaneVertex): LonLat => {
    if (isGeographic) return [vertex.e, vertex.n];
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  };

  return lots.flatMap((lot) => {
    const vertices = lot.vertices ?? [];
    if (vertices.length < 3) return [];
    const ring = closeRing(vertices.map(toLonLat));
    // Eastings of a town's own grid pass for those of a zone; its northings then lie at a pole.
    if (!ring.every(([lon, lat]) => isOnEarth(lat, lon) && isUtmLatitude(lat))) return [];

    const names = vertices.map((vertex) => vertex.name?.trim());
    const keepsNames = isAtLeastHalf(names.filter(Boolean).length, names.length);
    const properties = {
      lote: lot.name,
      arquivo: fileName,
      area: lot.areaLabel ?? '',
      ...(keepsNames && { vertices: names.map((name, i) => name || `P${i + 1}`) }),
    };
    return {
      id: `cadlote_${lot.id}`,
      sourceId: 'imported-survey',
      sourceLabel: lot.name,
      confidenceLevel: 'user' as const,
      geometry: { type: 'Polygon' as const, coordinates: [ring] },
      properties,
      sanitizedProperties: properties,
      isUsableAsProject: true,
      warning: lotWarning,
    };
  });
}
