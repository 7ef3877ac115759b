/*
 * Prepares and draws the coordinate table in blocks. Vertices become formatted rows, the rows are
 * grouped into blocks by page, and each block is drawn with a head of its own. The position given
 * to a row at the start travels with it, so a block can tell by itself whether it opens the table.
 */
import { Text, View } from '@react-pdf/renderer';
import type { DocumentContext } from '../../../core/documentContext';
import { formatCoordinate } from '../../../core/format';
import { splitEvery } from '../../../core/splitEvery';
import { formatSigefHeights } from '../../../core/vertexHeights';
import { fitText } from '../../../print/measureText';
import { getSigefVertexLabel } from './memorialSigef';
import { SectionTitle } from './memorialSigefBlocksPdf';
import { styles, tableTextSize, vertexTextWidth } from './memorialSigefLook';

/** The table of coordinates in the typeset SIGEF memorial. */

const blockSize = 28;

/**
 * Holds text ready for print, except `index`, which counts from 0 over the whole survey.
 */
interface CoordinateRow {
  index: number;
  label: string;
  e: string;
  n: string;
  height: string;
}

export function listCoordinateRows(context: DocumentContext): CoordinateRow[] {
  // Matched to the vertices by position, so neither list may be filtered or sorted on its own.
  const heights = formatSigefHeights(context.vertices);
  return context.vertices.map(({ e, n }, index) => ({
    index,
    label: getSigefVertexLabel(context, index),
    e: formatCoordinate(e),
    n: formatCoordinate(n),
    height: heights[index]!,
  }));
}

/** The rows of one page under a head of their own; the first block bears the section's title. */
export function CoordinateBlock({ rows }: { rows: readonly CoordinateRow[] }) {
  // Only the block with the survey's first vertex passes. Shading uses the same index, so the
  // stripes carry on from block to block and do not depend on where a block was cut.
  const isFirst = rows[0]?.index === 0;
  return (
    <View wrap={false} style={isFirst ? styles.section : styles.nextBlock}>
      {isFirst && <SectionTitle>QUADRO DE COORDENADAS DOS VÉRTICES</SectionTitle>}
      <View style={styles.tableHead}>
        <Text style={styles.vertexHead}>Vértice</Text>
        <Text style={styles.numberHead}>E (m)</Text>
        <Text style={styles.numberHead}>N (m)</Text>
        <Text style={styles.numberHead}>Alt. (m)</Text>
      </View>
      {rows.map(({ index, label, e, n, height }) => (
        <View key={index} style={index % 2 === 1 ? styles.shadedRow : styles.tableRow}>
          <Text
            style={[
              styles.vertexCell,
              { fontSize: fitText(label, vertexTextWidth, { size: tableTextSize, bold: true }).size },
            ]}
          >
            {label}
          </Text>
          <Text style={styles.numberCell}>{e}</Text>
          <Text style={styles.numberCell}>{n}</Text>
          <Text style={styles.numberCell}>{height}</Text>
        </View>
      ))}
    </View>
  );
}

/** The blocks of rows that stand on each page; the last one, which may be short, joins the one before. */
export function groupBlocksByPage(rows: readonly CoordinateRow[]): CoordinateRow[][][] {
  // 60 rows give blocks of 28, 28 and 4, returned as two pages: the first with one block, the
  // second with two.
  const pages = splitEvery(rows, blockSize).map((block) => [block]);
  // With a single page nothing is taken off, or its rows would be lost.
  const lastBlocks = pages.length > 1 ? pages.pop()! : [];
  pages.at(-1)?.push(...lastBlocks);
  return pages;
}
