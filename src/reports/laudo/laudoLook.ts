/*
 * Holds the measures and colours of a technical report and turns a theme into pdfmake styles.
 * `pickReportColors` comes first: it joins six theme colours with the fixed neutrals and status
 * colours, and both style builders take its result. Font sizes come mostly from the type scale, so
 * a change there moves each style that reads it.
 */
import type { Style, StyleDictionary } from 'pdfmake/interfaces';
import { computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';

/** Sizes, colours and text styles of a technical report. */

/** In points, like every size of a kit. */
export const reportKitGrid = { marginX: 42, marginTop: 52, marginBottom: 48 } as const;
export const reportKitContentWidth = computeContentWidth(reportKitGrid.marginX);
export const reportKitSpacing = { none: 0, xxs: 2, xs: 4, sm: 6, md: 8, lg: 12, xl: 16, xxl: 24 } as const;
export const reportKitTypeScale = {
  hero: 21,
  h1: 16,
  h2: 13,
  lead: 10.5,
  body: 9.3,
  small: 8.2,
  label: 7.2,
  value: 9,
  th: 8,
  td: 8.2,
  footer: 7.4,
  eyebrow: 7.6,
} as const;
export const reportKitNeutrals = {
  white: '#ffffff',
  hairline: '#dbe6ea',
  onDark: '#ffffff',
  onDarkSub: '#cfeaf1',
} as const;
export const reportKitStatusColors = { warn: '#b45309', danger: '#b91c1c', ok: '#15803d' } as const;

type ThemeColor = 'primary' | 'accent' | 'ink' | 'muted' | 'soft' | 'softLite';

export type ReportColors = Pick<PlanTheme, ThemeColor> &
  typeof reportKitNeutrals &
  typeof reportKitStatusColors;

/**
 * Names six fields instead of spreading the theme, so its other fields stay out of the kit's
 * colours. The fixed groups share no key with the six, so nothing is overwritten.
 */
export function pickReportColors(theme: PlanTheme): ReportColors {
  const { primary, accent, ink, muted, soft, softLite } = theme;
  return {
    primary,
    accent,
    ink,
    muted,
    soft,
    softLite,
    ...reportKitNeutrals,
    ...reportKitStatusColors,
  };
}

const type = reportKitTypeScale;

/**
 * Content refers to these keys by string, as in `style: 'h2'`. The type accepts any key, so
 * renaming one here leaves such text without its look and raises no type error.
 */
export function createReportStyles({ primary, ink, muted, onDark }: ReportColors): StyleDictionary {
  return {
    h1: { fontSize: type.h1, bold: true, color: primary },
    h2: { fontSize: type.h2, bold: true, color: primary },
    th: { fontSize: type.th, bold: true, color: onDark },
    td: { fontSize: type.td, color: ink },
    tdC: { fontSize: type.td, bold: true, color: primary, alignment: 'center' },
    tdNum: { fontSize: type.td, color: ink, alignment: 'right' },
    kvL: { fontSize: type.label, bold: true, color: muted, characterSpacing: 0.3 },
    kvV: { fontSize: type.value, color: ink },
    // Justified lines would open gaps after the hyphens and slashes inside words.
    para: { fontSize: type.body, color: ink, alignment: 'left', lineHeight: 1.3, margin: [0, 0, 0, 1] },
    decl: { fontSize: 9.2, color: ink, alignment: 'left', lineHeight: 1.36 },
    eyebrow: { fontSize: type.eyebrow, bold: true, color: muted, characterSpacing: 2.4 },
  };
}

/**
 * Text with neither a named style nor values of its own falls back to this, so the font must be
 * registered with pdfmake under the name 'Arial'.
 */
export function createDefaultStyle({ ink }: ReportColors): Style {
  return { font: 'Arial', fontSize: type.body, color: ink, lineHeight: 1.18 };
}
