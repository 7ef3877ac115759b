import type { ParsedData } from '../core/records';
import { beginImportedProject } from '../project/openProject';
import { type App, changeTools, goTo, type MapStart } from './appState';
import { recordBegin, startOnPointsList } from './openProject/projectActions';
import { buildShownSurvey, describeOutline, hasPlaceOnEarth } from './shownSurvey';

export function openMap(app: App, map: MapStart) {
  changeTools(app, { map });
  goTo(app, 'satellite-draw');
}

/** Shows a survey over the imagery, if it has a place in the world. */
export function showSurveyOnMap(app: App, parsedData: ParsedData, checked: MapStart['checked']) {
  const features = buildShownSurvey(parsedData);
  if (features) openMap(app, { features, checked });
}

/** A survey made on the map: a drawn area or a parcel of a public registry, perhaps with its temporal review. */
export function startMapProject(
  app: App,
  parsedData: ParsedData,
  review?: { key: string; survey?: unknown },
) {
  const origin = parsedData.fundiarioMeta ? 'public' : 'satellite';
  recordBegin(origin, parsedData);
  const project = beginImportedProject(
    { ...parsedData, surveyKey: review?.key },
    origin,
    review?.survey ? { [review.key]: review.survey } : undefined,
  );
  changeTools(app, { map: null });
  startOnPointsList(app, project, 'satellite-draw');
}

/** What the button "Ver no mapa" does; undefined when the open project can't be shown on the map. */
export function wayToMap(app: App, start?: Pick<MapStart, 'tool' | 'reviewed'>): (() => void) | undefined {
  const { project, step } = app.latest();
  return project.parsedData && hasPlaceOnEarth(project.parsedData)
    ? () => showProjectOnMap(app, { ...start, back: step })
    : undefined;
}

/** The open project's outline over the imagery. */
export function showProjectOnMap(app: App, start: Pick<MapStart, 'back' | 'tool' | 'reviewed'> = {}) {
  const outline = describeOutline(app.latest().project);
  if (outline) openMap(app, { ...start, ...outline });
}
