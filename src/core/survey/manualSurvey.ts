import type { LatLon, ParsedData, PlaneVertex, SurveyPoint, VertexSource } from '../records';
import { nameUtmSystem, parseCoordinateSystem } from '../systems/systemText';
import { utmToLatLon } from '../systems/utmCoordinates';
import { type Hemisphere, isOnEarth, isUtmZone } from '../systems/utmZones';

/** A typed, pasted or captured perimeter vertex in UTM metres. */
export interface ManualVertex {
  e: number;
  n: number;
  name?: string;
  /** The id of its survey point, once a project was made from it: photos and neighbours are stored under it. */
  id?: string;
  /** How it came about, when it wasn't typed. */
  source?: VertexSource;
}

export const hemisphereNames: Record<Hemisphere, string> = { S: 'Sul', N: 'Norte' };

/**
 * Marks the points of a typed survey, where measured ones name their GNSS solution. What each of them is tells its
 * `source`: some were captured with the phone's receiver.
 */
const typedSolution = 'Manual';

export function vertexName(vertex: ManualVertex, index: number): string {
  return vertex.name?.trim() || `P${index + 1}`;
}

/** The zone number at the start of the text (22S counts as 22), or undefined outside 1 to 60. */
export function parseZoneNumber(text: string): number | undefined {
  const zone = Number.parseInt(text, 10);
  return isUtmZone(zone) ? zone : undefined;
}

/** Where the coordinates lie on the globe, or undefined when the zone has no such place. */
export function locateVertex({ e, n }: PlaneVertex, zoneLabel: string): LatLon | undefined {
  const place = utmToLatLon(e, n, zoneLabel);
  return isOnEarth(place) ? place : undefined;
}

export function formatUtmCoordinateSystem(zone: number, hemisphere: Hemisphere): string {
  return nameUtmSystem('SIRGAS 2000', `${zone}${hemisphere}`);
}

export function buildManualPoints(vertices: readonly ManualVertex[]): SurveyPoint[] {
  return vertices.map((vertex, index) => ({
    id: vertex.id ?? `man_${index}`,
    name: vertexName(vertex, index),
    e: vertex.e,
    n: vertex.n,
    h: 0,
    solution: typedSolution,
    pdop: 0,
    hrms: 0,
    vrms: 0,
    source: vertex.source ?? 'typed',
  }));
}

/** Of a perimeter. */
export const fewestVertices = 3;

/** Throws a sentence for the user where there are too few for a perimeter. */
export function refuseFewVertices({ length }: readonly unknown[]): void {
  if (length >= fewestVertices) return;
  throw new Error(`São necessários pelo menos ${fewestVertices} vértices para criar um projeto.`);
}

/** Throws below three vertices; the message is for the user. */
export function buildManualSurvey(
  vertices: ManualVertex[],
  zone: number,
  hemisphere: Hemisphere,
  name = 'Projeto Manual',
): ParsedData {
  refuseFewVertices(vertices);
  return {
    info: { name, coordinateSystem: formatUtmCoordinateSystem(zone, hemisphere), distanceUnit: 'm' },
    points: buildManualPoints(vertices),
    format: 'LS7',
  };
}

interface TypedSurvey {
  zone: number;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
}

/** What was typed for a survey, so that it can be corrected; nothing for a survey that came about otherwise. */
export function readManualSurvey({ info, points, fileKind }: ParsedData): TypedSurvey | undefined {
  const { zone, hemisphere } = parseCoordinateSystem(info.coordinateSystem);
  // Receivers write the same word for points that were typed into them.
  const isTyped = !fileKind && points.every(({ solution }) => solution === typedSolution);
  if (!zone || !hemisphere || !isTyped) return undefined;
  if (info.coordinateSystem !== formatUtmCoordinateSystem(zone, hemisphere)) return undefined;
  return {
    zone,
    hemisphere,
    vertices: points.map(({ id, name, e, n, source }) => ({ id, name, e, n, source })),
  };
}
