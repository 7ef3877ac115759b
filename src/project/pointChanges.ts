import type { SurveyPoint } from '../core/records';
import type { OpenProject } from './openProject';

/** What the list of points changes in the open project; `perimeterChanges.ts` has the edits of the perimeter. */

/**
 * Renamed points reach the perimeter as well; its other vertices keep the names they were given there. A point is taken
 * for renamed when its record is another one.
 */
export function changePoints(project: OpenProject, points: SurveyPoint[]): OpenProject {
  if (!project.parsedData) return project;
  const before = new Set(project.parsedData.points);
  const changed = new Map(points.filter((point) => !before.has(point)).map((point) => [point.id, point]));
  return {
    ...project,
    parsedData: { ...project.parsedData, points },
    orderedVertices: project.orderedVertices.map((vertex) => changed.get(vertex.id) ?? vertex),
  };
}

/** The points keep their numbers: only what these mean was a guess. */
export function nameSystem(project: OpenProject, coordinateSystem: string): OpenProject {
  if (!project.parsedData) return project;
  const { isZoneGuessed: _, ...info } = project.parsedData.info;
  return { ...project, parsedData: { ...project.parsedData, info: { ...info, coordinateSystem } } };
}
