/*
 * Lists the vertices with their coordinates and sides on sheets of their own, for plans whose
 * table is too short. `renderCoordinateAppendix` draws the frame and title once, takes one table
 * for each page from `renderAppendixTables`, and adds a footer with the sheet's number. The
 * table's number columns are measured in letters of a monospaced font, and head and rows both
 * derive their positions from that measure. Sheets are counted from the vertices in
 * `numberMainSheet` but from the segments here, so the model needs one segment for each vertex.
 */
import { formatCoordinate, formatDecimal } from '../../core/format/format';
import { formatTextOrDash, missingMark } from '../../core/format/formatText';
import { formatArtNumber, formatCreaNumber } from '../../core/format/registrationLabels';
import { splitEvery } from '../../core/lists';
import { nameProperty } from '../../core/memorial/propertyInfo';
import type { CompanyInfo, LatLon, MemorialModel, MemorialSegment, PropertyInfo } from '../../core/records';
import { formatHeight } from '../../core/survey/vertexHeights';
import { getVertexLabel } from '../../core/survey/vertexNames';
import {
  isOnGlobe,
  nameDegreeColumns,
  readCoordinateSystem,
  surveyToLatLon,
} from '../../core/systems/coordinateSystem';
import { measureText } from '../../print/measureText';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import { nameCompany, unnamedCompany } from '../../print/reportFacts';
import { renderText, renderTextBlock, renderTextWithin } from '../../print/sheetText';
import { white } from './planColors';
import { bottomOf, insetArea, middleOf, rightOf } from './planGeometry';
import {
  numberSheet,
  premiumPlanLayout as page,
  planPage,
  planPageHeight,
  planPageWidth,
} from './planLayout';
import { headerNoteColor, listVertexLabels, resolveDocumentNumber } from './planParts';
import { renderArea, renderSheetSvg } from './sheetShapes';

const titleBand = { x: page.margin, y: page.margin, width: page.innerWidth, height: 40 };
const textLeft = titleBand.x + 12;
const textRight = rightOf(titleBand) - 12;
const footerBaseline = 820;

/** The number of a plan's own sheet, which comes before its appendix. */
export function numberMainSheet({ vertices }: MemorialModel, hasAppendix: boolean): string {
  // With 65 vertices the appendix takes 3 pages, so the plan is sheet 1 of 4. Without an appendix
  // it is 1 of 1.
  return numberSheet(1, hasAppendix ? 1 + Math.ceil(vertices.length / rowsPerPage) : 1);
}

/** Says where the vertices stand that a plan's own table has no room for. */
export function referToAppendix(polygon: MemorialModel, listedCount: number): string {
  // `listedCount` must be smaller than the number of vertices, or there is no first label to name.
  // With 45 vertices and 43 listed, the text names the 44th "a" the 45th; with a single one left,
  // `last` is undefined and its label stands alone.
  const [first, ...others] = listVertexLabels(polygon).slice(listedCount);
  const last = others.at(-1);
  return `${last ? `${first} a ${last}` : first}: ver apêndice de coordenadas`;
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
  // The same on every page, so it is rendered once and its strings are reused.
  const frame = [
    renderArea(planPage, { fill: white }),
    renderArea(insetArea(planPage, 5), { stroke: theme.primary, strokeWidth: 1.4 }),
    ...renderTitle(
      theme,
      `${nameCompany(companyInfo, unnamedCompany)} — APÊNDICE: QUADRO DE COORDENADAS`,
      `${nameProperty(info)} · Doc. ${resolveDocumentNumber(info, options.numeroDocumento)}`,
    ),
  ];
  // The plan itself is sheet 1, so the first table is on sheet 2: three tables give 2, 3 and 4 of
  // 4. This total has to match the one from `numberMainSheet`.
  return renderAppendixTables(polygon, coordinateSystem, theme).map((table, i, tables) =>
    renderSheetSvg(planPageWidth, planPageHeight, [
      ...frame,
      ...table,
      ...renderFooter(theme, info, numberSheet(i + 2, tables.length + 1)),
    ]),
  );
}

function renderFooter({ muted }: PlanTheme, info: PropertyInfo, sheetNumber: string): string[] {
  const dash = formatTextOrDash;
  const technician = `RT: ${dash(info.tecnico)} · ${formatCreaNumber(dash(info.crea))} · ${formatArtNumber(dash(info.art))}`;
  const notice = `Folha ${sheetNumber} · Apêndice · documento técnico, sujeito à conferência`;
  const style = { size: 8, fill: muted };
  // The notice is printed in full; the technician's line gets what is left of it, less a gap of
  // 20, and is the one that has to give way.
  const technicianWidth = textRight - textLeft - measureText(notice, style) - 20;
  return [
    renderTextWithin(textLeft, footerBaseline, technician, technicianWidth, style),
    renderText(textRight, footerBaseline, notice, { ...style, anchor: 'end' }),
  ];
}

/** The rest of the line is for the property. */
const widestTitle = 700;

function renderTitle(theme: PlanTheme, text: string, subject: string): string[] {
  const style = { size: 13, bold: true, fill: white };
  // A short title takes its measured width and leaves the rest to the subject; a long one is held
  // to 700 units, so that the subject keeps a place beside it.
  const width = Math.min(measureText(text, style), widestTitle);
  const subjectWidth = textRight - textLeft - width - 30;
  return [
    renderArea(titleBand, { fill: theme.primary }),
    renderTextWithin(textLeft, titleBand.y + 25, text, width, style),
    renderTextBlock(textRight, middleOf(titleBand).y, subject, subjectWidth, 3, {
      size: 9,
      anchor: 'end',
      fill: headerNoteColor,
    }),
  ];
}

/**
 * Thirty rows of 22 units below the head end at 90 + 660 = 750, above the footer's baseline at
 * 820. A higher number must still fit there, and it changes the sheet count too.
 */
export const rowsPerPage = 30;

const head = { x: page.margin, y: 68, width: page.innerWidth, height: 22 };
const headBaseline = head.y + 15;
const rowPitch = 22;
/** Behind a row; every second one is coloured. */
const firstStripe = { x: head.x + 6, y: bottomOf(head), width: head.width - 12, height: rowPitch - 2 };
const nameLeft = 24;
const numbersLeft = 104;
/**
 * Names get 104 - 24 - 2 = 78 units, so a long one ends just before the numbers.
 */
const nameWidth = numbersLeft - nameLeft - 2;
const numberFont = { size: 9, mono: true } as const;
/**
 * In a monospaced font one digit is as wide as any other letter, so blanks can align the columns.
 * It must be measured with the very font that the rows use.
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
  /**
   * Should give fewer letters than the column has: a longer text isn't cut by the padding and
   * pushes the following numbers of its row to the right.
   */
  textOf: (row: AppendixRow) => string;
}

interface AppendixTable {
  theme: PlanTheme;
  columns: readonly AppendixColumn[];
  /** The left edge of the last column. */
  neighbourLeft: number;
}

/** Every vertex with plane and geographic coordinates and the side that begins there, a table for each page. */
export function renderAppendixTables(
  polygon: MemorialModel,
  coordinateSystem: string,
  theme: PlanTheme,
): string[][] {
  const system = readCoordinateSystem(coordinateSystem);
  const columns = listNumberColumns(polygon, coordinateSystem);
  const letterCount = columns.reduce((sum, { letters }) => sum + letters, 0);
  // The columns add up to 90 letters, so the neighbour begins at 104 + 90 letter widths + 18.
  // Changing a column's letters moves it along.
  const table = { theme, columns, neighbourLeft: numbersLeft + letterCount * letterWidth + 18 };
  // Segment `i` has to begin at vertex `i`, since the label is looked up by the same index.
  const rows = polygon.segments.map(
    (side, i): AppendixRow => ({
      label: getVertexLabel(polygon, i),
      side,
      place: surveyToLatLon(side.from, system),
    }),
  );
  const renderedHead = renderHead(table);
  // `rowOnPage` starts at 0 again on every page, and with it the rows' heights and the stripes.
  return splitEvery(rows, rowsPerPage).map((shown) => [
    ...renderedHead,
    ...shown.map((row, rowOnPage) => renderRow(row, rowOnPage, table)),
  ]);
}

/** Those between a vertex's name and the neighbour, whose texts make up one. */
function listNumberColumns(model: MemorialModel, coordinateSystem: string): AppendixColumn[] {
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
  // Decided once for the whole model: either all vertices show degrees or all show the mark for a
  // missing value.
  const isPlaced = isOnGlobe(model, coordinateSystem);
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

function renderHead({ theme, columns, neighbourLeft }: AppendixTable): string[] {
  const style = { size: 9, bold: true, fill: white };
  // Moves on by one column at a time, as the padded numbers do: the first title ends 13 letters
  // after the numbers' left edge, the second 28. Each title ends where its numbers end.
  let right = numbersLeft;
  const titles = columns.map((column) => {
    const width = column.letters * letterWidth;
    right += width;
    return renderTextWithin(right, headBaseline, column.title, width - 6, { ...style, anchor: 'end' });
  });
  return [
    renderArea(head, { fill: theme.primary }),
    renderText(nameLeft, headBaseline, 'Vért.', style),
    ...titles,
    renderText(neighbourLeft, headBaseline, 'Confrontante', style),
  ];
}

function renderRow(
  row: AppendixRow,
  rowOnPage: number,
  { theme, columns, neighbourLeft }: AppendixTable,
): string {
  // Needed for rows without colour as well, because the baseline and the neighbour's right limit
  // are taken from it.
  const stripe = { ...firstStripe, y: firstStripe.y + rowPitch * rowOnPage };
  const baseline = stripe.y + 14;
  // All numbers of a row are one text: thousands of separate texts would need more memory than a cheap phone has.
  const text = columns.map(({ letters, textOf }) => textOf(row).padStart(letters)).join('');
  // Blanks at the beginning of a text are not printed, so the text itself is moved to the right.
  const numbers = text.trimStart();
  // If the first number has 10 letters, it was padded with 3 blanks to 13. Those are trimmed, and
  // the text starts 3 letter widths further right, so its end stays in line with the other rows.
  const firstNumberLeft = numbersLeft + (text.length - numbers.length) * letterWidth;
  const nameStyle = { size: 9, bold: true, fill: theme.primary };
  const neighbour = formatTextOrDash(row.side.confrontante);
  const neighbourWidth = rightOf(stripe) - 5 - neighbourLeft;
  return [
    rowOnPage % 2 ? renderArea(stripe, { fill: theme.soft }) : '',
    renderTextWithin(nameLeft, baseline, row.label, nameWidth, nameStyle),
    renderText(firstNumberLeft, baseline, numbers, { ...numberFont, fill: theme.ink }),
    renderTextWithin(neighbourLeft, baseline, neighbour, neighbourWidth, { size: 8, fill: theme.ink }),
  ].join('');
}
