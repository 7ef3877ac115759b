/*
 * Turns a survey model into three pieces of pdfmake content: the boundary told in sentences, the
 * table of vertices and the table of sides. The sentences arrive as runs with a role, which
 * decides how each is styled and where it may break. Both tables settle their column widths over
 * all rows before they are built. The vertices are then cut into unbreakable blocks, while the
 * sides stay one table that may run over several pages.
 */
import type { Content, Margins } from 'pdfmake/interfaces';
import { isOnGlobe, nameDegreeColumns, type SurveySystem, surveyToLatLon } from '../../core/coordinateSystem';
import { formatCoordinate, formatDistance } from '../../core/format';
import { formatLatitudeDms, formatLongitudeDms } from '../../core/formatAngle';
import { formatTextOrDash, missingMark } from '../../core/formatText';
import { describeThemedPerimeter, type TextRun } from '../../core/memorialSentences';
import type { LatLon, MemorialModel, MemorialSegment, PropertyInfo, SurveyPoint } from '../../core/records';
import { splitEvery } from '../../core/splitEvery';
import { formatHeight } from '../../core/vertexHeights';
import { getVertexLabel } from '../../core/vertexNames';
import { type Run, wrapRuns } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';
import { buildDataTable, fitColumns, keepWithNext, type MemorialColumn } from './memorialLook';
import { buildSectionHeading } from './memorialSections';

/** The perimeter as the themed memorial tells it: in words, by its vertices and by its sides. */

export function buildPerimeterText(model: MemorialModel, info: PropertyInfo, theme: PlanTheme): Content {
  // One run may become several, since a neighbour's text is cut up for wrapping, hence the inner
  // `flatMap`.
  const paragraphs = describeThemedPerimeter(model, info).map((runs) =>
    runs.flatMap((run) => styleRun(run, theme)),
  );
  // Each sentence is a table row of its own, and rows aren't split, so a page ends between
  // sentences. Without sentences a single empty cell stands in, which gives the table a row to lay
  // out. The 70 points keep the heading from standing alone at the foot of a page.
  return {
    stack: [
      ...keepWithNext(buildSectionHeading('Descrição do Perímetro', theme), 70),
      {
        table: {
          widths: ['*'],
          dontBreakRows: true,
          body: paragraphs.length > 0 ? paragraphs.map((text) => [{ text, style: 'para' }]) : [['']],
        },
        layout: {
          fillColor: theme.softLite,
          hLineWidth: () => 0,
          // Only the leftmost line is drawn, 3 points thick, as a coloured bar beside the text.
          vLineWidth: (line) => (line === 0 ? 3 : 0),
          vLineColor: () => theme.accent,
          paddingLeft: () => 13,
          paddingRight: () => 14,
          // The gap of six points between two sentences is split between their rows, so that a page can end there.
          paddingTop: (row) => (row === 0 ? 10 : 3),
          // The comparison also covers an empty list: row 0 is then greater than -1 and gets the
          // padding of a last row.
          paddingBottom: (row) => (row >= paragraphs.length - 1 ? 12 : 3),
        },
      },
    ],
  };
}

function styleRun({ text, role }: TextRun, theme: PlanTheme): Run[] {
  // A code such as "DMW7-M-0102" broken after a hyphen would read as another one.
  if (role === 'vertex') return [{ text, bold: true, color: theme.primary, noWrap: true }];
  // A number broken over two lines could be misread, so coordinates are kept whole like the codes.
  if (role === 'coordinate') return [{ text, noWrap: true }];
  return role === 'neighbour' ? wrapRuns(text, { bold: true }) : [{ text }];
}

const largestBlock = 14;

type VertexRow = SurveyPoint & LatLon & { label: string };

/** The vertices in blocks that no page parts. */
export function buildCoordinateBlocks(
  model: MemorialModel,
  system: SurveySystem,
  theme: PlanTheme,
): Content[] {
  // The degrees are worked out for each vertex, also when the survey isn't on the globe; the
  // columns decide later whether to show them.
  const rows = model.vertices.map((vertex, i) => ({
    ...vertex,
    ...surveyToLatLon(vertex, system),
    label: getVertexLabel(model, i),
  }));
  const columns = fitColumns(listVertexColumns(system, isOnGlobe(model, system.text)), rows);
  // The first block carries the section heading and the later ones a smaller title that marks them
  // as a continuation. As title and table share an unbreakable stack, they move to the next page
  // together.
  return splitBalanced(rows, largestBlock).map((block, i) => ({
    unbreakable: true,
    stack: [
      i === 0
        ? buildSectionHeading('Quadro de Coordenadas dos Vértices', theme)
        : { text: 'Quadro de Coordenadas — continuação', style: 'cont', margin: [0, 12, 0, 9] as Margins },
      buildDataTable(columns, block, theme),
    ],
  }));
}

/** A survey that isn't placed in the world, on a total station's own grid, has no degrees. */
function listVertexColumns(system: SurveySystem, isPlaced: boolean): MemorialColumn<VertexRow>[] {
  // The titles depend on the coordinate system's text, so they are asked for here and not written
  // out.
  const [latitude, longitude] = nameDegreeColumns(system.text);
  return [
    { title: 'Vért.', width: { from: 26, upTo: 110 }, style: 'tdC', print: ({ label }) => label },
    { title: 'E (m)', width: 70, style: 'tdNum', print: ({ e }) => formatCoordinate(e) },
    { title: 'N (m)', width: 74, style: 'tdNum', print: ({ n }) => formatCoordinate(n) },
    { title: 'Alt (m)', width: 38, style: 'tdNum', print: (row) => formatHeight(row) },
    {
      title: latitude,
      width: '*',
      style: 'tdNum',
      // For a survey without a place the computed degrees would mean nothing, so the mark for a
      // missing value is printed in their stead.
      print: ({ lat }) => (isPlaced ? formatLatitudeDms(lat) : missingMark),
    },
    {
      title: longitude,
      width: '*',
      style: 'tdNum',
      print: ({ lon }) => (isPlaced ? formatLongitudeDms(lon) : missingMark),
    },
  ];
}

/** As few blocks as the largest size allows, of nearly equal length. */
function splitBalanced<T>(rows: T[], largest: number): T[][] {
  // 15 rows need 2 blocks, which gives a size of 8 and so blocks of 8 and 7, where plain cutting
  // at 14 would leave one row alone. 29 rows give 10, 10 and 9. The lower limit of 1 avoids
  // dividing 0 by 0 when there are no rows.
  const count = Math.max(1, Math.ceil(rows.length / largest));
  return splitEvery(rows, Math.ceil(rows.length / count));
}

/**
 * Only the neighbour's column uses 'td', whose long words are broken to fit; it also takes the
 * width that the other columns leave.
 */
const sideColumns: MemorialColumn<MemorialSegment>[] = [
  {
    title: 'Segmento',
    width: { from: 40, upTo: 200 },
    style: 'tdC',
    print: ({ fromLabel, toLabel }) => `${fromLabel} – ${toLabel}`,
  },
  { title: 'Azimute', width: 'auto', style: 'tdNum', print: ({ azimuthDMS }) => azimuthDMS },
  { title: 'Distância', width: 'auto', style: 'tdNum', print: ({ distance }) => formatDistance(distance) },
  {
    title: 'Confrontante',
    width: '*',
    style: 'td',
    // A side without a neighbour prints a dash here, so the cell isn't left empty.
    print: ({ confrontante }) => formatTextOrDash(confrontante),
  },
];

/**
 * Unlike the vertices, the sides may run on over pages under a repeated head; only the heading is
 * held together with the 60 points after it.
 */
export function buildSidesTable({ segments }: MemorialModel, theme: PlanTheme): Content {
  return {
    stack: [
      ...keepWithNext(buildSectionHeading('Quadro de Confrontações e Alinhamentos', theme), 60),
      buildDataTable(fitColumns(sideColumns, segments), segments, theme),
    ],
  };
}
