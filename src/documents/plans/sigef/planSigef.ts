/*
 * Draws the SIGEF plan of a survey and delivers it either as a printable HTML page or as the SVG
 * pages of a PDF. Both ways go through one function that fits the survey to the sheet, lays the
 * ground, places names and panel, and then renders the sheet. That function also decides whether
 * the table of coordinates fits into the panel; if it doesn't, all rows go on to further sheets,
 * which each output lays out in its own way. The exported parts for marks, legend and table sheets
 * work from the same model and rows.
 */
import type { NeighbourParcel } from '../../../core/earth/publicFeature';
import { formatArea, formatDistance } from '../../../core/format/format';
import { nameProperty } from '../../../core/memorial/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../../core/records';
import { nameSigefHeights } from '../../../core/survey/vertexHeights';
import { isSigefVertexCode } from '../../../core/survey/vertexNames';
import { warnOfUnmeasuredGround } from '../../../core/survey/vertexSources';
import { readCoordinateSystem } from '../../../core/systems/coordinateSystem';
import { renderPaperSvg } from '../../../print/paperSvg';
import { nameCompany, unnamedCompany } from '../../../print/reportFacts';
import { escapeSheetText } from '../../../print/sheetText';
import { growBox } from '../../labels/labelBoxes';
import { placeNeighbourNames, renderNeighbourNames } from '../../labels/placeNeighbourNames';
import { placeVertexNames, renderVertexNames } from '../../labels/sheetVertexNames';
import { unnamedVertexNote } from '../../labels/vertexSpacing';
import { type Backdrop, planSheetPalette as palette } from '../planColors';
import { computeMarkerScale, type PagePoint } from '../planGeometry';
import { renderPlanPage } from '../planHtml';
import { numberSheet } from '../planLayout';
import { renderCircle, renderPath } from '../sheetShapes';
import { drawingBox, fitToSheet, listMarkBoxes } from '../upright/sheetFit';
import { laySheetGround, type PlanSheetImage, type SheetGround } from '../upright/sheetGround';
import { countSheets, layoutCoordinateTable, listTotals, splitIntoSheets } from '../upright/sheetTable';
import {
  listPropertyFields,
  listSheetFields,
  listSystemFields,
  listTechnicianFields,
  renderSheetTitleBlock,
} from '../upright/sheetTitleBlock';
import {
  describePropertyLine,
  type LegendEntry,
  renderSheetOutline,
  renderUprightSheet,
} from '../upright/uprightSheet';
import { renderParcelsAround } from './parcelsAround';
import { renderCoordinatePanel } from './sigefCoordinatePanel';
import { placeCoordinatePanel } from './sigefPanelPlace';
import {
  buildPlanSheetVertexRows,
  describeFigures,
  isNumberColumn,
  listVertexColumns,
  type PlanSheetVertexRow,
} from './sigefVertexRows';

/**
 * Fill and outline swap on a picture, so the names stand out from dark ground as they do from
 * paper.
 */
const neighbourColors: Record<Backdrop, { fill: string; outline: string }> = {
  paper: { fill: palette.ink, outline: palette.white },
  picture: { fill: palette.white, outline: palette.ink },
};

/** What the plan shows. */
export interface SigefPlan {
  /**
   * Needs at least 3 vertices for a plan to be drawn at all.
   */
  model: MemorialModel;
  info: PropertyInfo;
  /**
   * The system's name as text. It may be empty or name a grid that lies nowhere, in which case the
   * plan shows no degrees.
   */
  coordinateSystem: string;
  /**
   * Without it the sheet carries the general wording for an unnamed company.
   */
  company?: CompanyInfo;
  background?: PlanSheetImage;
  /**
   * Left out, it counts as an empty list.
   */
  neighbours?: readonly NeighbourParcel[];
}

/** The SIGEF plan sheet as a printable page; the empty text for fewer than 3 vertices. */
export function renderSigefPlanSheetHtml(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company?: CompanyInfo,
  background?: PlanSheetImage,
  neighbours: readonly NeighbourParcel[] = [],
): string {
  const sheet = drawSigefSheet({ model, info, coordinateSystem, company, background, neighbours });
  // Fewer than 3 vertices enclose no area, so there is nothing to draw and no page is built around
  // it.
  if (!sheet) return '';
  const { svg, tableRows } = sheet;
  const propertyName = nameProperty(info);
  return renderPlanPage({
    title: `Planta SIGEF — ${propertyName}`,
    orientation: 'portrait',
    svgs: [svg],
    sheets: tableRows.length > 0 ? renderTableSheets(tableRows, model, propertyName, coordinateSystem) : [],
  });
}

/** The same plan as the pages of a PDF; none for fewer than 3 vertices. */
export function renderSigefPlanPages(plan: SigefPlan): string[] {
  const { model, info, coordinateSystem } = plan;
  const sheet = drawSigefSheet(plan);
  if (!sheet) return [];
  const { svg, tableRows } = sheet;
  // Takes the same rows as the HTML, but lays them out as drawn pages. When the panel holds the
  // whole table, the plan is a single page.
  const table = tableRows.length > 0 ? layoutCoordinateTable(tableRows, model, info, coordinateSystem) : [];
  return [svg, ...table.map(renderPaperSvg)];
}

interface SigefSheet {
  svg: string;
  /** The whole table, for further sheets; empty when this one has room for it. */
  tableRows: readonly PlanSheetVertexRow[];
}

/**
 * Everything is placed before anything is rendered, because later steps depend on what the layout
 * found room for: the number of sheets, the note on unnamed vertices, and the room left for the
 * names of parcels.
 */
function drawSigefSheet(plan: SigefPlan): SigefSheet | undefined {
  const { model, info, coordinateSystem, neighbours = [] } = plan;
  if (model.vertices.length < 3) return undefined;
  const fit = fitToSheet(model.vertices, readCoordinateSystem(coordinateSystem));
  // The ground decides whether the sheet counts as paper or picture, and all colours below follow
  // from that.
  const ground = laySheetGround(fit, coordinateSystem, plan.background);
  const { backdrop } = ground;
  const propertyLine = { backdrop, inkWidth: 1.4 } as const;
  const companyName = nameCompany(plan.company, unnamedCompany);
  const rows = buildPlanSheetVertexRows(model, coordinateSystem);
  const { points, vertexNames, panel, sideNames, occupied } = layoutDrawing(model, rows, ground);
  // Only the full panel lists every row with all its values. In any other mode, or without a
  // panel, the whole table moves to further sheets, not just the rows that found no room.
  const tableRows = panel?.mode === 'full' ? [] : rows;
  // Needed before rendering, as the header and the panel both print it. For 150 rows it is 6: this
  // sheet and five of the table.
  const sheetCount = countSheets(tableRows.length);
  const panelContent = { rows, figures: describeFigures(model), sheetCount };
  // Names without room are missing from the list, so comparing the lengths is enough to know
  // whether the legend needs its note.
  const isEachVertexNamed = vertexNames.length === points.length;

  // The order of the drawing is the order of painting: parcels lie under the property, and marks
  // over its outline. The property is filled on paper only, so a picture stays visible inside it.
  // The panel comes in `over`, above the drawing, and its box grown by 3 tells the sheet what it
  // covers.
  const svg = renderUprightSheet({
    clipId: 'sigefDrawing',
    header: {
      title: 'PLANTA — PADRÃO SIGEF',
      note: `${warnOfUnmeasuredGround(model.vertices)}Documento técnico ${companyName} — não substitui a certificação oficial do INCRA`,
      sheetCount,
    },
    ground,
    drawing: [
      renderParcelsAround(neighbours, fit, points, backdrop, occupied),
      backdrop === 'paper' ? renderPath(points, { fill: palette.fill }) : '',
      renderSheetOutline(points, propertyLine),
      ...renderVertexMarks(model, rows, points),
      renderNeighbourNames(sideNames, neighbourColors[backdrop]),
    ],
    tableBoxes: panel ? [growBox(panel.box, 3)] : [],
    over: [
      renderVertexNames(vertexNames, backdrop),
      panel ? renderCoordinatePanel(panel, panelContent, backdrop) : '',
    ],
    legend: [
      ...explainVertexMarks(model),
      ...(isEachVertexNamed ? [] : [{ text: `Vértice ${unnamedVertexNote}` }]),
      describePropertyLine(propertyLine),
    ],
    titleBlock: renderTitleBlock(model, info, companyName, ground),
  });
  return { svg, tableRows };
}

function renderTitleBlock(
  { area, perimeter, vertices }: MemorialModel,
  info: PropertyInfo,
  companyName: string,
  { system, fit }: SheetGround,
): string {
  const heights = nameSigefHeights(vertices);
  // Heights of no known kind add nothing, so the text stays "SIRGAS 2000" rather than ending in a
  // dangling separator.
  const geodetic = system.geodetic + (heights ? ` · altitudes ${heights}` : '');
  return renderSheetTitleBlock({
    title: `SELO TÉCNICO — ${companyName.toUpperCase()}`,
    fieldsBelowBand: 22,
    left: listPropertyFields(info, 'MATRÍCULA DO IMÓVEL'),
    right: [
      ...listTechnicianFields(info),
      ['NATUREZA / TIPO DE SERVIÇO', info.tipoServico],
      ...listSystemFields({ ...system, geodetic }),
    ],
    strip: [
      ['ÁREA', formatArea(area)],
      ['PERÍMETRO', formatDistance(perimeter)],
      ...listSheetFields(fit, info),
    ],
  });
}

/** Where names and coordinates stand, none on another. What is placed first keeps its place. */
function layoutDrawing(
  { vertices, segments }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  { fit, graticule }: SheetGround,
) {
  // In the order of the vertices. The rows follow the same order, so one index finds a vertex, its
  // row and its point.
  const points = vertices.map(fit.toSheet);
  const marks = listMarkBoxes(fit);
  const graticuleBoxes = graticule.labels.map(({ box }) => box);
  const labels = rows.map(({ label }) => label);
  // The names of vertices choose first and keep clear of the sheet's marks and the graticule's
  // labels.
  const vertexNames = placeVertexNames(points, labels, [...marks, ...graticuleBoxes]);
  const nameBoxes = vertexNames.map(({ box }) => box);
  // The panel may cover the graticule's labels, which are left out under it.
  const panel = placeCoordinatePanel(rows.length, points, [...marks, ...nameBoxes]);
  // Here the graticule's labels count again, although the panel could ignore them: a neighbour's
  // name printed on one would make both hard to read.
  const taken = [...marks, ...graticuleBoxes, ...nameBoxes, ...(panel ? [panel.box] : [])];
  const leaders = vertexNames.flatMap((name) => name.leaders);
  // The leaders are passed separately from the boxes, so that these names can keep off the lines
  // that tie vertex names to their places.
  const sideNames = placeNeighbourNames(points, segments, { frame: drawingBox, obstacles: taken, leaders });
  // The names of whole parcels are placed last of all, by `renderParcelsAround`, and have to avoid
  // everything in `occupied`.
  return { points, vertexNames, panel, sideNames, occupied: [...taken, ...sideNames.map(({ box }) => box)] };
}

/** At every vertex of a SIGEF plan: a triangle for a monument, a circle for any other. */
export function renderVertexMarks(
  { vertices }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  points: readonly PagePoint[],
): string[] {
  // One scale for all marks of the plan, so crowding in one part makes them smaller everywhere and
  // none looks more important.
  const scale = computeMarkerScale(points, 6);
  return points.map((point, i) =>
    // Where the sheet numbers the vertices itself, the survey's own name tells what stands there.
    isMonument(`${rows[i]!.label} ${vertices[i]!.name}`)
      ? renderMonument(point, { halfWidth: 3 * scale, rise: 3 * scale, drop: 2.5 * scale })
      : renderPointMark(point, scale),
  );
}

/** Whether SIGEF's letter for a monument stands by itself in a name: "ABCD-M-0102", "M 12", but not "MARCO1". */
const isMonument = (names: string) => /(^|[-\s])m(?=$|[-\s])/i.test(names);

/** A surveyor's own "V-12" is the twelfth vertex; in SIGEF's codes the letter tells that nothing stands there. */
const isVirtual = (name: string) => isSigefVertexCode(name) && /-v-/i.test(name);

/** What the legend says of the marks. */
export function explainVertexMarks({ vertices }: MemorialModel): LegendEntry[] {
  // A single virtual vertex is enough to mention the type. "DMW7-V-0003" counts, "V-3" doesn't.
  const hasVirtual = vertices.some(({ name }) => isVirtual(name));
  // The samples have a fixed size, while the marks in the drawing shrink with the scale.
  return [
    {
      text: 'Vértice tipo M (marco)',
      mark: { width: 6, render: (middle) => renderMonument(middle, { halfWidth: 3, rise: 4, drop: 2 }) },
    },
    {
      text: `Vértice tipo P (ponto)${hasVirtual ? ' ou V (virtual)' : ''}`,
      mark: { width: 6, render: (middle) => renderPointMark(middle) },
    },
  ];
}

interface Triangle {
  halfWidth: number;
  /** Above and below its place. */
  rise: number;
  /**
   * Added to y, which grows downwards on a sheet.
   */
  drop: number;
}

function renderMonument({ x, y }: PagePoint, { halfWidth, rise, drop }: Triangle): string {
  // The tip, then the lower left and lower right corners. At (10, 10) with half width 3, rise 4
  // and drop 2 they are (10, 6), (7, 12) and (13, 12).
  const corners = [
    { x, y: y - rise },
    { x: x - halfWidth, y: y + drop },
    { x: x + halfWidth, y: y + drop },
  ];
  return renderPath(corners, { fill: palette.ink });
}

function renderPointMark({ x, y }: PagePoint, scale = 1): string {
  // The outline scales with the circle; at a fixed width it would fill a small mark and hide its
  // white middle.
  return renderCircle(x, y, 2.1 * scale, { fill: palette.white, stroke: palette.ink, strokeWidth: scale });
}

/** The whole table of coordinates on sheets of its own, the totals under its last row. */
export function renderTableSheets(
  rows: readonly PlanSheetVertexRow[],
  model: MemorialModel,
  propertyName: string,
  coordinateSystem: string,
): string[] {
  // Which columns there are depends on the system. Head and cells are both built from this one
  // list, so they can't get out of step.
  const columns = listVertexColumns(coordinateSystem);
  // Used for the head as well as the cells, so that a title is aligned with the numbers under it.
  const classOf = (key: keyof PlanSheetVertexRow) => (isNumberColumn(key) ? ' class="number"' : '');
  const head = columns.map(({ title, key }) => `<th${classOf(key)}>${title}</th>`).join('');
  const renderRow = (row: PlanSheetVertexRow) => {
    const cells = columns.map(({ key }) => {
      // Escaped before the bold tags are put around it; the other way round the tags themselves
      // would be printed as text.
      const text = escapeSheetText(row[key]);
      return `<td${classOf(key)}>${key === 'label' ? `<b>${text}</b>` : text}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  };
  // The drawing is sheet 1, so the first table sheet, with i = 0, gets number 2. The count is
  // taken from all rows, not from those shown, to agree with the drawing's header: 150 rows give
  // 02/06 to 06/06.
  return splitIntoSheets(rows).map((shown, i, sheets) => {
    // The totals belong to the whole table, so they stand only under its last row.
    const isLast = i === sheets.length - 1;
    return `<section class="sheet">
<h2><span>TABELA DE COORDENADAS — ${escapeSheetText(propertyName)}</span><span>Fl. ${numberSheet(i + 2, countSheets(rows.length))}</span></h2>
<table><thead><tr>${head}</tr></thead><tbody>
${shown.map(renderRow).join('\n')}
</tbody></table>
${isLast ? `<p>${listTotals(model).join(' · ')}</p>` : ''}</section>`;
  });
}
