import { readCoordinateSystem } from '../core/coordinateSystem';
import { countOf, formatArea, formatDecimal, formatPlace, squareMetresPerHectare } from '../core/format';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import { type VertexSource, warnOfUnmeasuredGround } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import {
  type FittedText,
  fitText,
  measureText,
  renderOutlinedText,
  renderText,
  renderTextWithin,
} from '../print/sheetText';
import { growBox, type LabelBox, overlapsAnyBox } from './labelBoxes';
import { renderLotMeasures } from './lotMeasures';
import {
  buildPolylabelCell,
  clampValue,
  computePointsCentroid,
  isPointInsidePolygon,
  type PagePoint,
  type PolylabelCell,
  planSheetPalette as palette,
  resolveLotColor,
  planSheetGeometry as sheet,
} from './planGeometry';
import { renderPlanPage } from './planHtml';
import {
  buildGraticule,
  describeSheetSystem,
  drawingFrame,
  drawingMiddle,
  fitToSheet,
  formatScale,
  legendText,
  northArrowBox,
  type PlanSheetImage,
  renderGraticuleMark,
  renderLegendLine,
  renderSheetLegend,
  renderSheetOutline,
  renderSheetTitleBlock,
  renderUprightSheet,
  type SheetFit,
  type SheetSystem,
  scaleBarBox,
} from './sheetFrame';
import { renderBox, renderCircle, renderLine, renderPath } from './sheetShapes';
import { countSheets, numberSheet } from './sheetTable';

export interface SubdivisionSheetLot {
  name: string;
  ringUtm: readonly PlaneVertex[];
  areaM2: number;
  color?: string;
}

/** A drawing entity of the CAD editor shown on the plan. */
export interface CadSheetEntity {
  kind: 'text' | 'point' | 'polygon' | 'polyline';
  ptsUtm: readonly PlaneVertex[];
  color: string;
  filled?: boolean;
  text?: string;
}

/** A lot with its colour and its ring on the sheet. */
interface DrawnLot {
  lot: SubdivisionSheetLot;
  color: string;
  ring: PagePoint[];
}

/** A corner of the divided tract, which tells how it came about. */
export interface TractCorner extends PlaneVertex {
  source?: VertexSource;
}

/** The subdivision plan as a printable page; the empty text when there is nothing to draw. */
export function renderSubdivisionPlanSheetHtml(
  lots: readonly SubdivisionSheetLot[],
  perimeterRing: readonly TractCorner[],
  info: PropertyInfo,
  coordinateSystem: string,
  background?: PlanSheetImage,
  company?: CompanyInfo,
  cadEntities: readonly CadSheetEntity[] = [],
): string {
  const hasPerimeter = perimeterRing.length >= 3;
  const outline = hasPerimeter ? perimeterRing : lots.flatMap(({ ringUtm }) => ringUtm);
  if (lots.length === 0 || outline.length < 3) return '';

  const positions = [
    ...outline,
    ...lots.flatMap(({ ringUtm }) => ringUtm),
    ...cadEntities.flatMap(({ ptsUtm }) => ptsUtm),
  ];
  const surveySystem = readCoordinateSystem(coordinateSystem);
  const usualFit = fitToSheet(positions, surveySystem);
  const tableBox = placeLotTable(lots, usualFit);
  const shiftY = clearOfTable(positions.map(usualFit.toSheet), tableBox);
  const fit = shiftY === 0 ? usualFit : fitToSheet(positions, surveySystem, shiftY);

  const system = describeSheetSystem(coordinateSystem);
  const companyName = (company?.nomeEmpresa.trim() || unnamedCompany).toUpperCase();
  const withBackground = background !== undefined;
  const drawnLots = lots
    .map((lot, i) => ({ lot, color: resolveLotColor(lot, i), ring: lot.ringUtm.map(fit.toSheet) }))
    .filter(({ ring }) => ring.length >= 3);
  const graticule = buildGraticule(fit, withBackground);
  const totalArea = formatArea(lots.reduce((sum, { areaM2 }) => sum + areaM2, 0));
  const corners = perimeterRing.map(({ source }) => ({ solution: '', pdop: 0, hrms: 0, vrms: 0, source }));
  const title = `PLANTA DE SUBDIVISÃO — ${companyName}`;
  const furniture = [
    northArrowBox,
    scaleBarBox(fit),
    growBox(tableBox, 3),
    ...graticule.labels.map(({ box }) => box),
  ];

  const lotLabels = placeLotLabels(drawnLots, [...furniture, ...listCadTextBoxes(cadEntities, fit)]);

  const svg = renderUprightSheet({
    clipId: 'subdivisionDrawing',
    header: [
      title,
      `${warnOfUnmeasuredGround(corners)}Documento técnico — não substitui a certificação oficial do INCRA`,
      system.label,
      numberSheet(1, lots.length > mostTableLots ? countSheets(lots.length) : 1),
    ],
    fit,
    background,
    graticule,
    drawing: [
      ...drawnLots.map((lot) => renderLot(lot, withBackground)),
      hasPerimeter ? renderSheetOutline(perimeterRing.map(fit.toSheet), withBackground, 2.2) : '',
      ...cadEntities.map((entity) => renderCadEntity(entity, fit)),
      lotLabels.svg,
      renderLotMeasures(
        drawnLots.map(({ lot, ring }) => ({ ringUtm: lot.ringUtm, ring })),
        lotLabels.occupied,
      ),
    ],
    tableBoxes: [growBox(tableBox, 3)],
    over: [renderLotTable(lots, totalArea, tableBox, withBackground)],
    legend: renderLegend(system, withBackground),
    titleBlock: renderSheetTitleBlock({
      title,
      firstY: 964,
      left: [
        ['DENOMINAÇÃO', info.nomeImovel],
        ['PROPRIETÁRIO(A)', info.proprietario],
        ['CPF/CNPJ', info.cpfCnpj],
        ['MATRÍCULA', info.matricula],
        ['COMARCA / CARTÓRIO', info.comarca],
        ['MUNICÍPIO / UF', formatPlace(info, ' / ')],
      ],
      right: [
        ['RESPONSÁVEL TÉCNICO(A)', info.tecnico],
        ['CONSELHO / REGISTRO', info.crea],
        ['DOCUMENTO DE RT (ART/TRT)', info.art],
        ['SISTEMA GEODÉSICO', system.geodetic],
        ['SISTEMA DE COORDENADAS', system.coordinates],
      ],
      strip: [
        ['Nº DE LOTES', String(lots.length)],
        ['ÁREA TOTAL', totalArea],
        ['ESCALA', formatScale(fit)],
        ['DATA', info.dataLaudo],
      ],
    }),
  });
  return renderPlanPage({
    title: `Planta de Subdivisão — ${info.nomeImovel.trim() || 'Loteamento'}`,
    orientation: 'portrait',
    svgs: [svg],
  });
}

function renderLot({ ring, color }: DrawnLot, withBackground: boolean): string {
  return [
    renderPath(ring, { fill: color, fillOpacity: 0.28 }),
    withBackground ? renderPath(ring, { stroke: palette.white, strokeWidth: 2.4, opacity: 0.6 }) : '',
    renderPath(ring, { stroke: color, strokeWidth: 1.2, roundJoins: true }),
  ].join('');
}

const cadTextSize = 8;

function renderCadEntity({ kind, ptsUtm, color, filled, text }: CadSheetEntity, fit: SheetFit): string {
  const points = ptsUtm.map(fit.toSheet);
  const [first] = points;
  if (kind === 'text') {
    if (!first || !text) return '';
    const style = { size: cadTextSize, bold: true, fill: color };
    return renderOutlinedText(first.x, first.y, text, style, { color: palette.white, width: 1.2 });
  }
  if (kind === 'point') {
    const paint = { fill: color, stroke: palette.white, strokeWidth: 0.6 };
    return first ? renderCircle(first.x, first.y, 2.4, paint) : '';
  }
  if (points.length < 2) return '';
  const isFilled = kind === 'polygon' && filled === true;
  return [
    renderPath(points, {
      open: true,
      stroke: palette.white,
      strokeWidth: 2.2,
      opacity: 0.55,
      roundJoins: true,
    }),
    renderPath(points, {
      open: kind !== 'polygon',
      fill: isFilled ? color : undefined,
      fillOpacity: isFilled ? 0.85 : undefined,
      stroke: color,
      strokeWidth: 1.2,
      roundJoins: true,
    }),
  ].join('');
}

function listCadTextBoxes(entities: readonly CadSheetEntity[], fit: SheetFit): LabelBox[] {
  return entities.flatMap(({ kind, ptsUtm, text }) => {
    const [place] = ptsUtm;
    if (kind !== 'text' || !text || !place) return [];
    const { x, y } = fit.toSheet(place);
    const width = measureText(text, { size: cadTextSize, bold: true });
    return [{ x0: x - 1, y0: y - cadTextSize, x1: x + width + 1, y1: y + 2 }];
  });
}

/** The inside point farthest from the ring's outline. */
export function searchPoleOfInaccessibility(points: readonly PagePoint[], precision = 1): PagePoint {
  const centroid = computePointsCentroid(points);
  if (points.length < 3) return centroid;
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  const [minX, maxX] = [Math.min(...xs), Math.max(...xs)];
  const [minY, maxY] = [Math.min(...ys), Math.max(...ys)];
  const shorterSide = Math.min(maxX - minX, maxY - minY);
  if (shorterSide === 0) return centroid;
  // Never finer than the precision: a long sliver would be cut into thousands of cells for nothing.
  const cellSize = Math.max(shorterSide / 4, precision);

  /** Highest potential last, so that taking the next cell is cheap; of equals the older one comes out first. */
  const queue: PolylabelCell[] = [];
  const enqueue = (cell: PolylabelCell) => {
    let [low, high] = [0, queue.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (queue[middle]!.max < cell.max) low = middle + 1;
      else high = middle;
    }
    queue.splice(low, 0, cell);
  };
  for (let x = minX + cellSize / 2; x < maxX; x += cellSize) {
    for (let y = minY + cellSize / 2; y < maxY; y += cellSize) {
      enqueue(buildPolylabelCell(x, y, cellSize / 2, points));
    }
  }
  let best = buildPolylabelCell((minX + maxX) / 2, (minY + maxY) / 2, 0, points);
  const centroidCell = buildPolylabelCell(centroid.x, centroid.y, 0, points);
  if (centroidCell.d > best.d) best = centroidCell;
  for (let cell = queue.pop(); cell; cell = queue.pop()) {
    if (cell.d > best.d) best = cell;
    if (cell.max - best.d <= precision) continue;
    const half = cell.h / 2;
    for (const [dx, dy] of [
      [-half, -half],
      [half, -half],
      [-half, half],
      [half, half],
    ] as const) {
      enqueue(buildPolylabelCell(cell.cx + dx, cell.cy + dy, half, points));
    }
  }
  return { x: best.cx, y: best.cy };
}

const lotNameFont = { size: 8.5, bold: true };
const lotAreaFont = { size: 6.5 };
const lotLabelHeight = 21;
const widestLotName = 110;
/** All lots are named in one size: the largest at which no name lies on another. */
const lotLabelScales = [1, 0.85, 0.7, 0.55];

const lotNameLeading = 1.1;

interface LotLabel {
  lot: DrawnLot;
  pole: PagePoint;
  name: FittedText;
  area: string;
  width: number;
  height: number;
}

function labelBoxAt({ width, height }: LotLabel, { x, y }: PagePoint, scale: number): LabelBox {
  const halfWidth = (width * scale) / 2;
  const halfHeight = (height * scale) / 2;
  return { x0: x - halfWidth, y0: y - halfHeight, x1: x + halfWidth, y1: y + halfHeight };
}

function placeLotLabels(
  lots: readonly DrawnLot[],
  obstacles: readonly LabelBox[],
): { svg: string; occupied: LabelBox[] } {
  const labels = lots.map((lot): LotLabel => {
    const pole = searchPoleOfInaccessibility(lot.ring, 0.5);
    const { areaM2 } = lot.lot;
    // In hectares, lots of 250 and of 340 m² would read the same.
    const area =
      areaM2 < squareMetresPerHectare
        ? `${formatDecimal(areaM2, 2)} m²`
        : `${formatDecimal(areaM2 / squareMetresPerHectare, 2)} ha`;
    const name = fitText(lot.lot.name, widestLotName, lotNameFont, 3);
    const lineWidths = name.lines.map((line) => measureText(line, { ...lotNameFont, size: name.size }));
    return {
      lot,
      pole: {
        x: clampValue(pole.x, drawingFrame.left + 6, drawingFrame.right - 6),
        y: clampValue(pole.y, drawingFrame.top + 6, drawingFrame.bottom - 6),
      },
      name,
      area,
      width: Math.max(28, measureText(area, lotAreaFont) + 8, ...lineWidths.map((width) => width + 8)),
      height: lotLabelHeight + (name.lines.length - 1) * name.size * lotNameLeading,
    };
  });
  const isSizeFree = (scale: number) => {
    const boxes: LabelBox[] = [];
    return labels.every((label) => {
      const box = labelBoxAt(label, label.pole, scale);
      if (overlapsAnyBox(box, boxes)) return false;
      boxes.push(box);
      return true;
    });
  };
  const scale = lotLabelScales.find(isSizeFree) ?? Math.min(...lotLabelScales);
  const occupied = [...obstacles];
  const leaders: string[] = [];
  const plates = labels.map((label) => {
    const place = findLotLabelPlace(label, scale, occupied);
    if (!place) return '';
    const box = labelBoxAt(label, place, scale);
    occupied.push(box);
    if (!isPointInsidePolygon(place.x, place.y, label.lot.ring)) {
      const { x, y } = label.pole;
      leaders.push(renderLine(x, y, place.x, place.y, { stroke: label.lot.color, strokeWidth: 0.7 }));
      leaders.push(renderCircle(x, y, 1.4, { fill: label.lot.color }));
    }
    return renderLotLabel(label, box, scale);
  });
  return { svg: [...leaders, ...plates].join(''), occupied };
}

/** The lot's innermost point, else the nearest free place in the lot, else the nearest one anywhere. */
function findLotLabelPlace(
  label: LotLabel,
  scale: number,
  occupied: readonly LabelBox[],
): PagePoint | undefined {
  const { pole, lot } = label;
  const isFree = (place: PagePoint) => {
    const box = labelBoxAt(label, place, scale);
    const isInFrame =
      box.x0 > drawingFrame.left &&
      box.x1 < drawingFrame.right &&
      box.y0 > drawingFrame.top &&
      box.y1 < drawingFrame.bottom;
    return isInFrame && !overlapsAnyBox(box, occupied);
  };
  if (isFree(pole)) return pole;
  const places: PagePoint[] = [];
  for (let ring = 1; ring <= 40; ring++) {
    for (let turn = 0; turn < 16; turn++) {
      const angle = (turn * Math.PI) / 8;
      places.push({ x: pole.x + 6 * ring * Math.cos(angle), y: pole.y + 6 * ring * Math.sin(angle) });
    }
  }
  const inLot = places.filter((place) => isPointInsidePolygon(place.x, place.y, lot.ring));
  return inLot.find(isFree) ?? places.find(isFree);
}

function renderLotLabel({ lot, name, area }: LotLabel, { x0, y0, x1, y1 }: LabelBox, scale: number): string {
  const middleX = (x0 + x1) / 2;
  const centered = { anchor: 'middle', central: true } as const;
  return [
    renderBox(x0, y0, x1 - x0, y1 - y0, {
      fill: palette.white,
      fillOpacity: 0.92,
      stroke: lot.color,
      strokeWidth: 0.6,
      radius: 3 * scale,
    }),
    ...name.lines.map((line, i) =>
      renderText(middleX, y0 + (7 + i * name.size * lotNameLeading) * scale, line, {
        ...centered,
        size: name.size * scale,
        bold: true,
        fill: '#111111',
      }),
    ),
    renderText(middleX, y1 - 5.5 * scale, area, {
      ...centered,
      size: lotAreaFont.size * scale,
      fill: '#333333',
    }),
  ].join('');
}

/** A longer table goes on on a page of its own. */
export const mostTableLots = 12;
const tableWidth = 210;
const tableRowHeight = 9.5;

function countTableRows(lots: readonly SubdivisionSheetLot[]): number {
  return Math.min(lots.length, mostTableLots) + (lots.length > mostTableLots ? 1 : 0);
}

/** In the corner farthest from the lots; the fourth corner holds the north arrow. */
function placeLotTable(lots: readonly SubdivisionSheetLot[], fit: SheetFit): LabelBox {
  const height = 16 + (countTableRows(lots) + 1) * tableRowHeight + 13 + 4;
  const middle = computePointsCentroid(
    lots.map(({ ringUtm }) =>
      ringUtm.length >= 3 ? computePointsCentroid(ringUtm.map(fit.toSheet)) : drawingMiddle,
    ),
  );
  const gap = 12;
  const [left, right] = [drawingFrame.left + gap, drawingFrame.right - gap - tableWidth];
  const [top, bottom] = [drawingFrame.top + gap, drawingFrame.bottom - gap];
  const corners = [
    { x: left, y: top },
    // Above the scale bar.
    { x: left, y: bottom - 22 - height },
    { x: right, y: bottom - height },
  ];
  const distance = ({ x, y }: PagePoint) =>
    Math.hypot(x + tableWidth / 2 - middle.x, y + height / 2 - middle.y);
  const farthest = corners.reduce((best, corner) => (distance(corner) > distance(best) ? corner : best));
  return { x0: farthest.x, y0: farthest.y, x1: farthest.x + tableWidth, y1: farthest.y + height };
}

const tableClearance = 10;

/** How far the drawing moves down or up so that the table hides none of it. */
function clearOfTable(points: readonly PagePoint[], table: LabelBox): number {
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  const extent = { x0: Math.min(...xs), y0: Math.min(...ys), x1: Math.max(...xs), y1: Math.max(...ys) };
  if (!overlapsAnyBox(extent, [growBox(table, tableClearance)])) return 0;
  const isTableAtTop = table.y0 < (drawingFrame.top + drawingFrame.bottom) / 2;
  return isTableAtTop ? table.y1 + tableClearance - extent.y0 : table.y0 - tableClearance - extent.y1;
}

function renderLotTable(
  lots: readonly SubdivisionSheetLot[],
  totalArea: string,
  { x0: x, y0: y, y1 }: LabelBox,
  withBackground: boolean,
): string {
  const height = y1 - y;
  const shown = lots.slice(0, mostTableLots);
  const extra = lots.length - shown.length;
  const rowCount = countTableRows(lots);
  const left = x + 5;
  const [nameEnd, hectaresEnd, metresEnd] = [left + 88.44, left + 144.72, left + 201];
  const head = { size: 5.5, bold: true, fill: palette.soft };
  const number = { size: 6.2, anchor: 'end', fill: palette.ink } as const;
  const radius = 6;
  const divider = { stroke: palette.line, strokeWidth: 0.25 };
  const dividerEnd = y + 16 + rowCount * tableRowHeight + 2;
  const footerTop = y + 16 + rowCount * tableRowHeight + 9.5 + 4;
  return [
    renderBox(x + 2, y + 2, tableWidth, height, {
      fill: '#000000',
      opacity: withBackground ? 0.22 : 0.13,
      radius,
    }),
    renderBox(x, y, tableWidth, height, { fill: palette.white, opacity: 0.95, radius }),
    `<clipPath id="lotTable"><rect x="${x}" y="${y}" width="${tableWidth}" height="${height}" rx="${radius}"/></clipPath>`,
    '<g clip-path="url(#lotTable)">',
    renderBox(x, y, tableWidth, 16, { fill: palette.band }),
    renderText(x + 8, y + 11, 'QUADRO DE LOTES', {
      size: 7,
      bold: true,
      letterSpacing: 0.8,
      fill: palette.white,
    }),
    renderText(x + 205, y + 11, `n=${lots.length}`, { size: 6, anchor: 'end', fill: '#cccccc' }),
    renderBox(x, y + 17, tableWidth, tableRowHeight, { fill: palette.fill }),
    renderLine(x, y + 16, x + tableWidth, y + 16, { stroke: '#ffd400', strokeWidth: 2 }),
    renderText(left + 1, y + 24, 'LOTE', head),
    renderText(hectaresEnd - 2, y + 24, 'ha', { ...head, anchor: 'end' }),
    renderText(metresEnd - 2, y + 24, 'm²', { ...head, anchor: 'end' }),
    ...shown.map((lot, i) => {
      const top = y + 27.5 + i * tableRowHeight;
      return [
        i % 2 ? renderBox(x, top, tableWidth, tableRowHeight, { fill: '#f4f6f8' }) : '',
        renderBox(left + 1, top + 2, 4.5, 4.5, {
          fill: resolveLotColor(lot, i),
          opacity: 0.75,
          radius: 1,
        }),
        renderTextWithin(left + 7, top + 7.5, lot.name, 78, { size: 6.2, bold: true, fill: palette.ink }),
        renderText(hectaresEnd - 2, top + 7.5, formatDecimal(lot.areaM2 / 10_000, 2), number),
        renderText(metresEnd - 2, top + 7.5, formatDecimal(lot.areaM2, 2), number),
      ].join('');
    }),
    renderLine(nameEnd, y + 17, nameEnd, dividerEnd, divider),
    renderLine(hectaresEnd, y + 17, hectaresEnd, dividerEnd, divider),
    extra > 0
      ? renderText(x + 105, y + 27.5 + shown.length * tableRowHeight + 7, `… +${countOf(extra, 'lote')}`, {
          size: 5.5,
          italic: true,
          anchor: 'middle',
          fill: palette.soft,
        })
      : '',
    renderBox(x, footerTop, tableWidth, 13, { fill: '#f2f2f2' }),
    renderTextWithin(x + 5, footerTop + 9, `Total: ${totalArea}`, 200, { size: 5.5, fill: palette.soft }),
    '</g>',
    renderBox(x, y, tableWidth, height, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderBox(x, y, tableWidth, height, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}

function renderLegend(system: SheetSystem, withBackground: boolean): string {
  const [x, y] = [sheet.margin, sheet.legendTop];
  const marks = [
    renderLegendLine(x + 8, x + 28, y + 8, withBackground, 2.2),
    renderText(x + 34, y + 11, 'Limite do imóvel', legendText),
    renderLine(x + 130, y + 8, x + 150, y + 8, { stroke: resolveLotColor({}, 0), strokeWidth: 1.2 }),
    renderText(x + 156, y + 11, 'Limite de lote', legendText),
    renderGraticuleMark(x + 255, x + 264, system),
  ];
  return renderSheetLegend(marks, withBackground);
}
