import type { PublicFeature } from '../core/earth/publicFeature';
import type { ParsedData } from '../core/records';
import { beginImportedProject } from '../project/openProject';
import type { ProjectOrigin } from '../project/savedProject';
import { type App, changeTools, goTo, type MapStart, notify } from './appState';
import { recordBegin, startOnPointsList } from './openProject/projectActions';
import { buildShownSurvey, describeOutline, hasPlaceOnEarth } from './shownSurvey';

export function openMap(app: App, map: MapStart) {
  changeTools(app, { map });
  goTo(app, 'satellite-draw');
}

const fewPoints = 'Para ver o levantamento no mapa são necessários pelo menos 3 pontos.';
const noPlace = 'Estas coordenadas não dizem onde o levantamento fica. Confira o datum e o fuso escolhidos.';

/** Shows an imported survey over the imagery, or says why it can't be shown. */
export function showSurveyOnMap(app: App, parsedData: ParsedData, checked: MapStart['checked']) {
  const features = buildShownSurvey(parsedData);
  if (features) openMap(app, { features, checked });
  else notify(app, parsedData.points.length < 3 ? fewPoints : noPlace);
}

/** The same for the lots of a drawing. */
export function showLotsOnMap(app: App, features: PublicFeature[], checked: MapStart['checked']) {
  if (features.length > 0) openMap(app, { features, checked });
  else notify(app, noPlace);
}

/** A survey made on the map: a drawn area or a parcel of a public registry, perhaps with its temporal review. */
export function startMapProject(
  app: App,
  parsedData: ParsedData,
  review?: { key: string; survey?: unknown },
) {
  const origin = originOf(parsedData);
  recordBegin(origin, parsedData);
  const project = beginImportedProject(
    { ...parsedData, surveyKey: review?.key },
    origin,
    review?.survey ? { [review.key]: review.survey } : undefined,
  );
  changeTools(app, { map: null });
  startOnPointsList(app, project, 'satellite-draw');
}

/** A lot of the user's own drawing comes from no registry. */
function originOf({ fundiarioMeta }: ParsedData): ProjectOrigin {
  if (!fundiarioMeta) return 'satellite';
  return fundiarioMeta.sourceId.startsWith('imported-') ? 'import' : 'public';
}

/** What the button "Ver no mapa" does; undefined when the open project can't be shown on the map. */
export function wayToMap(app: App, start?: Pick<MapStart, 'tool' | 'reviewed'>): (() => void) | undefined {
  const { project, step } = app.latest();
  return hasPlaceOnEarth(project) ? () => showProjectOnMap(app, { ...start, back: step }) : undefined;
}

/** The open project's outline over the imagery. */
export function showProjectOnMap(app: App, start: Pick<MapStart, 'back' | 'tool' | 'reviewed'> = {}) {
  const outline = describeOutline(app.latest().project);
  if (outline) openMap(app, { ...start, ...outline });
}

/** The project that was chosen for a stakeout, with its corners as targets. */
export function showForStakeout(app: App) {
  const showOnMap = wayToMap(app, { tool: 'navigate' });
  if (showOnMap) return showOnMap();
  changeTools(app, { map: null });
  notify(app, 'As coordenadas deste projeto não dizem onde ele fica: não dá para locar pelo GPS.');
}
