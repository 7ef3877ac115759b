/*
 * Holds the page measures, the fixed colours and the small pdfmake builders shared by the cover,
 * the photo pages and the closing. Theme colours are passed in at each call, while the neutral
 * ones stay the same under every theme. The builders nest: a section heading joins a number badge
 * to an accent rule, which in turn is drawn by `accentRule`.
 */
import type { Alignment, Content, ContentTable, StyleDictionary, TableCell } from 'pdfmake/interfaces';
import { gridLines, tableLook } from '../print/blocks';
import { a4PortraitSize, computeContentWidth } from '../print/paper';
import type { PlanTheme } from '../print/planThemes';

/**
 * Used for the printed side margins and for the content width, so the two cannot drift apart.
 */
const margin = 44;
/** A4, upright, in points. */
export const photoReportPage = {
  ...a4PortraitSize,
  margin,
  contentWidth: computeContentWidth(margin),
} as const;

export const { margin: marginX, contentWidth } = photoReportPage;
/**
 * Also subtracted when the photograph's width is worked out, so a wider gap makes the photograph
 * narrower.
 */
export const columnGap = 14;

export const reportNeutralColors = {
  line: '#dbe4ea',
  frame: '#cfe0e6',
  /** Between the rows of a table without a grid. */
  rowLine: '#e6edf1',
  placeholderFrame: '#b8c2cc',
  mapGround: '#0b1f3a',
  white: '#ffffff',
  heroEyebrow: '#d4edf3',
} as const;

/**
 * Nodes refer to these keys by string. pdfmake passes over an unknown style without an error, so a
 * key renamed here alone would quietly leave its text in the default style.
 */
export function buildPhotoKitStyles({ primary, ink, muted }: PlanTheme): StyleDictionary {
  return {
    eyebrow: { fontSize: 7.4, bold: true, color: muted, characterSpacing: 1.4 },
    docTitle: { fontSize: 23, bold: true, color: primary },
    docSubtitle: { fontSize: 10, color: muted },
    h2: { fontSize: 12.5, bold: true, color: primary },
    boxTitle: { fontSize: 7.4, bold: true, color: primary },
    kvL: { fontSize: 7.2, bold: true, color: muted, characterSpacing: 0.3, noWrap: true },
    kvV: { fontSize: 9.2, color: ink },
  };
}

/**
 * The column is as wide as its text, so the badge grows from "9" to "10"; `noWrap` keeps the
 * digits on one line.
 */
export function buildPhotoNumberBadge({ primary }: PlanTheme, number: string): ContentTable {
  const text: TableCell = {
    text: number,
    color: reportNeutralColors.white,
    bold: true,
    fontSize: 10,
    alignment: 'center',
    noWrap: true,
  };
  return {
    table: { widths: ['auto'], body: [[text]] },
    layout: tableLook([6.5, 2.5, 6.5, 2.5], { fillColor: primary }),
  };
}

/** A rule whose first part is drawn over in the accent colour. */
export function buildPhotoAccentRule({ accent }: PlanTheme, width: number): Content {
  return accentRule(width, { y: 6, thickness: 0.6, accentLength: 48, accentThickness: 2.2, accent });
}

/**
 * Both lines start at x 0 on the same height. The accent must come second, as later canvas shapes
 * paint over earlier ones. The cover's rule is 1 point thick over the full width, with its first
 * 92 points covered at 2.6.
 */
export function accentRule(
  width: number,
  look: { y: number; thickness: number; accentLength: number; accentThickness: number; accent: string },
): Content {
  const line = (x2: number, lineWidth: number, lineColor: string) =>
    ({ type: 'line', x1: 0, y1: look.y, x2, y2: look.y, lineWidth, lineColor }) as const;
  return {
    canvas: [
      line(width, look.thickness, reportNeutralColors.line),
      line(look.accentLength, look.accentThickness, look.accent),
    ],
  };
}

/**
 * Badge, title and rule stay on one page, but nothing ties them to the content that follows.
 * `width` is the length of the rule alone.
 */
export function buildPhotoSectionHeading(
  theme: PlanTheme,
  width: number,
  number: string,
  title: string,
): Content {
  return {
    unbreakable: true,
    margin: [0, 16, 0, 8],
    stack: [
      {
        columnGap: 8,
        columns: [
          { width: 'auto', ...buildPhotoNumberBadge(theme, number) },
          { width: '*', text: title, style: 'h2', margin: [0, 2, 0, 0] },
        ],
      },
      buildPhotoAccentRule(theme, width),
    ],
  };
}

/**
 * Meant for tables whose first row is made with `buildPhotoHeaderCell`: its white text would
 * vanish on the white of the other rows.
 */
export function buildPhotoTableLayout({ primary }: PlanTheme) {
  return tableLook([8, 5, 8, 5], {
    ...gridLines(0.4, reportNeutralColors.line),
    fillColor: (row) => (row === 0 ? primary : reportNeutralColors.white),
  });
}

export function buildPhotoHeaderCell(text: string): TableCell {
  return {
    text: text.toUpperCase(),
    color: reportNeutralColors.white,
    bold: true,
    fontSize: 7.6,
    characterSpacing: 0.4,
  };
}

export function buildPhotoBodyCell(
  { ink }: PlanTheme,
  text: string,
  alignment: Alignment = 'left',
): TableCell {
  return { text, color: ink, fontSize: 9.5, alignment };
}
