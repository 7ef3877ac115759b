/*
 * Lays out the vertices as a table with one row each, driven by a list of column definitions. A
 * definition carries its heading, alignment, width and a `print` function that turns a vertex into
 * text; the builder reads the list for headings, widths and alignments, and again for each vertex
 * to make its cells. Whether a vertex has GNSS data decides which precision figures are shown, how
 * its situation is named and whether that text is muted.
 */
import type { ContentTable, TableCell } from 'pdfmake/interfaces';
import { formatPositiveOrDash } from '../../core/format/format';
import { formatTextOrDash, missingMark } from '../../core/format/formatText';
import type { DocumentVertex } from '../../core/memorial/documentContext';
import { pointHasGnssData } from '../../core/survey/gnssSolution';
import { formatHeight } from '../../core/survey/vertexHeights';
import { fitColumn } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import {
  buildDataTable,
  type PanelKitPalette,
  tableHeadFont,
  panelKitTypeScale as type,
} from './gnssReportBlocks';
import { isMeasuredOtherwise, isUntold } from './gnssReportFigures';

/** Every vertex with what its receiver recorded. */
export function buildVertexTable(
  palette: PanelKitPalette,
  vertices: readonly DocumentVertex[],
): ContentTable {
  // Fixed and `*` widths pass through; an `upTo` column takes the wider of its heading and its
  // values. Values are measured bold because the columns that use `upTo` are centred, and
  // `printCell` sets centred text in bold.
  const measureColumn = ({ head, width, print }: VertexColumn) => {
    if (typeof width !== 'object') return width;
    return Math.max(
      fitColumn([head], tableHeadFont, width.upTo),
      fitColumn(vertices.map(print), { size: type.tableCell, bold: true }, width.upTo),
    );
  };
  return buildDataTable(palette, {
    head: vertexColumns.map(({ head }) => head),
    widths: vertexColumns.map(measureColumn),
    headAlign: vertexColumns.map(({ align }) => align),
    rows: vertices.map((vertex) => vertexColumns.map((column) => printCell(vertex, column, palette))),
  });
}

interface VertexColumn {
  head: string;
  /** Names are centred, numbers stand on the right, sentences on the left. */
  align: 'center' | 'right' | 'left';
  /** Points on paper; `upTo` for a column as wide as its texts. */
  width: number | '*' | { upTo: number };
  print: (vertex: DocumentVertex) => string;
}

/** Precisions of other instruments don't belong into this report. */
const qualityColumn = (head: string, width: number, key: 'pdop' | 'hrms' | 'vrms', decimals: number) => ({
  head,
  width,
  align: 'right' as const,
  // A vertex without GNSS data shows the missing mark even where it holds a value under this key.
  print: (vertex: DocumentVertex) =>
    pointHasGnssData(vertex) ? formatPositiveOrDash(vertex[key], decimals) : missingMark,
});

/**
 * `qualityColumn` is called while this list is built, so it has to be defined above it.
 */
const vertexColumns: readonly VertexColumn[] = [
  { head: 'Vértice', align: 'center', width: { upTo: 110 }, print: ({ label }) => label },
  {
    head: 'Solução',
    align: 'center',
    width: { upTo: 60 },
    print: (vertex) => (pointHasGnssData(vertex) ? formatTextOrDash(vertex.solution) : missingMark),
  },
  qualityColumn('PDOP', 40, 'pdop', 2),
  qualityColumn('HRMS (m)', 52, 'hrms', 3),
  qualityColumn('VRMS (m)', 52, 'vrms', 3),
  { head: 'Alt (m)', align: 'right', width: 46, print: formatHeight },
  { head: 'Situação', align: 'left', width: '*', print: nameSituation },
];

/**
 * The order decides: GNSS data wins over other measurement, and only the remaining vertices are
 * split by `isUntold`.
 */
function nameSituation(vertex: DocumentVertex): string {
  if (pointHasGnssData(vertex)) return 'Medido por GNSS';
  if (isMeasuredOtherwise(vertex)) return 'Medido, sem dados GNSS';
  return isUntold(vertex) ? 'Sem dados GNSS' : 'Não medido (manual/import.)';
}

function printCell(
  vertex: DocumentVertex,
  { align, print }: VertexColumn,
  { primary, ink, muted }: PanelKitPalette,
): TableCell {
  const text = print(vertex);
  const fontSize = type.tableCell;
  // There is no default, so a new alignment needs its own case.
  switch (align) {
    case 'center':
      return { text: wrapLongWords(text), fontSize, bold: true, color: primary, alignment: 'center' };
    case 'right':
      return { text, fontSize, color: ink, alignment: 'right' };
    case 'left':
      return { text, fontSize, color: pointHasGnssData(vertex) ? ink : muted };
  }
}
