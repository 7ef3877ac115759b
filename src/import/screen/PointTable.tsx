/*
 * Previews the first points of an imported file as a table. Columns are data: each has a label and
 * a read function that takes a point and the side leaving it, and the table loops over them for
 * both header and cells. The perimeter columns join the basic ones when the file brought
 * boundaries or some point carries precision or method data. TableFrame supplies the scrollable
 * wrapper and can be used for other tables.
 */
import type { ReactNode } from 'react';
import { countOf, formatCoordinate, formatDecimal } from '../../core/format/format';
import { missingMark } from '../../core/format/formatText';
import type { ImportedBoundary, SurveyPoint } from '../../core/records';
import { isHeightKnown } from '../../core/survey/vertexHeights';
import { Card } from '../../ui/Card';
import type { ImportResult } from '../results';
import styles from './import.module.css';

const shownRows = 10;

/**
 * A read function returns undefined for a value that is not known, and the cell then shows
 * missingMark. An empty string would pass through as a blank cell, which is why the text columns
 * turn it into undefined. Labels double as React keys, so they must differ within a table.
 */
interface Column {
  label: string;
  isNumber?: true;
  /** Given the point and the side that leaves it. */
  read: (point: SurveyPoint, side?: ImportedBoundary) => string | undefined;
}

/**
 * Tests for undefined and not for a falsy value, so a precision of 0 is still printed. In the σH
 * column this holds for sigmaH, while a vrms of 0 is turned into undefined before it gets here.
 */
const formatSigma = (metres: number | undefined) =>
  metres === undefined ? undefined : formatDecimal(metres, 4);

const pointColumns: readonly Column[] = [
  { label: 'Nome', read: ({ name }) => name },
  { label: 'E', isNumber: true, read: ({ e }) => formatCoordinate(e) },
  { label: 'N', isNumber: true, read: ({ n }) => formatCoordinate(n) },
  {
    label: 'Cota',
    isNumber: true,
    // Height needs its own test, since the point's h alone does not tell whether it was measured.
    read: (point) => (isHeightKnown(point) ? formatCoordinate(point.h) : undefined),
  },
];

/** What only spreadsheets of SIGEF's kind have. */
const perimeterColumns: readonly Column[] = [
  { label: 'σE', isNumber: true, read: ({ sigmaE }) => formatSigma(sigmaE) },
  { label: 'σN', isNumber: true, read: ({ sigmaN }) => formatSigma(sigmaN) },
  // A table of text has it as the vertical precision, where 0 says nothing.
  { label: 'σH', isNumber: true, read: ({ sigmaH, vrms }) => formatSigma(sigmaH ?? (vrms || undefined)) },
  { label: 'Método', read: ({ positioningMethod, methodWord }) => positioningMethod || methodWord },
  { label: 'Limite', read: (_, side) => side?.boundaryType || undefined },
  { label: 'CNS confrontante', read: (_, side) => side?.neighborCns || undefined },
  { label: 'Matrícula', read: (_, side) => side?.neighborMatricula || undefined },
  { label: 'Confrontante', read: (_, side) => side?.confrontante || undefined },
];

/**
 * A sigma of 0 counts as data. The fallbacks vrms and methodWord do not count: a file with only
 * those keeps the short table, although the perimeter columns can show them once something else
 * brings them in.
 */
const hasPerimeterData = ({ sigmaE, sigmaN, sigmaH, positioningMethod }: SurveyPoint) =>
  Boolean(positioningMethod) || [sigmaE, sigmaN, sigmaH].some((sigma) => sigma !== undefined);

/** The first points of a file, with what it says of their sides. */
export function PointTable({ points, boundaries }: Pick<ImportResult, 'points' | 'boundaries'>) {
  // Looks at all points, not just the shown ones. If only point 25 of 40 has a sigma, the extra
  // columns appear with missing marks in the ten visible rows. A boundaries array, even an empty
  // one, is enough too.
  const isPerimeter = boundaries !== undefined || points.some(hasPerimeterData);
  const columns = isPerimeter ? [...pointColumns, ...perimeterColumns] : pointColumns;
  const shown = points.slice(0, shownRows);
  // With 23 points, 10 are shown and 13 are counted below the table; with 10 or fewer this is 0
  // and the line is left out.
  const others = points.length - shown.length;
  return (
    <Card title={shown.length === 1 ? 'Prévia' : `Prévia — primeiros ${shown.length} pontos`}>
      <TableFrame label="Pontos do arquivo">
        <thead>
          <tr>
            {columns.map(({ label, isNumber }) => (
              <th key={label} scope="col" className={isNumber && styles.number}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.map((point) => {
            // Sides are matched by the id of their starting point and not by position, so
            // boundaries may be incomplete or in another order. Without a match the side columns
            // show the missing mark; with duplicates the first one wins.
            const side = boundaries?.find(({ fromPointId }) => fromPointId === point.id);
            return (
              <tr key={point.id}>
                {columns.map(({ label, isNumber, read }) => (
                  <td key={label} className={isNumber && styles.number}>
                    {read(point, side) ?? missingMark}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </TableFrame>
      {others > 0 && (
        <p className={styles.faint}>{`+ ${countOf(others, 'ponto adicional', 'pontos adicionais')}`}</p>
      )}
    </Card>
  );
}

/** A table that may be wider than the screen. */
export function TableFrame({ label, children }: { label: string; children: ReactNode }) {
  // The children go straight into the table element, so they must be table sections such as thead
  // and tbody. The label names the region for screen readers.
  return (
    <div
      className={styles.tableFrame}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
      tabIndex={0}
      role="region"
      aria-label={label}
    >
      <table className={styles.table}>{children}</table>
    </div>
  );
}
