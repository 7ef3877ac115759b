import {
  nameDegreeColumns,
  readCoordinateSystem,
  type SurveySystem,
  surveyToLatLon,
} from '../core/coordinateSystem';
import {
  formatCoordinate,
  formatCreaNumber,
  formatDecimal,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import type { CompanyInfo, LatLon, MemorialModel, MemorialSegment, PropertyInfo } from '../core/records';
import { isEasting } from '../core/utmRanges';
import { formatHeight } from '../core/vertexSources';
import { unnamedCompany } from '../print/companyIdentity';
import { measureText } from '../print/measureText';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../print/planThemes';
import { nameCompany } from '../print/reportFacts';
import { renderText, renderTextBlock, renderTextWithin } from '../print/sheetText';
import { premiumPlanLayout as page, planPageHeight, planPageWidth } from './planGeometry';
import { headerNoteColor, listVertexLabels, resolveDocumentNumber } from './planSheetContext';
import { renderBox, renderSheetSvg } from './sheetShapes';

const rowsPerPage = 30;
const numbers = { left: 104, size: 9, mono: true } as const;
const neighbourLeft = 608;
const letterWidth = measureText('0', numbers);

interface AppendixColumn {
  title: string;
  /** Its width, a gap of two included. */
  letters: number;
  textOf: (side: MemorialSegment, place: LatLon) => string;
}

function listAppendixColumns({ centroid }: MemorialModel, coordinateSystem: string): AppendixColumn[] {
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
  const isPlaced = isEasting(centroid.e);
  const formatDegrees = (degrees: number) => (isPlaced ? formatDecimal(degrees, 6) : missingMark);
  return [
    { title: 'E (m)', letters: 13, textOf: ({ from }) => formatCoordinate(from.e) },
    { title: 'N (m)', letters: 15, textOf: ({ from }) => formatCoordinate(from.n) },
    { title: latitude, letters: 12, textOf: (_, { lat }) => formatDegrees(lat) },
    { title: longitude, letters: 12, textOf: (_, { lon }) => formatDegrees(lon) },
    { title: 'Alt (m)', letters: 10, textOf: ({ from }) => formatHeight(from, 2) },
    { title: 'Azimute', letters: 17, textOf: ({ azimuthDMS }) => azimuthDMS },
    { title: 'Dist. (m)', letters: 11, textOf: ({ distance }) => formatDecimal(distance, 2) },
  ];
}

/** "01/03": one of a plan's sheets and how many there are, its own and those of its appendix. */
export function numberPlanSheet(number: number, appendixRows: number): string {
  const count = 1 + Math.ceil(appendixRows / rowsPerPage);
  return [number, count].map((part) => String(part).padStart(2, '0')).join('/');
}

/** The number of a plan's own sheet, which comes first. */
export function numberMainSheet({ vertices }: MemorialModel, hasAppendix: boolean): string {
  return numberPlanSheet(1, hasAppendix ? vertices.length : 0);
}

/** Says where the vertices stand that a plan's own table has no room for. */
export function referToAppendix(polygon: MemorialModel, listedCount: number): string {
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
  const t = resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor);
  const columns = listAppendixColumns(polygon, coordinateSystem);
  const company = nameCompany(companyInfo, unnamedCompany);
  const dash = formatTextOrDash;
  const frame = [
    renderBox(0, 0, planPageWidth, planPageHeight, { fill: '#ffffff' }),
    renderBox(5, 5, 1180, 832, { stroke: t.primary, strokeWidth: 1.4 }),
    ...renderTitle(
      t,
      `${company} — APÊNDICE: QUADRO DE COORDENADAS`,
      `${info.nomeImovel.trim() || 'Imóvel'} · Doc. ${resolveDocumentNumber(info, options.numeroDocumento)}`,
    ),
    ...renderTableHead(t, columns),
  ];
  const technician = `RT: ${dash(info.tecnico)} · ${formatCreaNumber(dash(info.crea))} · ART ${dash(info.art)}`;
  const footer = { size: 8, fill: t.muted };
  const rows = renderRows(t, polygon, columns, readCoordinateSystem(coordinateSystem));
  return Array.from({ length: Math.ceil(rows.length / rowsPerPage) }, (_, i) =>
    renderSheetSvg(planPageWidth, planPageHeight, [
      ...frame,
      ...rows.slice(i * rowsPerPage, (i + 1) * rowsPerPage),
      renderTextWithin(26, 820, technician, 820, footer),
      renderText(
        1164,
        820,
        `Folha ${numberPlanSheet(i + 2, rows.length)} · Apêndice · documento técnico, sujeito à conferência`,
        { ...footer, anchor: 'end' },
      ),
    ]),
  );
}

function renderTitle(t: PlanTheme, title: string, subject: string): string[] {
  const style = { size: 13, bold: true, fill: '#ffffff' };
  const width = Math.min(measureText(title, style), 700);
  return [
    renderBox(page.margin, page.margin, page.innerWidth, 40, { fill: t.primary }),
    renderTextWithin(26, 39, title, width, style),
    renderTextBlock(1164, 34, subject, 1164 - 26 - width - 30, 3, {
      size: 9,
      anchor: 'end',
      fill: headerNoteColor,
    }),
  ];
}

function renderTableHead(t: PlanTheme, columns: readonly AppendixColumn[]): string[] {
  const white = { size: 9, bold: true, fill: '#ffffff' };
  let right = numbers.left;
  const titles = columns.map((column) => {
    const width = column.letters * letterWidth;
    right += width;
    return renderTextWithin(right, 83, column.title, width - 6, { ...white, anchor: 'end' });
  });
  return [
    renderBox(page.margin, 68, page.innerWidth, 22, { fill: t.primary }),
    renderText(24, 83, 'Vért.', white),
    ...titles,
    renderText(neighbourLeft, 83, 'Confrontante', white),
  ];
}

/** A row for each vertex, at its place on its page. */
function renderRows(
  t: PlanTheme,
  polygon: MemorialModel,
  columns: readonly AppendixColumn[],
  system: SurveySystem,
): string[] {
  return listVertexLabels(polygon).map((label, i) => {
    const rowOnPage = i % rowsPerPage;
    const baseline = 104 + 22 * rowOnPage;
    const side = polygon.segments[i]!;
    const place = surveyToLatLon(side.from, system);
    // All numbers of a row are one text: thousands of separate texts would need more memory than a cheap phone has.
    const row = columns.map(({ letters, textOf }) => textOf(side, place).padStart(letters)).join('');
    // Blanks at the beginning of a text are not printed, so the text itself is moved to the right.
    const text = row.trimStart();
    const indent = (row.length - text.length) * letterWidth;
    return [
      rowOnPage % 2 ? renderBox(20, baseline - 14, 1150, 20, { fill: t.soft }) : '',
      renderTextWithin(24, baseline, label, 78, { size: 9, bold: true, fill: t.primary }),
      renderText(numbers.left + indent, baseline, text, { ...numbers, fill: t.ink }),
      renderTextWithin(neighbourLeft, baseline, formatTextOrDash(side.confrontante), 557, {
        size: 8,
        fill: t.ink,
      }),
    ].join('');
  });
}
