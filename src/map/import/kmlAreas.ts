import { type KmlShapes, readKmlShapes } from '../../core/kmlShapes';
import type { PublicFeature } from '../../core/publicFeature';
import { buildImportedFeature, type LeftOutShapes } from '../../registries/importedLayers';

/** The areas of a file, and what it has beside them. */
export interface FileAreas {
  features: readonly PublicFeature[];
  leftOut: LeftOutShapes;
}

/** The areas of a KML. Undefined when it has none, or is the drawing of one survey, which is read as such. */
export function readKmlAreas(text: string): FileAreas | undefined {
  const shapes = readKmlShapes(text);
  if (!shapes || isOneSurvey(shapes)) return undefined;
  const { areas, points, lineCount } = shapes;
  const features = areas.flatMap(({ name, data, polygons }) => {
    const geometry =
      polygons.length === 1
        ? { type: 'Polygon', coordinates: polygons[0] }
        : { type: 'MultiPolygon', coordinates: polygons };
    const properties = name ? { ...data, nome: name } : data;
    return buildImportedFeature({ type: 'Feature', geometry, properties }, { layerName: name }) ?? [];
  });
  if (features.length === 0) return undefined;
  return {
    features,
    leftOut: { points: points.length, lines: lineCount, unread: areas.length - features.length },
  };
}

/**
 * Whether a KML has one outline, alone or with a pin at each corner: read as a survey its vertices keep their names.
 */
function isOneSurvey({ areas, points, lineCount }: KmlShapes): boolean {
  const [ring, ...others] = areas.flatMap(({ polygons }) => polygons.flat());
  if (!ring || others.length > 0 || lineCount > 0) return false;
  const corners = ring.slice(0, -1).map(([lon, lat]) => [lon, lat]);
  return points.length === 0 || String(points) === String(corners);
}
