import { findMeantArea, showDrawnArea } from '../drawing/meantArea';
import type { MapGroups } from '../groups';

/** Begins to divide the area in sight, or leaves the division. */
export function toggleDivision(map: MapGroups): void {
  const { division, imagery } = map;
  if (!division.panel) {
    if (!beginDivision(map)) return;
  } else if (!imagery.isOpen) {
    // A division under the open timeline isn't closed: closing the timeline shows it again.
    division.panel.exit();
  }
  imagery.close();
}

/** Answers whether there is anything to divide. The user is told to draw it first, or shown where it is. */
function beginDivision(map: MapGroups): boolean {
  const { area, division, mode, notices, parcels } = map;
  const meant = findMeantArea(map);
  if (meant.kind === 'feature') {
    parcels.edit(meant.feature, () => division.start(area.latest().vertices));
    return true;
  }
  if (meant.kind === 'away') {
    showDrawnArea(map);
    notices.tell('selection', 'Esta é a área desenhada. Para dividi-la, toque em “Dividir” de novo.');
    return false;
  }
  if (area.vertices.length < 3) {
    // The button stays highlighted until there is an area.
    mode.seek('division');
    notices.tell('selection', 'Desenhe primeiro a área a dividir: toque em 3 cantos ou mais.');
    return false;
  }
  division.start();
  return true;
}
