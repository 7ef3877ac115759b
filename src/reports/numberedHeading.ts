import type { ContentColumns } from 'pdfmake/interfaces';
import { box, rule } from '../print/blocks';

interface HeadingLook {
  /** Of the page's content. */
  width: number;
  tileWidth: number;
  above: number;
  below: number;
  /** Brings the title to the height of its number. */
  titleDrop: number;
  ruleDrop: number;
  colors: { tile: string; number: string; rule: string };
}

const gap = 9;

/** The heading of a section: its number on a coloured tile, and its title over a rule. */
export function buildNumberedHeading(
  number: string,
  title: string,
  { width, tileWidth, above, below, titleDrop, ruleDrop, colors }: HeadingLook,
): ContentColumns {
  return {
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, above, 0, below],
    columnGap: gap,
    columns: [
      {
        width: tileWidth,
        ...box(
          { text: number, color: colors.number, bold: true, fontSize: 11, alignment: 'center' },
          [0, 3, 0, 3],
          { fillColor: colors.tile },
        ),
      },
      {
        width: '*',
        margin: [0, titleDrop, 0, 0],
        stack: [
          { text: title, style: 'h2' },
          rule(width - tileWidth - gap, 1, colors.rule, [0, ruleDrop, 0, 0]),
        ],
      },
    ],
  };
}
