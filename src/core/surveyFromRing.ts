import { autonomousSolution } from './gnssSolution';
import { refuseFewVertices } from './manualSurvey';
import type { ParsedData } from './records';
import { projectRing } from './ringMeasures';
import { isTraced, nameCorners, nameRing, type RingVertex } from './ringVertex';
import { nameUtmSystem } from './systemText';
import { mayBeSurveyed } from './vertexSources';

/** The survey of a ring on a map. Throws a sentence for the user when there are fewer than 3 vertices. */
export function buildParsedDataFromLatLon(
  vertices: readonly RingVertex[],
  elevations?: readonly (number | null | undefined)[],
): ParsedData {
  refuseFewVertices(vertices);
  const positions = projectRing(vertices);
  const names = nameCorners(vertices);
  return {
    info: {
      name: isTraced(vertices) ? 'Desenho Satélite' : nameRing(vertices),
      coordinateSystem: nameUtmSystem('SIRGAS 2000', positions[0]!.zone),
      distanceUnit: 'm',
    },
    points: positions.map(({ e, n }, index) => {
      const { name = names[index]!, h, measurement, source = 'traced' } = vertices[index]!;
      // Surveyed vertices get no height from the terrain model: it would be taken for a measured one.
      const terrainHeight = mayBeSurveyed(source) ? undefined : elevations?.[index];
      return {
        id: `sat_${index}`,
        name,
        e,
        n,
        h: h ?? terrainHeight ?? 0,
        solution: autonomousSolution,
        pdop: 0,
        hrms: 0,
        vrms: 0,
        ...measurement,
        source,
      };
    }),
    format: 'LS7',
  };
}
