import type { NeighbourParcel } from '../../../core/earth/publicFeature';
import { distanceBetween } from '../../../core/geometry/segment';
import { clampValue } from '../../../core/numbers';
import { measureText, wrapText } from '../../../print/measureText';
import { renderOutlinedLines } from '../../../print/sheetText';
import {
  boxAround,
  boxOfPoints,
  isCrossedByAny,
  type LabelBox,
  listSides,
  middleOfBox,
  overlapsAnyBox,
} from '../../labels/labelBoxes';
import { type Backdrop, planSheetPalette as palette } from '../planColors';
import { computePointsCentroid, isPointInsidePolygon, type PagePoint } from '../planGeometry';
import { renderPath } from '../sheetShapes';
import { drawingBox, type SheetFit } from '../upright/sheetFit';

const font = { size: 5.5 };
const lineHeight = font.size * 1.15;
const widestLine = 62;
/** Places that are tried for a name, across a parcel and down. */
const gridSteps = 16;

const parcelColors: Record<Backdrop, { line: string; name: string; outline: string }> = {
  paper: { line: 'rgba(40,40,40,0.55)', name: palette.soft, outline: palette.white },
  picture: { line: 'rgba(255,255,255,0.6)', name: palette.white, outline: palette.ink },
};

interface DrawnParcel {
  name: string;
  /** The outer one first. */
  rings: PagePoint[][];
}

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
  const style = { ...font, fill: colors.name };
  const halo = { color: colors.outline, width: 0.5 };
  const drawn = parcels.map(({ label, ringsLatLon }): DrawnParcel => {
    const rings = ringsLatLon.filter((ring) => ring.length >= 3);
    return {
      name: label.trim(),
      rings: rings.map((ring) => ring.map(([lon, lat]) => fit.geoToSheet(lat, lon))),
    };
  });
  return [
    ...drawn.flatMap(({ rings }) => rings.map((ring) => renderPath(ring, paint))),
    ...placeParcelNames(drawn, property, occupied).map(({ lines, box }) =>
      renderOutlinedLines(middleOfBox(box), lines, lineHeight, style, halo),
    ),
  ].join('');
}

interface ParcelName {
  lines: string[];
  box: LabelBox;
}

/** The names that have room, each clear of those before it. */
function placeParcelNames(
  parcels: readonly DrawnParcel[],
  property: readonly PagePoint[],
  occupied: readonly LabelBox[],
): ParcelName[] {
  const taken = [...occupied];
  const propertySides = listSides(property);
  // The property is drawn over the parcels: a name that only reaches into it would lose its letters there.
  const isFree = (box: LabelBox) => {
    const { x, y } = middleOfBox(box);
    return (
      !overlapsAnyBox(box, taken) &&
      !isCrossedByAny(box, propertySides) &&
      !isPointInsidePolygon(x, y, property)
    );
  };
  return parcels.flatMap(({ name, rings: [outline] }): ParcelName[] => {
    if (!name || !outline) return [];
    const lines = wrapText(name, widestLine, font, true);
    const halves = {
      x: Math.max(...lines.map((line) => measureText(line, font))) / 2 + 2,
      y: (lines.length * lineHeight) / 2 + 1,
    };
    const box = listNameBoxes(outline, halves).find(isFree);
    if (!box) return [];
    taken.push(box);
    return [{ lines, box }];
  });
}

/** Where a name of this size may stand in the visible part of a parcel, nearest to the parcel's middle first. */
function listNameBoxes(ring: readonly PagePoint[], halves: PagePoint): LabelBox[] {
  // Into the part of the drawing where such a name may have its middle.
  const moveInside = ({ x, y }: PagePoint) => ({
    x: clampValue(x, drawingBox.x0 + halves.x + 2, drawingBox.x1 - halves.x - 2),
    y: clampValue(y, drawingBox.y0 + halves.y + 2, drawingBox.y1 - halves.y - 2),
  });
  const middle = moveInside(computePointsCentroid(ring));
  return [middle, ...listGridPlaces(boxOfPoints(ring.map(moveInside)))]
    .filter(({ x, y }) => isPointInsidePolygon(x, y, ring))
    .sort((a, b) => distanceBetween(a, middle) - distanceBetween(b, middle))
    .map((place) => boxAround(place, halves.x, halves.y));
}

function listGridPlaces({ x0, y0, x1, y1 }: LabelBox): PagePoint[] {
  const steps = Array.from({ length: gridSteps + 1 }, (_, step) => step);
  return steps.flatMap((i) =>
    steps.map((j) => ({ x: x0 + ((x1 - x0) * i) / gridSteps, y: y0 + ((y1 - y0) * j) / gridSteps })),
  );
}
