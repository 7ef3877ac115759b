import { useMemo } from 'react';
import { listProjects } from '../../project/projectStore';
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
    findInProjects: (key) => listProjects().flatMap(({ snapshot }) => snapshot.temporalSurveys?.[key] ?? []),
    project: useLendingProject(app),
    reviewed: tools.map?.reviewed,
    noteReviewed: (reviewed) => changeTools(app, { map: { ...app.latest().tools.map, reviewed } }),
  };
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
