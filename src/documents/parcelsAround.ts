import type { NeighbourParcel } from '../core/publicFeature';
import { measureText, wrapText } from '../print/measureText';
import { renderOutlinedLines } from '../print/sheetText';
import { boxAround, type LabelBox, overlapsAnyBox } from './labelBoxes';
import { planSheetPalette as palette } from './planColors';
import { clampValue, computePointsCentroid, isPointInsidePolygon, type PagePoint } from './planGeometry';
import type { Backdrop } from './sheetBackground';
import { drawingFrame, type SheetFit } from './sheetFit';
import { renderPath } from './sheetShapes';

const font = { size: 5.5 };
const lineHeight = font.size * 1.15;
const widestLine = 62;
/** Places that are tried for a name, across a parcel and down. */
const gridSteps = 16;

/** Parcels around the property, each with its whole name where the drawing has room for it. */
export function renderParcelsAround(
  parcels: readonly NeighbourParcel[],
  fit: SheetFit,
  property: readonly PagePoint[],
  backdrop: Backdrop,
  occupied: readonly LabelBox[],
): string {
  const paint = {
    fill: 'rgba(255,255,255,0.04)',
    stroke: backdrop === 'picture' ? 'rgba(255,255,255,0.6)' : 'rgba(40,40,40,0.55)',
    strokeWidth: 0.7,
    dashes: '3,2',
  };
  const colors =
    backdrop === 'picture'
      ? { fill: palette.white, outline: palette.ink }
      : { fill: palette.soft, outline: palette.white };
  const taken = [...occupied];
  const shapes: string[] = [];
  const texts: string[] = [];
  for (const { label, ringsLatLon } of parcels) {
    const rings = ringsLatLon
      .filter((ring) => ring.length >= 3)
      .map((ring) => ring.map(([lon, lat]) => fit.geoToSheet(lat, lon)));
    shapes.push(...rings.map((ring) => renderPath(ring, paint)));
    const name = label.trim();
    const [outline] = rings;
    if (!name || !outline) continue;
    const lines = wrapText(name, widestLine, font, true);
    const halfWidth = Math.max(...lines.map((line) => measureText(line, font))) / 2 + 2;
    const halfHeight = (lines.length * lineHeight) / 2 + 1;
    const place = findNamePlace(outline, property, halfWidth, halfHeight, taken);
    if (!place) continue;
    taken.push(boxAround(place, halfWidth, halfHeight));
    const style = { ...font, fill: colors.fill };
    texts.push(renderOutlinedLines(place, lines, lineHeight, style, { color: colors.outline, width: 0.5 }));
  }
  return [...shapes, ...texts].join('');
}

/** The free place nearest to the parcel's middle, inside its visible part and outside the property. */
function findNamePlace(
  ring: readonly PagePoint[],
  property: readonly PagePoint[],
  halfWidth: number,
  halfHeight: number,
  taken: readonly LabelBox[],
): PagePoint | undefined {
  const minX = drawingFrame.left + halfWidth + 2;
  const maxX = drawingFrame.right - halfWidth - 2;
  const minY = drawingFrame.top + halfHeight + 2;
  const maxY = drawingFrame.bottom - halfHeight - 2;
  const mean = computePointsCentroid(ring);
  const middle = { x: clampValue(mean.x, minX, maxX), y: clampValue(mean.y, minY, maxY) };
  const xs = ring.map(({ x }) => clampValue(x, minX, maxX));
  const ys = ring.map(({ y }) => clampValue(y, minY, maxY));
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  const places = [middle];
  for (let i = 0; i <= gridSteps; i++) {
    for (let j = 0; j <= gridSteps; j++) {
      places.push({ x: left + ((right - left) * i) / gridSteps, y: top + ((bottom - top) * j) / gridSteps });
    }
  }
  const distance = ({ x, y }: PagePoint) => Math.hypot(x - middle.x, y - middle.y);
  return places
    .sort((a, b) => distance(a) - distance(b))
    .find(
      (place) =>
        !overlapsAnyBox(boxAround(place, halfWidth, halfHeight), taken) &&
        isPointInsidePolygon(place.x, place.y, ring) &&
        !isPointInsidePolygon(place.x, place.y, property),
    );
}
