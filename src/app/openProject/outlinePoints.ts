import type { SurveyPoint } from '../../core/records';
import type { OpenProject } from '../../project/openProject';

/** A project's perimeter; before there is one, all points of its survey. */
export const outlinePoints = ({
  orderedVertices,
  parsedData,
}: Pick<OpenProject, 'orderedVertices' | 'parsedData'>): SurveyPoint[] =>
  orderedVertices.length >= 3 ? orderedVertices : (parsedData?.points ?? []);
