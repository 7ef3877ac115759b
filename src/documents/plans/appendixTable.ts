import {
  isOnGlobe,
  nameDegreeColumns,
  readCoordinateSystem,
  surveyToLatLon,
} from '../../core/coordinateSystem';
import { formatCoordinate, formatDecimal } from '../../core/format';
import { formatTextOrDash, missingMark } from '../../core/formatText';
import type { LatLon, MemorialModel, MemorialSegment } from '../../core/records';
import { splitEvery } from '../../core/splitEvery';
import { formatHeight } from '../../core/vertexHeights';
import { getVertexLabel } from '../../core/vertexNames';
import { measureText } from '../../print/measureText';
import type { PlanTheme } from '../../print/planThemes';
import { renderText, renderTextWithin } from '../../print/sheetText';
import { white } from './planColors';
import { premiumPlanLayout as page } from './planLayout';
import { bottomOf, rightOf } from './sheetArea';
import { renderArea } from './sheetShapes';

/** The vertices of a plan's appendix, page by page. */

export const rowsPerPage = 30;

const head = { x: page.margin, y: 68, width: page.innerWidth, height: 22 };
const headBaseline = head.y + 15;
const rowPitch = 22;
/** Behind a row; every second one is coloured. */
const firstStripe = { x: head.x + 6, y: bottomOf(head), width: head.width - 12, height: rowPitch - 2 };
const nameLeft = 24;
const numbersLeft = 104;
const nameWidth = numbersLeft - nameLeft - 2;
const numberFont = { size: 9, mono: true } as const;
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

/** Those between a vertex's name and the neighbour, whose texts make up one. */
function listNumberColumns(model: MemorialModel, coordinateSystem: string): AppendixColumn[] {
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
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
  const table = { theme, columns, neighbourLeft: numbersLeft + letterCount * letterWidth + 18 };
  const rows = polygon.segments.map(
    (side, i): AppendixRow => ({
      label: getVertexLabel(polygon, i),
      side,
      place: surveyToLatLon(side.from, system),
    }),
  );
  const renderedHead = renderHead(table);
  return splitEvery(rows, rowsPerPage).map((shown) => [
    ...renderedHead,
    ...shown.map((row, rowOnPage) => renderRow(row, rowOnPage, table)),
  ]);
}

function renderHead({ theme, columns, neighbourLeft }: AppendixTable): string[] {
  const style = { size: 9, bold: true, fill: white };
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
  const stripe = { ...firstStripe, y: firstStripe.y + rowPitch * rowOnPage };
  const baseline = stripe.y + 14;
  // All numbers of a row are one text: thousands of separate texts would need more memory than a cheap phone has.
  const text = columns.map(({ letters, textOf }) => textOf(row).padStart(letters)).join('');
  // Blanks at the beginning of a text are not printed, so the text itself is moved to the right.
  const numbers = text.trimStart();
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
