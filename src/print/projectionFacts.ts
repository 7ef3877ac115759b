import { isOnGlobe, readCoordinateSystem } from '../core/coordinateSystem';
import type { DocumentContext } from '../core/documentContext';
import { formatScaleFactor } from '../core/format';
import { formatConvergence } from '../core/formatAngle';
import { missingMark } from '../core/formatText';
import { computeCentralMeridian, computeSurveyGrid } from '../core/utmGrid';

export interface ProjectionFacts {
  /** None when the survey is not in UTM. */
  utm?: { zone: string; meridian: number };
  scaleFactor: string;
  convergence: string;
}

const noProjection: ProjectionFacts = { scaleFactor: missingMark, convergence: missingMark };

/** Zone, point scale factor and grid convergence at the middle of the property. */
export function describeProjection({
  coordSystem,
  centroid,
}: Pick<DocumentContext, 'coordSystem' | 'centroid'>): ProjectionFacts {
  return coordSystem.projection === 'UTM' ? describeSheetProjection(coordSystem.raw, centroid) : noProjection;
}

/** The same for plan sheets: a survey that names no zone counts as one in the usual zone. */
export function describeSheetProjection(
  coordinateSystem: string,
  centroid: DocumentContext['centroid'],
): ProjectionFacts {
  // A local grid, such as a total station's.
  if (!isOnGlobe({ centroid }, coordinateSystem)) return noProjection;
  const system = readCoordinateSystem(coordinateSystem);
  const { k, convergenceDeg } = computeSurveyGrid(centroid, system);
  return {
    utm: { zone: system.zone, meridian: computeCentralMeridian(system.zone) },
    scaleFactor: formatScaleFactor(k),
    convergence: formatConvergence(convergenceDeg),
  };
}
