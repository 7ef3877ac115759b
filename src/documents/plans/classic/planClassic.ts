/*
 * Composes the classic plan: one landscape sheet with header, drawing, side panel and title block,
 * followed by appendix pages when the table cannot list all vertices. The same tuple of facts
 * passes from the HTML page through the list of sheets to the main sheet, and an empty main sheet
 * travels back up as an empty list and then as an empty text. The main sheet works out one scale
 * and one set of projected points, which the drawing and the scale bar share. The areas come from
 * the common layout, and the renderers return strings of markup that are joined in painting order.
 */
import { formatArea, formatDistance } from '../../../core/format/format';
import { formatCoordinateSystemLabel, formatPlace, formatTextOrDash } from '../../../core/format/formatText';
import { registrationLabels } from '../../../core/format/registrationLabels';
import { nameProperty } from '../../../core/memorial/propertyInfo';
import type { CompanyInfo, LonLatBox, MemorialModel, PropertyInfo } from '../../../core/records';
import { maySpeakOfSurvey, warnOfUnmeasuredGround } from '../../../core/survey/vertexSources';
import { pickCompanyMark } from '../../../print/reportFacts';
import { renderFieldValue, renderText, renderTextBlock, renderTextWithin } from '../../../print/sheetText';
import { numberMainSheet, renderCoordinateAppendix } from '../coordinateAppendix';
import { classicPlanColors as colors } from '../planColors';
import {
  bottomOf,
  fitScale,
  insetArea,
  measureExtent,
  middleOf,
  placeColumns,
  projectExtent,
  rightOf,
} from '../planGeometry';
import { renderPlanPage } from '../planHtml';
import {
  classicDrawingMargin,
  classicPlanAreas,
  planPage,
  planPageHeight,
  planPageWidth,
} from '../planLayout';
import { titlePlan } from '../planParts';
import { renderArea, renderBox, renderImage, renderLine, renderSheetSvg } from '../sheetShapes';
import { renderClassicDrawing, renderNorthArrow, renderScaleBar } from './planClassicDrawing';
import { listsAllVertices, renderClassicPanel } from './planClassicPanel';

/** What the classic plan is drawn from. */
type PlanFacts = [
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  locationImageDataUrl?: string,
  companyInfo?: CompanyInfo,
  locationExtent?: LonLatBox,
];

/**
 * The topographic plan as a printable page; the empty text for fewer than 3 vertices. The perimeter stands on the
 * location picture only where the picture's extent is known.
 */
export function renderPlanHtml(...facts: PlanFacts): string {
  const svgs = renderPlanPages(...facts);
  if (svgs.length === 0) return '';
  const [polygon, info] = facts;
  // Ground that was not measured for the plan must not be called topographic, not even in the
  // page's title.
  const kind = maySpeakOfSurvey(polygon.vertices) ? 'Planta Topográfica' : 'Planta';
  return renderPlanPage({
    title: `${kind} — ${nameProperty(info)}`,
    orientation: 'landscape',
    svgs,
  });
}

/** The plan, followed by all coordinates where its table has no room for them. */
export function renderPlanPages(...facts: PlanFacts): string[] {
  const sheet = renderPlanSvg(...facts);
  if (!sheet) return [];
  // The gap skips the location picture, which the appendix does not take.
  const [polygon, info, coordinateSystem, , companyInfo] = facts;
  // The header's sheet number rests on this same test. Both must change together, or the sheet
  // would announce a different number of pages than are made.
  if (listsAllVertices(polygon)) return [sheet];
  return [sheet, ...renderCoordinateAppendix(polygon, info, coordinateSystem, companyInfo, 'A')];
}

/** The plan's own sheet. */
export function renderPlanSvg(...facts: PlanFacts): string {
  const [polygon, info, coordinateSystem, locationImageDataUrl, companyInfo, locationExtent] = facts;
  // Must come before the extent is measured: the callers above take the empty text as the sign
  // that there is nothing to print.
  if (polygon.vertices.length < 3) return '';
  const { drawing } = classicPlanAreas;
  const extent = measureExtent(polygon.vertices);
  // The margin is a share of the drawing and is lost on both sides: 0.13 would leave 0.74, or
  // 640.1 units of a width of 865.
  const usable = 1 - 2 * classicDrawingMargin;
  // One scale serves both axes, so angles on the sheet stay true. A survey of 10 × 2000 m is bound
  // by its height and fills very little of the width.
  const unitsPerMetre = fitScale(extent, drawing.width * usable, drawing.height * usable);
  // Keeps the order of the vertices: the drawing pairs points, sides and names by their index.
  const points = polygon.vertices.map(projectExtent(extent, unitsPerMetre, middleOf(drawing)).toSheet);
  const renderBorder = (inset: number, strokeWidth: number) =>
    renderArea(insetArea(planPage, inset), { stroke: colors.navy, strokeWidth });
  // Later parts are painted over earlier ones, so the background has to come first; the outer
  // border is drawn once more at the end to lie above all areas. The scale bar needs the very
  // scale the points were projected with, or it would measure something else.
  return renderSheetSvg(planPageWidth, planPageHeight, [
    renderArea(planPage, { fill: colors.bg }),
    renderBorder(3, 3),
    renderBorder(8, 0.7),
    renderHeader(polygon, coordinateSystem, companyInfo),
    renderClassicDrawing(polygon, points),
    renderNorthArrow(),
    renderScaleBar(extent.spanE, unitsPerMetre),
    renderClassicPanel(polygon, coordinateSystem, locationImageDataUrl, locationExtent),
    renderClassicTitleBlock(polygon, info, companyInfo?.nomeEmpresa ?? ''),
    renderBorder(3, 1.5),
  ]);
}

const { header } = classicPlanAreas;
/**
 * Divides the header between the company on the left and the titles. With the header at x = 12 the
 * company ends at 252 and the titles begin at 268.
 */
const companyEnd = header.x + 240;
const titleX = companyEnd + 16;
const titleBaseline = header.y + 22;
const paleBlue = '#94b8e0';

function renderHeader(
  polygon: MemorialModel,
  coordinateSystem: string,
  company: CompanyInfo | undefined,
): string {
  const { vertices } = polygon;
  // A local grid, such as a total station's, names no system.
  const coordinates = ['Coordenadas planas', formatCoordinateSystemLabel(coordinateSystem)];
  // Dropping an empty label before joining leaves no dash without a name behind it. The blank
  // after the full stop separates the warning, and is trimmed below when there is none.
  const note = `${coordinates.filter(Boolean).join(' — ')}. ${warnOfUnmeasuredGround(vertices)}`;
  const noteWidth = rightOf(header) - 20 - titleX;
  return [
    renderArea(header, { fill: colors.navy }),
    renderLine(companyEnd, header.y, companyEnd, bottomOf(header), { stroke: colors.navyMid }),
    renderCompany(company),
    renderText(titleX, titleBaseline, titlePlan(polygon, coordinateSystem), {
      size: 14,
      bold: true,
      letterSpacing: 0.5,
      fill: colors.white,
    }),
    renderTextWithin(titleX, header.y + 38, note.trim(), noteWidth, { size: 9, fill: paleBlue }),
    renderText(
      rightOf(header) - 16,
      titleBaseline,
      `Fl. ${numberMainSheet(polygon, !listsAllVertices(polygon))}`,
      { size: 10, anchor: 'end', fill: paleBlue },
    ),
  ].join('');
}

/** The logo, the name, or the name beside the logo. */
function renderCompany(company: CompanyInfo | undefined): string {
  const { logo, name } = pickCompanyMark(company);
  // Five units of air on all sides: a header 52 high leaves 42 for the logo.
  const { x, y, height } = insetArea(header, 5);
  if (!logo) return name ? renderCompanyName(name, x, { size: 15, letterSpacing: 0.4 }) : '';
  // Beside a name the logo gets 44 units and the name starts at 50, six units after it. Alone it
  // may take all the room up to five units before the dividing line.
  const width = name ? 44 : companyEnd - x - 5;
  return [
    renderImage(logo, { x, y, width, height }, 'inside'),
    name ? renderCompanyName(name, x + 50, { size: 13, letterSpacing: 0.3 }) : '',
  ].join('');
}

function renderCompanyName(name: string, x: number, font: { size: number; letterSpacing: number }): string {
  const style = { ...font, bold: true, fill: colors.white };
  // The width is what remains up to six units before the dividing line, so it shrinks by 50 when a
  // logo stands in front.
  return renderTextBlock(x, middleOf(header).y, name, companyEnd - 6 - x, 3, style);
}

const { titleBlock: block } = classicPlanAreas;
const headHeight = 16;
const rowHeight = 26;
/**
 * With the block from y = 710 to 830 the rows begin at 728, 754, 780 and 806, and the last value
 * has its baseline at 823. A fifth row would not fit.
 */
const firstRow = block.y + headHeight + 2;
/** The baselines of a field, from the top of its row. */
const baselines = { caption: 6.5, value: 17 };
const padding = 6;

/**
 * Without a look the value is printed in the ordinary smaller, regular type.
 */
type TitleField = [caption: string, value: string, look?: 'prominent'];

/** The band along the sheet's lower edge: property, place and technician. */
export function renderClassicTitleBlock(
  polygon: MemorialModel,
  info: PropertyInfo,
  companyName: string,
): string {
  // A name of blanks counts as no name, so the heading never ends in a bare dash.
  const owner = companyName.trim().toUpperCase();
  const title = owner ? `CARIMBO TÉCNICO — ${owner}` : 'CARIMBO TÉCNICO';
  // Shares become places and widths here. The vertical lines skip the first column, whose left
  // edge is the block's own, and start below the heading band.
  const columns = placeColumns(block, listTitleColumns(polygon, info));
  return [
    renderArea(block, { fill: colors.bg, stroke: colors.navy }),
    renderBox(block.x, block.y, block.width, headHeight, { fill: colors.navy }),
    renderTextWithin(middleOf(block).x, block.y + 10, title, block.width - 20, {
      size: 7,
      bold: true,
      letterSpacing: 2,
      anchor: 'middle',
      fill: colors.white,
    }),
    // Between the four rows.
    ...[1, 2, 3]
      .map((row) => firstRow + rowHeight * row)
      .map((y) => renderLine(block.x, y, rightOf(block), y, { stroke: colors.gridLine, strokeWidth: 0.4 })),
    ...columns
      .slice(1)
      .map(({ place: { x } }) =>
        renderLine(x, block.y + headHeight, x, bottomOf(block), { stroke: colors.navy, strokeWidth: 0.6 }),
      ),
    ...columns.flatMap(({ fields, place: { x, width } }) =>
      fields.map((field, row) =>
        renderTitleField(field, x + padding, firstRow + rowHeight * row, width - 2 * padding),
      ),
    ),
  ].join('');
}

interface TitleColumn {
  /** Of the block's width. */
  share: number;
  /**
   * From top to bottom: a field's index is its row, so the columns line up across the block. The
   * horizontal lines are drawn for four rows.
   */
  fields: TitleField[];
}

/**
 * The shares add up to 1 and fill the block: a width of 1166 gives 443.08, 373.12 and 349.8.
 * Missing facts pass through the dash formatter, so a caption keeps its place.
 */
function listTitleColumns({ area, perimeter }: MemorialModel, info: PropertyInfo): TitleColumn[] {
  const dash = formatTextOrDash;
  return [
    {
      share: 0.38,
      fields: [
        ['IMÓVEL', dash(info.nomeImovel), 'prominent'],
        ['PROPRIETÁRIO', dash(info.proprietario)],
        ['CPF/CNPJ', dash(info.cpfCnpj)],
        ['MATRÍCULA', dash(info.matricula)],
      ],
    },
    {
      share: 0.32,
      fields: [
        ['MUNICÍPIO/UF', formatPlace(info)],
        ['COMARCA', dash(info.comarca)],
        ['TIPO DE SERVIÇO', dash(info.tipoServico)],
        ['ÁREA / PERÍMETRO', `${formatArea(area)} · ${formatDistance(perimeter)}`],
      ],
    },
    {
      share: 0.3,
      fields: [
        ['RESPONSÁVEL TÉCNICO', dash(info.tecnico)],
        [registrationLabels.crea, dash(info.crea)],
        [registrationLabels.art, dash(info.art)],
        ['DATA DO LAUDO', dash(info.dataLaudo)],
      ],
    },
  ];
}

/**
 * Both baselines are measured from the row's top. The caption is printed as it is, while the value
 * is given the column's width less the padding on both sides.
 */
function renderTitleField([caption, value, look]: TitleField, x: number, top: number, width: number): string {
  const captionStyle = { size: 6.5, bold: true, letterSpacing: 0.3, fill: colors.textLight };
  return [
    renderText(x, top + baselines.caption, caption, captionStyle),
    renderFieldValue(x, top + baselines.value, value, width, {
      size: look === 'prominent' ? 9.5 : 8.5,
      bold: look === 'prominent',
      fill: colors.textDark,
    }),
  ].join('');
}
