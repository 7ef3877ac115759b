import type { MapGroups } from '../groups';

/** Begins to divide the drawn area, or leaves the division. Without an area the user is told to draw one first. */
export function toggleDivision({ area, division, imagery, mode, notices }: MapGroups): void {
  if (area.vertices.length < 3) {
    // The button stays highlighted until there is an area.
    mode.seek('division');
    notices.tell('selection', 'Desenhe primeiro a área a dividir: toque em 3 cantos ou mais.');
    return;
  }
  // A division under the open timeline isn't closed: closing the timeline shows it again.
  if (!division.panel) division.start();
  else if (!imagery.isOpen) division.panel.exit();
  imagery.close();
}
