import { latLonToTile } from '../../core/earth/webMercator';
import type { LonLatBox, MemorialModel } from '../../core/records';
import { readCoordinateSystem, surveyToLatLon } from '../../core/systems/coordinateSystem';
import { pictureCredit } from '../../print/reportFacts';
import { renderOutlinedText } from '../../print/sheetText';
import { classicPlanColors, white } from './planColors';
import type { PagePoint, SheetArea } from './planGeometry';

/** Names the picture's makers in its lower right corner. */
export function renderPictureCredit(right: number, bottom: number): string {
  return renderOutlinedText(
    right - 3,
    bottom - 3,
    pictureCredit,
    { size: 5, anchor: 'end', fill: white },
    { color: classicPlanColors.navy, width: 0.8 },
  );
}

/**
 * A picture of the ground, as large as it fits into an area of a sheet, and the vertices where they lie on it. The
 * picture's north is the true one: towards a zone's edge a survey's grid is turned against it by up to a degree and a half.
 */
export function fitGroundPicture(
  [west, south, east, north]: LonLatBox,
  polygon: MemorialModel,
  coordinateSystem: string,
  area: SheetArea,
): { picture: SheetArea; points: PagePoint[] } {
  const system = readCoordinateSystem(coordinateSystem);
  const northWest = latLonToTile(north, west, 0);
  const southEast = latLonToTile(south, east, 0);
  const [tilesWide, tilesHigh] = [southEast.x - northWest.x || 1, southEast.y - northWest.y || 1];
  const scale = Math.min(area.width / tilesWide, area.height / tilesHigh);
  const [width, height] = [tilesWide * scale, tilesHigh * scale];
  const left = area.x + (area.width - width) / 2;
  const top = area.y + (area.height - height) / 2;
  return {
    picture: { x: left, y: top, width, height },
    points: polygon.vertices.map((vertex) => {
      const { lat, lon } = surveyToLatLon(vertex, system);
      const { x, y } = latLonToTile(lat, lon, 0);
      return { x: left + (x - northWest.x) * scale, y: top + (y - northWest.y) * scale };
    }),
  };
}
