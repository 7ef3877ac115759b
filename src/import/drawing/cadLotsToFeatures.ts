import type { PublicFeature } from '../../core/earth/publicFeature';
import { closeRing } from '../../core/geometry/ring';
import type { LonLat, PlaneVertex } from '../../core/records';
import { readCoordinateSystem, surveyToLatLon } from '../../core/systems/coordinateSystem';
import { isEasting, isUtmLatitude } from '../../core/systems/utmZones';
import type { CadParcelOption } from '../results';
import { isOnEarth } from '../writtenAngles';
import { isAtLeastHalf } from './cadMarkers';
import { isGeographicVertexSet } from './cadPlacement';

type LotShape = Pick<CadParcelOption, 'vertices'>;

const lotWarning =
  'Lote reconstruído do desenho CAD para conferência sobre o satélite. Confira a geometria antes de usar em documentos técnicos.';

/** Whether it can be drawn: a drawing's markers, which are offered beside its lots, have no outline. */
export const hasOutline = ({ vertices = [] }: LotShape) => vertices.length >= 3;

const listCorners = (lots: readonly LotShape[]) =>
  lots.filter(hasOutline).flatMap(({ vertices = [] }) => vertices);

/** Whether the lots stand in longitude and latitude. */
export const isGeographicLotSet = (lots: readonly LotShape[]): boolean =>
  isGeographicVertexSet(listCorners(lots).map(({ e, n }) => ({ x: e, y: n })));

/** Whether the lots have a place in the world: degrees, or eastings of a UTM zone. */
export function isGeoreferencedLotSet(lots: readonly LotShape[]): boolean {
  const corners = listCorners(lots);
  if (corners.length === 0) return false;
  return isGeographicLotSet(lots) || corners.every(({ e }) => isEasting(Math.abs(e)));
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

  return lots.filter(hasOutline).flatMap((lot) => {
    const { vertices = [] } = lot;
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
