import { formatDecimal, squareMetresPerHectare } from '../../../core/format/format';
import { clampValue } from '../../../core/numbers';
import { type FittedText, fitText, measureText } from '../../../print/measureText';
import { renderText } from '../../../print/sheetText';
import {
  areaOfBox,
  boxAround,
  isWithin,
  type LabelBox,
  middleOfBox,
  overlapsAnyBox,
} from '../../labels/labelBoxes';
import { planSheetPalette as palette } from '../planColors';
import { isPointInsidePolygon, type PagePoint } from '../planGeometry';
import { searchPoleOfInaccessibility } from '../poleOfInaccessibility';
import { renderArea, renderCircle, renderLine } from '../sheetShapes';
import { drawingBox } from '../upright/sheetFit';
import type { SubdivisionSheetLot } from './lotTable';

/** A lot with its colour and its ring on the sheet. */
export interface DrawnLot {
  lot: SubdivisionSheetLot;
  color: string;
  ring: readonly PagePoint[];
}

const nameFont = { size: 8.5, bold: true };
const areaFont = { size: 6.5 };
const nameLeading = 1.1;
const widestName = 110;
/** Of a label whose name takes one line. */
const oneLineHeight = 21;
/** From the plate's upper edge to the middle of the name's first line, and from its lower edge to that of the area. */
const lineInsets = { name: 7, area: 5.5 };
const platePadding = 4;
const narrowestPlate = 28;
/** Of all labels, the largest first. */
const scales = [1, 0.85, 0.7, 0.55];

/** What is written into a lot, in its full size. */
interface LotLabel {
  lot: DrawnLot;
  /** The lot's innermost point. */
  pole: PagePoint;
  name: FittedText;
  area: string;
  width: number;
  height: number;
}

/** Each lot's name and area, joined to their lot by a line where they found no room in it. */
export function placeLotLabels(
  lots: readonly DrawnLot[],
  obstacles: readonly LabelBox[],
): { svg: string; occupied: LabelBox[] } {
  const labels = lots.map(describeLotLabel);
  const scale = chooseScale(labels);
  const occupied = [...obstacles];
  const leaders: string[] = [];
  const plates: string[] = [];
  for (const label of labels) {
    const place = findPlace(label, scale, occupied);
    if (!place) continue;
    const box = labelBoxAt(label, place, scale);
    occupied.push(box);
    plates.push(renderPlate(label, box, scale));
    if (!isPointInsidePolygon(place.x, place.y, label.lot.ring)) leaders.push(renderLeader(label, place));
  }
  return { svg: [...leaders, ...plates].join(''), occupied };
}

function describeLotLabel(lot: DrawnLot): LotLabel {
  const pole = searchPoleOfInaccessibility(lot.ring, 0.5);
  const { areaM2 } = lot.lot;
  // In hectares, lots of 250 and of 340 m² would read the same.
  const area =
    areaM2 < squareMetresPerHectare
      ? `${formatDecimal(areaM2, 2)} m²`
      : `${formatDecimal(areaM2 / squareMetresPerHectare, 2)} ha`;
  const name = fitText(lot.lot.name, widestName, nameFont, 3);
  const lineWidths = name.lines.map((line) => measureText(line, { ...nameFont, size: name.size }));
  return {
    lot,
    pole: {
      x: clampValue(pole.x, drawingBox.x0 + 6, drawingBox.x1 - 6),
      y: clampValue(pole.y, drawingBox.y0 + 6, drawingBox.y1 - 6),
    },
    name,
    area,
    width: Math.max(narrowestPlate, 2 * platePadding + Math.max(measureText(area, areaFont), ...lineWidths)),
    height: oneLineHeight + (name.lines.length - 1) * name.size * nameLeading,
  };
}

/** All lots are named in one size: the largest at which no name in the middle of its lot lies on another. */
function chooseScale(labels: readonly LotLabel[]): number {
  const isFree = (scale: number) => {
    const boxes = labels.map((label) => labelBoxAt(label, label.pole, scale));
    return boxes.every((box, i) => !overlapsAnyBox(box, boxes.slice(0, i)));
  };
  return scales.find(isFree) ?? Math.min(...scales);
}

function renderLeader({ pole, lot }: LotLabel, place: PagePoint): string {
  return (
    renderLine(pole.x, pole.y, place.x, place.y, { stroke: lot.color, strokeWidth: 0.7 }) +
    renderCircle(pole.x, pole.y, 1.4, { fill: lot.color })
  );
}

/** The lot's innermost point, else the nearest free place in the lot, else the nearest one anywhere. */
function findPlace(label: LotLabel, scale: number, occupied: readonly LabelBox[]): PagePoint | undefined {
  const { pole, lot } = label;
  const isFree = (place: PagePoint) => {
    const box = labelBoxAt(label, place, scale);
    return isWithin(box, drawingBox) && !overlapsAnyBox(box, occupied);
  };
  if (isFree(pole)) return pole;
  const places = listPlacesAround(pole);
  const inLot = places.filter((place) => isPointInsidePolygon(place.x, place.y, lot.ring));
  return inLot.find(isFree) ?? places.find(isFree);
}

function labelBoxAt({ width, height }: LotLabel, place: PagePoint, scale: number): LabelBox {
  return boxAround(place, (width * scale) / 2, (height * scale) / 2);
}

const around = { rings: 40, step: 6, directions: 16 };

/** Ring by ring, the nearest first. */
function listPlacesAround({ x, y }: PagePoint): PagePoint[] {
  return Array.from({ length: around.rings * around.directions }, (_, i) => {
    const distance = around.step * (1 + Math.floor(i / around.directions));
    const angle = (2 * Math.PI * (i % around.directions)) / around.directions;
    return { x: x + distance * Math.cos(angle), y: y + distance * Math.sin(angle) };
  });
}

function renderPlate({ lot, name, area }: LotLabel, box: LabelBox, scale: number): string {
  const { x } = middleOfBox(box);
  const centered = { anchor: 'middle', central: true } as const;
  return [
    renderArea(areaOfBox(box), {
      fill: palette.white,
      fillOpacity: 0.92,
      stroke: lot.color,
      strokeWidth: 0.6,
      radius: 3 * scale,
    }),
    ...name.lines.map((line, i) =>
      renderText(x, box.y0 + (lineInsets.name + i * name.size * nameLeading) * scale, line, {
        ...centered,
        size: name.size * scale,
        bold: true,
        fill: palette.ink,
      }),
    ),
    renderText(x, box.y1 - lineInsets.area * scale, area, {
      ...centered,
      size: areaFont.size * scale,
      fill: '#333333',
    }),
  ].join('');
}
