/*
 * Gives each delivery preset its colours: the gradient of icon and button, an accent, and grounds
 * and borders for the selected card and its open file list. It is plain data keyed by preset id,
 * so one lookup yields a card's whole look.
 */
import type { DeliveryPresetId } from './deliveryPresets';

interface DeliveryPresetTheme {
  /** The two ends of the gradient of icon and button. */
  iconFrom: string;
  iconTo: string;
  /** The selected card's title and badges. */
  accent: string;
  bgSel: string;
  /**
   * Repeats the accent in decimal with an opacity of its own: #0ea5e9 is 14,165,233. Change the
   * two together.
   */
  borderSel: string;
  /** Ground and upper border of the open file list. */
  expandBg: string;
  expandBorder: string;
}

/**
 * The Record type makes a preset without a theme a compile error. `completo` is the dark one: its
 * accent is lighter than its iconFrom, where the others use the same colour for both, and its file
 * list is tinted with translucent white.
 */
export const deliveryPresetThemes: Record<DeliveryPresetId, DeliveryPresetTheme> = {
  cliente: {
    iconFrom: '#0ea5e9',
    iconTo: '#2563eb',
    accent: '#0ea5e9',
    bgSel: '#f0f9ff',
    borderSel: 'rgba(14,165,233,0.55)',
    expandBg: '#e0f2fe',
    expandBorder: 'rgba(14,165,233,0.15)',
  },
  cartorio: {
    iconFrom: '#6366f1',
    iconTo: '#7c3aed',
    accent: '#6366f1',
    bgSel: '#eef2ff',
    borderSel: 'rgba(99,102,241,0.55)',
    expandBg: '#e0e7ff',
    expandBorder: 'rgba(99,102,241,0.15)',
  },
  pericia: {
    iconFrom: '#a855f7',
    iconTo: '#c026d3',
    accent: '#a855f7',
    bgSel: '#faf5ff',
    borderSel: 'rgba(168,85,247,0.55)',
    expandBg: '#f3e8ff',
    expandBorder: 'rgba(168,85,247,0.15)',
  },
  'rural-sigef': {
    iconFrom: '#10b981',
    iconTo: '#0d9488',
    accent: '#10b981',
    bgSel: '#ecfdf5',
    borderSel: 'rgba(16,185,129,0.55)',
    expandBg: '#d1fae5',
    expandBorder: 'rgba(16,185,129,0.15)',
  },
  completo: {
    iconFrom: '#3b82f6',
    iconTo: '#4f46e5',
    accent: '#818cf8',
    bgSel: '#0f172a',
    borderSel: 'rgba(129,140,248,0.75)',
    expandBg: 'rgba(255,255,255,0.05)',
    expandBorder: 'rgba(255,255,255,0.08)',
  },
};
