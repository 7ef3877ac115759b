import { findMeantArea, showDrawnArea } from '../drawing/meantArea';
import type { MapGroups } from '../groups';

/** Begins to divide the area in sight, or leaves the division. Without one the user is told to draw it first. */
export function toggleDivision(map: MapGroups): void {
  const { area, division, imagery, mode, notices, parcels } = map;
  if (division.panel) {
    // A division under the open timeline isn't closed: closing the timeline shows it again.
    if (!imagery.isOpen) division.panel.exit();
    return imagery.close();
  }
  const meant = findMeantArea(map);
  if (meant.kind === 'feature') {
    parcels.edit(meant.feature, () => division.start(area.latest().vertices));
  } else if (meant.kind === 'away') {
    showDrawnArea(map);
    return notices.tell('selection', 'Esta é a área desenhada. Para dividi-la, toque em “Dividir” de novo.');
  } else if (area.vertices.length < 3) {
    // The button stays highlighted until there is an area.
    mode.seek('division');
    return notices.tell('selection', 'Desenhe primeiro a área a dividir: toque em 3 cantos ou mais.');
  } else division.start();
  imagery.close();
}
