/*
 * Draws a plan's table of coordinates as a series of SVG sheets. Each vertex is joined with the
 * side that begins at it and with its geographic position, and the rows are then cut into pages.
 * One list of columns serves both the head and the rows, so titles and numbers share their right
 * edges. The plan's own sheet counts as number 1, and both places that number sheets rely on the
 * same number of rows per page.
 */
import { nameDegreeColumns, readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { formatCoordinate, formatDecimal } from '../core/format';
import { formatCreaNumber, formatTextOrDash, missingMark } from '../core/formatText';
import { nameProperty } from '../core/propertyInfo';
import type { CompanyInfo, LatLon, MemorialModel, MemorialSegment, PropertyInfo } from '../core/records';
import { splitEvery } from '../core/splitEvery';
import { isOnGlobe } from '../core/utmRanges';
import { formatHeight } from '../core/vertexHeights';
import { nameCompany, unnamedCompany } from '../print/companyIdentity';
import { measureText } from '../print/measureText';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import { renderText, renderTextBlock, renderTextWithin } from '../print/sheetText';
import { premiumPlanLayout as page, planPage, planPageHeight, planPageWidth } from './planLayout';
import { headerNoteColor, listVertexLabels, resolveDocumentNumber } from './planSheetContext';
import { bottomOf, insetArea, middleOf, rightOf } from './sheetArea';
import { numberSheet } from './sheetNumber';
import { renderArea, renderSheetSvg } from './sheetShapes';

/**
 * The last of 30 rows has its baseline at 104 + 29 × 22 = 742, clear of the footer at 820. More
 * rows or a larger pitch must be checked against that.
 */
const rowsPerPage = 30;

const title = { x: page.margin, y: page.margin, width: page.innerWidth, height: 40 };
const textLeft = title.x + 12;
const textRight = rightOf(title) - 12;
const tableHead = { x: title.x, y: 68, width: title.width, height: 22 };
const headBaseline = tableHead.y + 15;
const firstBaseline = bottomOf(tableHead) + 14;
const rowPitch = 22;
const footerBaseline = 820;
/** The ground of every second row. */
const stripe = { x: tableHead.x + 6, width: tableHead.width - 12, height: 20 };
/** The vertex's name, all numbers in one text, the neighbour. */
const columnLefts = { name: 24, numbers: 104, neighbour: 608 };
/**
 * From 24 to 104 less a gap of 2: a name has 78 to itself before the numbers begin.
 */
const nameWidth = columnLefts.numbers - columnLefts.name - 2;
/**
 * Ends 5 short of the stripe's right edge, so the neighbour's name stays inside the coloured
 * ground.
 */
const neighbourWidth = stripe.x + stripe.width - 5 - columnLefts.neighbour;
const numberFont = { size: 9, mono: true } as const;
/**
 * In a monospaced font every digit and blank is equally wide, so this one width turns a count of
 * letters into a distance on the sheet.
 */
const letterWidth = measureText('0', numberFont);

interface AppendixRow {
  label: string;
  /** The side that begins at the vertex. */
  side: MemorialSegment;
  place: LatLon;
}

interface AppendixColumn {
  title: string;
  /** Its width, a gap of two included. */
  letters: number;
  textOf: (row: AppendixRow) => string;
}

/**
 * The widths add up to 90 letters, which must fit between 104 and 608 where the neighbour's column
 * begins, so a letter may be 5.6 wide at most. Widening a column or enlarging the number font uses
 * up that room.
 */
function listAppendixColumns(model: MemorialModel, coordinateSystem: string): AppendixColumn[] {
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
  // Decided once for the whole model: either every row shows degrees or every row shows the
  // missing mark in both columns.
  const isPlaced = isOnGlobe(model);
  const formatDegrees = (degrees: number) => (isPlaced ? formatDecimal(degrees, 6) : missingMark);
  return [
    { title: 'E (m)', letters: 13, textOf: ({ side }) => formatCoordinate(side.from.e) },
    { title: 'N (m)', letters: 15, textOf: ({ side }) => formatCoordinate(side.from.n) },
    { title: latitude, letters: 12, textOf: ({ place }) => formatDegrees(place.lat) },
    { title: longitude, letters: 12, textOf: ({ place }) => formatDegrees(place.lon) },
    { title: 'Alt (m)', letters: 10, textOf: ({ side }) => formatHeight(side.from, 2) },
    { title: 'Azimute', letters: 17, textOf: ({ side }) => side.azimuthDMS },
    { title: 'Dist. (m)', letters: 11, textOf: ({ side }) => formatDecimal(side.distance, 2) },
  ];
}

/** The number of a plan's own sheet, which comes before its appendix. */
export function numberMainSheet({ vertices }: MemorialModel, hasAppendix: boolean): string {
  // With 31 vertices the appendix takes 2 pages, so the plan is sheet 1 of 3. The total must agree
  // with the one that the appendix prints in its own footers.
  return numberSheet(1, hasAppendix ? 1 + Math.ceil(vertices.length / rowsPerPage) : 1);
}

/** Says where the vertices stand that a plan's own table has no room for. */
export function referToAppendix(polygon: MemorialModel, listedCount: number): string {
  // Labels count from zero, so with 25 vertices listed, index 25 is the 26th, the first left out.
  // Call this only when at least one vertex is left out, else there is no such label.
  const labels = listVertexLabels(polygon);
  return `${labels[listedCount]} a ${labels.at(-1)}: ver apêndice de coordenadas`;
}

/** Every vertex with plane and geographic coordinates, one SVG for every 30 vertices. */
export function renderCoordinateAppendix(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: { numeroDocumento?: string } = {},
): string[] {
  const theme = resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor);
  const system = readCoordinateSystem(coordinateSystem);
  const columns = listAppendixColumns(polygon, coordinateSystem);
  // Label and segment are paired by position, so both lists must follow the same order and there
  // must be a segment for each label.
  const rows = listVertexLabels(polygon).map((label, i): AppendixRow => {
    const side = polygon.segments[i]!;
    return { label, side, place: surveyToLatLon(side.from, system) };
  });
  // The same on every page, so it is built once. The white ground comes first because later SVG
  // shapes cover earlier ones.
  const frame = [
    renderArea(planPage, { fill: '#ffffff' }),
    renderArea(insetArea(planPage, 5), { stroke: theme.primary, strokeWidth: 1.4 }),
    ...renderTitle(
      theme,
      `${nameCompany(companyInfo, unnamedCompany)} — APÊNDICE: QUADRO DE COORDENADAS`,
      `${nameProperty(info)} · Doc. ${resolveDocumentNumber(info, options.numeroDocumento)}`,
    ),
    ...renderTableHead(theme, columns),
  ];
  // The first appendix page has index 0 and follows the plan's sheet, hence i + 2; the total adds
  // that sheet too. With 65 vertices there are 3 pages, numbered 2 to 4 of 4.
  return splitEvery(rows, rowsPerPage).map((shown, i, pages) =>
    renderSheetSvg(planPageWidth, planPageHeight, [
      ...frame,
      ...shown.map((row, rowOnPage) => renderRow(theme, row, rowOnPage, columns)),
      ...renderFooter(theme, info, numberSheet(i + 2, pages.length + 1)),
    ]),
  );
}

function renderFooter({ muted }: PlanTheme, info: PropertyInfo, sheetNumber: string): string[] {
  const dash = formatTextOrDash;
  // A blank registration becomes a dash before it is formatted, so the formatter gets a text in
  // either case.
  const technician = `RT: ${dash(info.tecnico)} · ${formatCreaNumber(dash(info.crea))} · ART ${dash(info.art)}`;
  const notice = `Folha ${sheetNumber} · Apêndice · documento técnico, sujeito à conferência`;
  const style = { size: 8, fill: muted };
  // The technician's details vary in length and are held to a width. The notice varies only in its
  // sheet number and is set freely from the right edge.
  return [
    renderTextWithin(textLeft, footerBaseline, technician, 820, style),
    renderText(textRight, footerBaseline, notice, { ...style, anchor: 'end' }),
  ];
}

function renderTitle(theme: PlanTheme, text: string, subject: string): string[] {
  const style = { size: 13, bold: true, fill: '#ffffff' };
  // The title takes what it needs up to 700, and the subject gets the rest less a gap of 30, so a
  // short company name leaves more room for the property.
  const width = Math.min(measureText(text, style), 700);
  const subjectWidth = textRight - textLeft - width - 30;
  return [
    renderArea(title, { fill: theme.primary }),
    renderTextWithin(textLeft, title.y + 25, text, width, style),
    renderTextBlock(textRight, middleOf(title).y, subject, subjectWidth, 3, {
      size: 9,
      anchor: 'end',
      fill: headerNoteColor,
    }),
  ];
}

function renderTableHead(theme: PlanTheme, columns: readonly AppendixColumn[]): string[] {
  const white = { size: 9, bold: true, fill: '#ffffff' };
  // Moves to a column's right edge before its title is drawn, since titles end there: the first 13
  // letters after 104, the second 28. The rows reach the same edges by padding.
  let right = columnLefts.numbers;
  const titles = columns.map((column) => {
    const width = column.letters * letterWidth;
    right += width;
    return renderTextWithin(right, headBaseline, column.title, width - 6, { ...white, anchor: 'end' });
  });
  return [
    renderArea(tableHead, { fill: theme.primary }),
    renderText(columnLefts.name, headBaseline, 'Vért.', white),
    ...titles,
    renderText(columnLefts.neighbour, headBaseline, 'Confrontante', white),
  ];
}

/**
 * Padding puts each number at the right end of its column, so joining the texts is enough to align
 * them. It never shortens: a text longer than its column's letters would push all the later
 * numbers of that row to the right.
 */
function renderRow(
  theme: PlanTheme,
  row: AppendixRow,
  rowOnPage: number,
  columns: readonly AppendixColumn[],
): string {
  const baseline = firstBaseline + rowPitch * rowOnPage;
  // All numbers of a row are one text: thousands of separate texts would need more memory than a cheap phone has.
  const text = columns.map(({ letters, textOf }) => textOf(row).padStart(letters)).join('');
  // Blanks at the beginning of a text are not printed, so the text itself is moved to the right.
  const numbers = text.trimStart();
  // Each blank cut off is made up for by one letter's width. A first number of 11 characters in
  // the column of 13 starts two letters to the right of 104.
  const numbersLeft = columnLefts.numbers + (text.length - numbers.length) * letterWidth;
  const nameStyle = { size: 9, bold: true, fill: theme.primary };
  const neighbour = formatTextOrDash(row.side.confrontante);
  // The stripe comes first so that the texts lie over it, from 14 above the baseline to 6 below.
  // Rows count from zero on each page, so every page begins without one.
  return [
    rowOnPage % 2 ? renderArea({ ...stripe, y: baseline - 14 }, { fill: theme.soft }) : '',
    renderTextWithin(columnLefts.name, baseline, row.label, nameWidth, nameStyle),
    renderText(numbersLeft, baseline, numbers, { ...numberFont, fill: theme.ink }),
    renderTextWithin(columnLefts.neighbour, baseline, neighbour, neighbourWidth, {
      size: 8,
      fill: theme.ink,
    }),
  ].join('');
}
