import type { Content, ContentTable, CustomTableLayout, TableCell } from 'pdfmake/interfaces';
import { box, leftBar, rowLines } from '../../print/blocks';
import { wrapLongWords } from '../../print/measureText';
import { headedTable } from '../headedTable';
import type { DocumentKitTokens } from './requerimentoLook';

/** Blocks that the kit of the formal letters has for further ones. */

export function buildLabelOverValue(label: string, value: string): Content {
  return {
    stack: [
      { text: label.toUpperCase(), style: 'kvL' },
      { text: wrapLongWords(value), style: 'kvV', margin: [0, 1, 0, 0] },
    ],
  };
}

export function buildNoteBox(text: string, { accent2, border, ink, softLite }: DocumentKitTokens): Content {
  return buildCallout(
    { text, color: ink, fontSize: 9 },
    { barColor: accent2, ruleColor: border, fillColor: softLite },
  );
}

export function buildWarningBox(
  text: string,
  title: string,
  { accent, ink, softLite }: DocumentKitTokens,
): Content {
  return buildCallout(
    {
      stack: [
        { text: title.toUpperCase(), bold: true, fontSize: 7, color: accent, characterSpacing: 1 },
        { text, color: ink, fontSize: 9, margin: [0, 3, 0, 0] },
      ],
    },
    { barColor: accent, ruleColor: accent, fillColor: softLite },
  );
}

interface CalloutColors {
  barColor: string;
  ruleColor: string;
  fillColor: string;
}

function buildCallout(content: TableCell, { barColor, ruleColor, fillColor }: CalloutColors): Content {
  return {
    margin: [0, 8, 0, 0],
    ...box(content, [12, 8, 12, 8], { ...rowLines(0.4, ruleColor), ...leftBar(3, barColor), fillColor }),
  };
}

export interface TableOptions {
  dontBreakRows?: boolean;
  widths?: (number | string)[];
}

export function buildDataTable(
  {
    head,
    rows,
    dontBreakRows = true,
    widths = head.map(() => '*'),
  }: TableOptions & { head: string[]; rows: TableCell[][] },
  layout: CustomTableLayout,
): ContentTable {
  return {
    table: {
      ...headedTable(
        head.map((text) => ({ text, style: 'th' })),
        rows,
        widths,
      ),
      dontBreakRows,
    },
    layout,
  };
}
