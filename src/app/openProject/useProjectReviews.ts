import { useMemo } from 'react';
import { listProjects } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { buildSurveyFeature } from '../../registries/imported/surveyFeature';
import type { LendingProject } from '../../temporal/review/reportIssuer';
import type { KeptSurveys } from '../../temporal/review/surveySession';
import { type App, changeProject, changeTools } from '../appState';
import { outlinePoints } from './outlinePoints';

/**
 * The reviews of properties through the years that are stored with the open project, and what that lends to a review of
 * its own property.
 */
export function useProjectReviews(app: App): KeptSurveys {
  const { project, tools } = app.value;
  return {
    surveys: project.temporalSurveys,
    keep: (key, survey) =>
      changeProject(app, (open) => ({
        ...open,
        temporalSurveys: { ...open.temporalSurveys, [key]: survey },
      })),
    findInProjects: (key) => listProjects().flatMap((saved) => findReview(saved, key)),
    project: useLendingProject(app),
    reviewed: tools.map?.reviewed,
    noteReviewed: (reviewed) => changeTools(app, { map: { ...app.latest().tools.map, reviewed } }),
  };
}

/** A project whose reviews are damaged has none to give, and doesn't keep those of the others away. */
function findReview({ snapshot }: SavedProject, key: string): unknown {
  try {
    return snapshot.temporalSurveys?.[key] ?? [];
  } catch {
    return [];
  }
}

function useLendingProject(app: App): LendingProject | undefined {
  const { meta, parsedData, orderedVertices, propertyInfo } = app.value.project;
  return useMemo(() => {
    if (!meta || !parsedData) return undefined;
    const points = outlinePoints({ orderedVertices, parsedData });
    const feature = buildSurveyFeature({ points }, parsedData.info.coordinateSystem, meta.name);
    const name = propertyInfo.nomeImovel || meta.name;
    return feature && { name, propertyInfo, perimeter: feature.geometry };
  }, [meta, parsedData, orderedVertices, propertyInfo]);
}
