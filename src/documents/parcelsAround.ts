/*
 * Draws the neighbouring parcels as dashed outlines and writes a wrapped name inside each one
 * where a free place is found. Rings are turned into sheet points first, and the first ring that
 * remains is the one that holds the name. Names are placed in the order of the parcels, and each
 * placed box joins the taken ones, so earlier parcels choose first. All shapes come before all
 * texts in the result, so no parcel's fill or line is painted over a name.
 */
import { clampValue } from '../core/clampValue';
import type { NeighbourParcel } from '../core/publicFeature';
import { measureText, wrapText } from '../print/measureText';
import { renderOutlinedLines } from '../print/sheetText';
import { boxAround, boxOfPoints, type LabelBox, overlapsAnyBox } from './labelBoxes';
import { planSheetPalette as palette } from './planColors';
import { computePointsCentroid, isPointInsidePolygon, type PagePoint } from './planGeometry';
import type { Backdrop } from './sheetBackground';
import { drawingFrame, type SheetFit } from './sheetFit';
import { renderPath } from './sheetShapes';

const font = { size: 5.5 };
const lineHeight = font.size * 1.15;
const widestLine = 62;
/** Places that are tried for a name, across a parcel and down. */
const gridSteps = 16;

const parcelColors: Record<Backdrop, { line: string; name: string; outline: string }> = {
  paper: { line: 'rgba(40,40,40,0.55)', name: palette.soft, outline: palette.white },
  picture: { line: 'rgba(255,255,255,0.6)', name: palette.white, outline: palette.ink },
};

/** Parcels around the property, each with its whole name where the drawing has room for it. */
export function renderParcelsAround(
  parcels: readonly NeighbourParcel[],
  fit: SheetFit,
  property: readonly PagePoint[],
  backdrop: Backdrop,
  occupied: readonly LabelBox[],
): string {
  const colors = parcelColors[backdrop];
  const paint = { fill: 'rgba(255,255,255,0.04)', stroke: colors.line, strokeWidth: 0.7, dashes: '3,2' };
  // A copy, because the names placed below are added to it and the caller's list must stay as it
  // was.
  const taken = [...occupied];
  const shapes: string[] = [];
  const texts: string[] = [];
  for (const { label, ringsLatLon } of parcels) {
    // Rings of fewer than three points enclose nothing and are dropped. The pairs hold longitude
    // first, while `geoToSheet` takes latitude first.
    const rings = ringsLatLon
      .filter((ring) => ring.length >= 3)
      .map((ring) => ring.map(([lon, lat]) => fit.geoToSheet(lat, lon)));
    shapes.push(...rings.map((ring) => renderPath(ring, paint)));
    const name = label.trim();
    const [outline] = rings;
    // A parcel without a name keeps its outline, which has been added by now.
    if (!name || !outline) continue;
    const lines = wrapText(name, widestLine, font, true);
    const halves = {
      x: Math.max(...lines.map((line) => measureText(line, font))) / 2 + 2,
      y: (lines.length * lineHeight) / 2 + 1,
    };
    const place = findNamePlace(outline, property, halves, taken);
    if (!place) continue;
    taken.push(boxAround(place, halves.x, halves.y));
    const style = { ...font, fill: colors.name };
    texts.push(renderOutlinedLines(place, lines, lineHeight, style, { color: colors.outline, width: 0.5 }));
  }
  return [...shapes, ...texts].join('');
}

/** The free place nearest to the parcel's middle, inside its visible part and outside the property. */
function findNamePlace(
  ring: readonly PagePoint[],
  property: readonly PagePoint[],
  halves: PagePoint,
  taken: readonly LabelBox[],
): PagePoint | undefined {
  /** Into the part of the drawing where a name of this size may have its middle. */
  const moveInside = ({ x, y }: PagePoint) => ({
    x: clampValue(x, drawingFrame.left + halves.x + 2, drawingFrame.right - halves.x - 2),
    y: clampValue(y, drawingFrame.top + halves.y + 2, drawingFrame.bottom - halves.y - 2),
  });
  // Clamping brings the middle of a parcel that runs off the sheet back to where its name still
  // fits.
  const middle = moveInside(computePointsCentroid(ring));
  const distance = ({ x, y }: PagePoint) => Math.hypot(x - middle.x, y - middle.y);
  // The middle has distance 0 and is tried first, then the 17 × 17 grid places by distance. Only
  // the name's middle must lie in the parcel; its box may reach over the line.
  return [middle, ...listGridPlaces(boxOfPoints(ring.map(moveInside)))]
    .sort((a, b) => distance(a) - distance(b))
    .find(
      (place) =>
        !overlapsAnyBox(boxAround(place, halves.x, halves.y), taken) &&
        isPointInsidePolygon(place.x, place.y, ring) &&
        !isPointInsidePolygon(place.x, place.y, property),
    );
}

function listGridPlaces({ x0, y0, x1, y1 }: LabelBox): PagePoint[] {
  // One more than the steps, so that both edges are included: step 0 gives `x0`, step 16 gives
  // `x1`.
  const steps = Array.from({ length: gridSteps + 1 }, (_, step) => step);
  return steps.flatMap((i) =>
    steps.map((j) => ({ x: x0 + ((x1 - x0) * i) / gridSteps, y: y0 + ((y1 - y0) * j) / gridSteps })),
  );
}
