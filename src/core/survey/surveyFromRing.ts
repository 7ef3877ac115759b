import { projectRing } from '../geometry/ringMeasures';
import type { ParsedData } from '../records';
import { nameUtmSystem } from '../systems/systemText';
import { autonomousSolution } from './gnssSolution';
import { refuseFewVertices } from './manualSurvey';
import { isTraced, nameCorners, nameRing, type RingVertex } from './ringVertex';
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

/** Metres; from the first vertex on all numbers stay above 0, as on a total station. */
const originStepM = 1000;

/**
 * The survey of a ring that lies nowhere on the earth: with its lengths, azimuths and area, on a grid of its own that
 * begins at the first vertex.
 */
export function buildLocalSurvey(vertices: readonly RingVertex[]): ParsedData {
  const [, second] = vertices;
  // The first vertex is only where the grid begins: what is known of the others follows from how they came about.
  const ring = vertices.map(({ source, ...vertex }, index) => ({
    ...vertex,
    source: (index === 0 ? second?.source : source) ?? 'sketched',
  }));
  const { info, points, ...survey } = buildParsedDataFromLatLon(ring);
  const [first] = points;
  const originOf = (axis: 'e' | 'n') => {
    const least = Math.min(...points.map((point) => point[axis] - first![axis]));
    return originStepM * (1 + Math.floor(-least / originStepM));
  };
  const [originE, originN] = [originOf('e'), originOf('n')];
  return {
    ...survey,
    info: { ...info, coordinateSystem: '' },
    points: points.map((point) => ({
      ...point,
      e: point.e - first!.e + originE,
      n: point.n - first!.n + originN,
    })),
  };
}
