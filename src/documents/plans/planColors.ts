import { valueAround } from '../../core/geometry/ring';

/** The paper, and letters on a dark ground. */
export const white = '#ffffff';

export const classicPlanColors = {
  navy: '#0f2040',
  navyMid: '#1a3560',
  blue: '#1e40af',
  blueSoft: '#2563eb',
  bg: '#f7f9fc',
  polyFill: '#dbeafe',
  polyStroke: '#1e40af',
  gridLine: '#d1d9e6',
  tableHead: '#1a3560',
  tableAlt: '#eef2ff',
  textDark: '#0f2040',
  textMid: '#334155',
  textLight: '#64748b',
  accent: '#dc2626',
  white,
  border: '#94a3b8',
} as const;

export const planSheetPalette = {
  ink: '#111111',
  line: '#222222',
  grid: '#bdbdbd',
  cross: '#7a7a7a',
  soft: '#666666',
  fill: '#eaeaea',
  white,
  band: '#1a1a1a',
} as const;

/** The tables of the upright plans: every second row, the line under the last one, and small texts on a black band. */
export const sheetTableColors = { stripe: '#f4f6f8', foot: '#f2f2f2', onBand: '#cccccc' } as const;

export const lotPalette = [
  '#e63946',
  '#2196f3',
  '#4caf50',
  '#ff9800',
  '#9c27b0',
  '#00bcd4',
  '#ff5722',
  '#607d8b',
  '#8bc34a',
  '#f44336',
  '#3f51b5',
  '#009688',
] as const;

export function resolveLotColor(lot: { color?: string }, index: number): string {
  return lot.color || valueAround(lotPalette, index);
}

/** What an upright sheet's drawing lies on: it takes other colours on a picture of the ground. */
export type Backdrop = 'paper' | 'picture';
