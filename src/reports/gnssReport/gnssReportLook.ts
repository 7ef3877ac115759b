/*
 * Holds the type scale, spacing, page margins and default content width that the report's layout
 * is computed from, and turns a plan theme into the palette that drawing code is handed. The
 * margins come first because the default width is computed from the side margin.
 */
import { computeContentWidth } from '../../print/paper';
import type { PlanTheme } from '../../print/planThemes';

/** Sizes and colours of the GNSS report. */

/** In points, like every size of a kit. */
export const panelKitTypeScale = {
  display: 21,
  h1: 16,
  h2: 12.5,
  h3: 10.5,
  body: 9,
  small: 8.2,
  micro: 7,
  label: 7,
  tableHead: 8,
  tableCell: 8.2,
} as const;
export const tableHeadFont = { size: panelKitTypeScale.tableHead, bold: true, letterSpacing: 0.3 };
export const panelKitSpacing = { xs: 3, sm: 6, md: 10, lg: 16, xl: 24, xxl: 32 } as const;

export const panelPageMargins = { side: 42, top: 46, bottom: 54 };
export const defaultMargin = panelPageMargins.side;
export const defaultWidth = computeContentWidth(defaultMargin);

/** What every palette has, whatever the theme. */
const fixedColors = {
  surface: '#ffffff',
  border: '#e7ecf0',
  borderStrong: '#c9d3db',
  onPrimary: '#ffffff',
  warnBg: '#fbf7ee',
  noteBg: '#eef4f7',
};

export type PanelKitPalette = Omit<PlanTheme, 'name' | 'cover'> &
  typeof fixedColors & { warnBar: string; noteBar: string };

export function buildPanelKitPalette({ name, cover, ...colors }: PlanTheme): PanelKitPalette {
  // Fixed colours are spread after the theme's, so they win wherever a key occurs in both.
  return { ...colors, ...fixedColors, warnBar: colors.accent, noteBar: colors.accent2 };
}
