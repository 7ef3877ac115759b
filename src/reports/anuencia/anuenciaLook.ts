/*
 * Holds the look that the parts of the consent form share: page measures, colours, text styles,
 * section headings and the fields to fill in by hand. pickColors turns theme and company colours
 * into one palette, which is passed to the other builders instead of being kept here. Styles are
 * registered once in the document and then used by name.
 */
import type { Content, StyleDictionary } from 'pdfmake/interfaces';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { box, rule } from '../../print/blocks';
import { a4PortraitSize, computeContentWidth } from '../../print/paper';
import { type PlanThemeKey, resolvePlanTheme, tintWithWhite } from '../../print/planThemes';

/**
 * Feeds both the page margins and contentWidth, so a change moves them together; the line limits
 * for the cards were counted at this width.
 */
const margin = 44;
/** A4, upright, in points. */
export const anuenciaPage = { ...a4PortraitSize, margin, contentWidth: computeContentWidth(margin) } as const;

/**
 * The plain colours come from the resolved theme; hairline, frame, zebra and light are tints of
 * primary and follow it when a company brings its own colour.
 */
export interface AnuenciaColors {
  primary: string;
  accent: string;
  ink: string;
  muted: string;
  hairline: string;
  frame: string;
  zebra: string;
  light: string;
  white: string;
}

export function pickColors({ empresa }: DocumentContext, themeKey: PlanThemeKey): AnuenciaColors {
  const { primary, accent, ink, muted } = resolvePlanTheme(
    themeKey,
    empresa.primaryColor,
    empresa.secondaryColor,
  );
  return {
    primary,
    accent,
    ink,
    muted,
    hairline: tintWithWhite(primary, 0.72),
    frame: tintWithWhite(primary, 0.5),
    zebra: tintWithWhite(primary, 0.95),
    light: tintWithWhite(primary, 0.85),
    white: '#ffffff',
  };
}

/**
 * The keys are referred to as plain strings in the content, so renaming one means changing each
 * use. cardTag and cardMeta are light because they stand on the card head's primary fill.
 */
export function createStyles({ primary, accent, ink, muted, light, white }: AnuenciaColors): StyleDictionary {
  return {
    eyebrow: { fontSize: 8, bold: true, color: accent, characterSpacing: 1.4 },
    heroTitle: { fontSize: 21, bold: true, color: primary },
    heroSub: { fontSize: 10.5, color: muted },
    h2: { fontSize: 12, bold: true, color: primary, characterSpacing: 0.2 },
    kvL: { fontSize: 7.4, bold: true, color: muted, characterSpacing: 0.3, noWrap: true },
    kvV: { fontSize: 9.5, color: ink },
    cardTag: { fontSize: 9, bold: true, color: white, characterSpacing: 1 },
    cardMeta: { fontSize: 8, color: light },
    fieldCap: { fontSize: 7.4, color: muted },
    note: { fontSize: 9, color: ink, lineHeight: 1.3 },
  };
}

/** The numbered title of a section. */
export function buildHeading(number: string, title: string, { accent, white }: AnuenciaColors): Content {
  // pdfmake hands headlineLevel to the pageBreakBefore function, which can thereby tell a heading
  // from other content.
  return {
    unbreakable: true,
    headlineLevel: 1,
    margin: [0, 16, 0, 8],
    stack: [
      {
        columnGap: 8,
        columns: [
          {
            width: 16,
            ...box(
              { text: number, color: white, bold: true, fontSize: 9, alignment: 'center' },
              [0, 2.5, 0, 2.5],
              { fillColor: accent },
            ),
          },
          { width: '*', text: title, style: 'h2' },
        ],
      },
      rule(anuenciaPage.contentWidth, 0.9, accent, [0, 3, 0, 0]),
    ],
  };
}

/** A place to write by hand. */
interface Field {
  width: number;
  stack: Content[];
}

interface FieldRow {
  above?: number;
  /** Between two fields. */
  gap: number;
  fields: Field[];
}

/**
 * Widths and gap together must stay within the surrounding box. The card's signature row takes 290
 * + 33 + 156 = 479 points, which is all that A4 leaves after two margins of 44 and two insets of
 * 14.
 */
export function buildFieldRow({ above = 0, gap, fields }: FieldRow): Content {
  return { unbreakable: true, margin: [0, above, 0, 0], columnGap: gap, columns: fields };
}

/**
 * The blank text of size 12 keeps room to write above the rule; without it the line would lie at
 * the top of the field.
 */
export function buildLineField(width: number, caption: string, { frame }: AnuenciaColors): Field {
  return {
    width,
    stack: [
      { text: ' ', fontSize: 12 },
      rule(width, 0.7, frame),
      { text: caption, style: 'fieldCap', margin: [0, 3, 0, 0] },
    ],
  };
}

/**
 * Blanks for day, month and year, the last one longer; noWrap keeps them on a single line.
 */
export function buildDateField(width: number, caption: string, { muted }: AnuenciaColors): Field {
  // The engine writes into each text that it lays out: none can stand in two places.
  const buildSlash = () => ({ text: '  /  ', color: tintWithWhite(muted, 0.3) });
  return {
    width,
    stack: [
      {
        fontSize: 10,
        color: muted,
        noWrap: true,
        margin: [0, 4, 0, 2],
        text: ['______', buildSlash(), '______', buildSlash(), '__________'],
      },
      { text: caption, style: 'fieldCap' },
    ],
  };
}
