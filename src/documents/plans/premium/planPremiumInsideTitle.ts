import { clampValue } from '../../../core/clampValue';
import { formatArea } from '../../../core/format';
import { fitText } from '../../../print/measureText';
import { boxAround, joinBoxes, type LabelBox } from '../../labels/labelBoxes';
import { haloHeight, haloText, measureHalo } from '../haloText';
import type { PagePoint } from '../planGeometry';
import type { PlanSheetContext } from '../planSheetContext';
import { poleOfInaccessibility } from '../poleOfInaccessibility';

interface InsideTitle {
  svg: string;
  box: LabelBox;
}

/** Shares of the radius of the largest circle in the polygon: the name's usual size, and how wide both lines may get. */
const shares = { nameSize: 1 / 3.4, nameWidth: 1.9, areaWidth: 1.8 };
/** Of the area's letters to the name's. */
const areaSizeShare = 0.62;
/** Narrower places and smaller letters would make the name hard to read. */
const narrowestRadius = 24;
const smallestName = 6.5;
/** Between the name and the area. */
const gap = 3;

/** Property name and area inside the polygon, where it is wide enough for them. */
export function placeInsideTitle(
  { info, polygon, t: theme }: PlanSheetContext,
  points: readonly PagePoint[],
): InsideTitle | undefined {
  const { x, y, r: radius } = poleOfInaccessibility(points);
  const usualSize = clampValue(radius * shares.nameSize, 8, 18);
  const name = fitText(info.nomeImovel.trim(), radius * shares.nameWidth, { size: usualSize, bold: true }, 3);
  const { lines, size } = name;
  if (!lines[0] || radius <= narrowestRadius || size < smallestName) return undefined;
  const area = formatArea(polygon.area);
  const areaSize = fitText(area, radius * shares.areaWidth, {
    size: clampValue(size * areaSizeShare, 6.5, 10),
  }).size;
  const lineHeight = haloHeight * size;
  const firstY = y - gap - ((lines.length - 1) * lineHeight) / 2;
  const areaY = firstY + (lines.length - 1) * lineHeight + gap + 0.95 * size;
  const titleLines = [
    ...lines.map((text, i) => ({ text, y: firstY + i * lineHeight, size, bold: true, color: theme.primary })),
    { text: area, y: areaY, size: areaSize, bold: false, color: theme.ink },
  ];
  return {
    svg: titleLines
      .map((line) =>
        haloText(x, line.y, line.size, line.color, line.text, { anchor: 'middle', op: 0.5, bold: line.bold }),
      )
      .join(''),
    box: joinBoxes(
      titleLines.map((line) => {
        const { width } = measureHalo(x, line.text, line, 'middle');
        return boxAround({ x, y: line.y }, width / 2, (haloHeight * line.size) / 2);
      }),
    ),
  };
}
