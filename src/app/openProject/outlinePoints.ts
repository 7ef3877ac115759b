import type { SurveyPoint } from '../../core/records';
import type { OpenProject } from '../../project/openProject';

/** Whether the perimeter is chosen. */
export const hasPerimeter = ({ orderedVertices }: Pick<OpenProject, 'orderedVertices'>) =>
  orderedVertices.length >= 3;

/** A project's perimeter; before there is one, all points of its survey. */
export const outlinePoints = (project: Pick<OpenProject, 'orderedVertices' | 'parsedData'>): SurveyPoint[] =>
  hasPerimeter(project) ? project.orderedVertices : (project.parsedData?.points ?? []);
