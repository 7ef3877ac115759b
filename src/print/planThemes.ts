import { hexToRgb, rgbToHex } from '../core/hexColor';

export type PlanThemeKey = 'A' | 'B' | 'C';

/** The theme of every document for which the user picks none. */
export const exportThemeKey: PlanThemeKey = 'B';

/** How a plan or report looks: what the choice is called, its colours, and the design of a memorial's cover. */
export interface PlanTheme {
  name: string;
  primary: string;
  accent: string;
  accent2: string;
  soft: string;
  softLite: string;
  ink: string;
  muted: string;
  cover: 'centered' | 'sidebar' | 'formal';
}

export const planThemes: Record<PlanThemeKey, PlanTheme> = {
  A: {
    name: 'Cartório / INCRA Premium',
    primary: '#0b2a4a',
    accent: '#b08428',
    accent2: '#1f4e79',
    soft: '#f3efe4',
    softLite: '#fbf9f3',
    ink: '#1b2430',
    muted: '#6b7280',
    cover: 'centered',
  },
  B: {
    name: 'Engenharia Premium',
    primary: '#0e7490',
    accent: '#f59e0b',
    accent2: '#0891b2',
    soft: '#e6f2f5',
    softLite: '#f4fafb',
    ink: '#0f2a33',
    muted: '#5b7682',
    cover: 'sidebar',
  },
  C: {
    name: 'Perícia / Judicial',
    primary: '#3d1f2b',
    accent: '#8b1d1d',
    accent2: '#6b2737',
    soft: '#f1eef0',
    softLite: '#fbf8f9',
    ink: '#1f2937',
    muted: '#6b7280',
    cover: 'formal',
  },
};

/** The theme with the company's own colours in place of its primary and accent colour, where given. */
export function resolvePlanTheme(
  key: PlanThemeKey,
  companyPrimary?: string,
  companySecondary?: string,
): PlanTheme {
  const theme = planThemes[key];
  return {
    ...theme,
    primary: companyPrimary || theme.primary,
    accent: companySecondary || theme.accent,
  };
}

/** A colour written as #rrggbb, moved towards white by a share from 0 to 1; any other notation stays as it is. */
export function tintWithWhite(color: string, share: number): string {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return color;
  const tinted = hexToRgb(color).map((channel) => channel + (255 - channel) * share);
  return rgbToHex(tinted.map((channel) => Math.max(0, Math.min(255, channel))));
}
