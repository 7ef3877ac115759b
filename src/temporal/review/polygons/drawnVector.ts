import { isPointInRing } from '../../../core/geometry/ring';
import { geometryAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import type { LatLon, LonLat } from '../../../core/records';
import { leastPolygonM2 } from '../record/surveyAreas';
import { vectorDedupKey } from '../record/surveyKey';
import type { TemporalClass, TemporalObservation, TemporalVector } from '../record/surveyModel';

interface DrawnPolygon {
  corners: readonly LatLon[];
  /** The observation that it is drawn for. */
  observation: TemporalObservation | undefined;
  classe: TemporalClass;
  /** The polygons that the survey has already. */
  others: readonly TemporalVector[];
}

/** A polygon needs as many corners. */
export const fewestCorners = 3;

/**
 * The drawn polygon as a part of the survey. Returns a sentence for the user if it can't be one, and undefined while it
 * has too few corners.
 */
export function buildDrawnVector({
  corners,
  observation,
  classe,
  others,
}: DrawnPolygon): TemporalVector | string | undefined {
  if (!observation) return 'Crie ou selecione uma observação antes de vetorizar.';
  if (observation.status === 'revisado_sem_ocorrencia') {
    return 'Esta observação foi concluída sem ocorrência. Altere o resultado antes de vetorizar.';
  }
  if (corners.length < fewestCorners) return undefined;
  const ring = [...corners, ...corners.slice(0, 1)].map(({ lat, lon }): LonLat => [lon, lat]);
  const areaM2 = geometryAreaM2({ type: 'Polygon', coordinates: [ring] });
  if (!(areaM2 >= leastPolygonM2)) {
    return `O polígono é degenerado ou tem área inferior a ${leastPolygonM2} m². Revise os pontos.`;
  }
  const vector: TemporalVector = {
    id: newDrawnVectorId(),
    year: observation.year,
    classe,
    rings: [ring],
    source: 'desenho',
    areaHa: squareMetresToHectares(areaM2),
    observationId: observation.id,
    createdAt: new Date().toISOString(),
  };
  const key = vectorDedupKey(vector);
  return key !== null && others.some((other) => vectorDedupKey(other) === key)
    ? 'Este polígono já está registrado no mesmo ano e classe.'
    : vector;
}

let drawnCount = 0;

export function newDrawnVectorId(): string {
  drawnCount += 1;
  return `des-${Date.now().toString(36)}-${drawnCount.toString(36)}`;
}

const toPoint = ([x, y]: LonLat) => ({ x, y });

/**
 * A polygon with the outline and the class of the drawn one. Its holes stay, but for those that the new outline cuts or
 * leaves outside: there they would count as ground of their own.
 */
export function takeOutline(
  vector: TemporalVector,
  { rings: [outline = []], classe }: TemporalVector,
): TemporalVector {
  const corners = outline.map(toPoint);
  const holes = vector.rings
    .slice(1)
    .filter((hole) => hole.every((place) => isPointInRing(toPoint(place), corners)));
  const rings = [outline, ...holes];
  const areaHa = squareMetresToHectares(geometryAreaM2({ type: 'Polygon', coordinates: rings }));
  return { ...vector, rings, areaHa, classe, updatedAt: new Date().toISOString() };
}
