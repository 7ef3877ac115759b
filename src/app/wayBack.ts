import { type App, changeTools, goTo } from './appState';
import { showProjectOnMap } from './mapActions';
import { hasVerticesFor } from './steps';

/** Where "Voltar" leads from the screens that can be reached from several others. */

/** The main button of a form that the list of what documents lack led to. */
export const backToExport = 'Voltar à Exportação';

/** Back to where the project came from. The map shows its outline again; for a lot it shows the whole division. */
export function leavePointsList(app: App) {
  const { pointsListBack, project } = app.latest();
  if (pointsListBack === 'satellite-draw' && !project.meta?.parcel) showProjectOnMap(app);
  else goTo(app, pointsListBack);
}

/** While a project is being created one step back on that road, later on to its list of points. */
export function leaveVertexForm(app: App) {
  goTo(app, app.latest().pointsListBack === 'edit-vertices' ? 'new-project' : 'points-list');
}

/**
 * Back to the screen that led to a field. The perimeter of a lot is complete, so its project begins with the property's
 * data: from there "Voltar" leads to the list or the map that it was opened from.
 */
export function leavePropertyInfo(app: App) {
  const { project, pointsListBack, detour } = app.latest();
  if (detour) return goTo(app, detour.back);
  const isOpenedAsLot = pointsListBack === 'parcels' || pointsListBack === 'satellite-draw';
  goTo(app, project.meta?.parcel && isOpenedAsLot ? pointsListBack : 'order-vertices');
}

/** To the screen of the open project that showed it there, or to the import preview that was left for a look. */
export function leaveMap(app: App) {
  const { checked, back = 'new-project' } = app.latest().tools.map ?? {};
  changeTools(app, { map: null, checkedImport: checked ?? null });
  goTo(app, checked ? 'import' : back);
}

/** The list was opened from home if it was to choose a project for a stakeout. */
export function leaveProjectList(app: App) {
  const isForStakeout = app.latest().tools.map?.tool === 'navigate';
  if (isForStakeout) changeTools(app, { map: null });
  goTo(app, isForStakeout ? 'home' : 'new-project');
}

export function leaveAccount(app: App) {
  const { parsedData, orderedVertices } = app.latest().project;
  goTo(app, parsedData && hasVerticesFor('export', orderedVertices.length) ? 'export' : 'home');
}
