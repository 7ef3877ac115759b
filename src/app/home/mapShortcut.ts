import type { FirstLayer } from '../../map/opening';
import type { SoughtTool } from '../../map/useMapMode';
import { type App, changeTools } from '../appState';
import { openTool } from '../openProject/projectActions';

/** What the map opens with. */
export interface MapShortcut {
  /** It is switched on. */
  layer?: FirstLayer;
  /** Its button is marked. */
  tool?: SoughtTool;
}

/** Leads from a tile of the home screen to the map. */
export function openShortcut(app: App, shortcut: MapShortcut, hasProjects: boolean): void {
  const { layer, tool } = shortcut;
  changeTools(app, { map: shortcut });
  openTool(
    app,
    // To be led to a corner, the user first chooses the project that it belongs to.
    tool === 'navigate' && hasProjects ? 'open-project' : 'satellite-draw',
    layer
      ? ['home', `satellite_shortcut_${layer}`, `Atalho satelite ${layer}`]
      : ['home', 'satellite_shortcut', 'Atalho satelite'],
  );
}
