import { latLonToSurvey, readCoordinateSystem } from '../core/coordinateSystem';
import type { MemorialModel } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import { satelliteCredit } from '../platform/satelliteCredit';
import { renderOutlinedText } from '../print/sheetText';
import type { PagePoint } from './planGeometry';

/** Names the picture's makers in its lower right corner. */
export function renderPictureCredit(right: number, bottom: number): string {
  return renderOutlinedText(
    right - 3,
    bottom - 3,
    pictureCredit,
    { size: 5, anchor: 'end', fill: '#ffffff' },
    { color: '#0f2040', width: 0.8 },
  );
}

export const pictureCredit = `Imagem: ${satelliteCredit}`;

interface SheetArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * A picture of the ground, as large as it fits into an area of a sheet, and the vertices where they lie on it: both
 * share one plane frame.
 */
export function fitGroundPicture(
  [west, south, east, north]: LonLatBox,
  polygon: MemorialModel,
  coordinateSystem: string,
  area: SheetArea,
): { picture: SheetArea; points: PagePoint[] } {
  const system = readCoordinateSystem(coordinateSystem);
  const northWest = latLonToSurvey({ lat: north, lon: west }, system);
  const southEast = latLonToSurvey({ lat: south, lon: east }, system);
  const widthM = southEast.e - northWest.e || 1;
  const heightM = northWest.n - southEast.n || 1;
  const scale = Math.min(area.width / widthM, area.height / heightM);
  const [width, height] = [widthM * scale, heightM * scale];
  const x = area.x + (area.width - width) / 2;
  const y = area.y + (area.height - height) / 2;
  return {
    picture: { x, y, width, height },
    points: polygon.vertices.map(({ e, n }) => ({
      x: x + (e - northWest.e) * scale,
      y: y + (northWest.n - n) * scale,
    })),
  };
}
