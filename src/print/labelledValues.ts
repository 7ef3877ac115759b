import type { Style, TableCell } from 'pdfmake/interfaces';
import { splitEvery } from '../core/splitEvery';
import { capitalizeLabel } from '../core/texts';
import { wrapLongWords } from './longWords';

export interface LabelledValue {
  label: string;
  value: string;
}

export function labelledValues(pairs: [label: string, value: string | undefined][]): LabelledValue[] {
  return pairs.map(([label, value = '']) => ({ label, value }));
}

/** Brings a label onto the line of its larger value. */
const labelDrop = 1.6;

interface PairLook {
  /** In the place of the styles `kvL` and `kvV`, which most documents define. */
  label?: Style;
  value?: Style;
  /** The borders of empty cells. */
  fillerBorder?: [boolean, boolean, boolean, boolean];
}

/** A row of labels with their values. */
export function pairCells(items: readonly LabelledValue[], look: PairLook = {}): TableCell[] {
  return items.flatMap(({ label, value }): TableCell[] => [
    { text: capitalizeLabel(label), margin: [0, labelDrop, 0, 0], ...(look.label ?? { style: 'kvL' }) },
    { text: wrapLongWords(value), ...(look.value ?? { style: 'kvV' }) },
  ]);
}

/** Rows of `perRow` labels with their values; the last one is filled up with empty cells. */
export function pairRows(
  items: readonly LabelledValue[],
  perRow: number,
  look: PairLook = {},
): TableCell[][] {
  return splitEvery(items, perRow).map((pairs) => {
    const row = pairCells(pairs, look);
    while (row.length < 2 * perRow) row.push({ text: '', border: look.fillerBorder });
    return row;
  });
}
