/*
 * Maps each preset id to its colours. The Record type makes a new id in DeliveryPresetId a compile
 * error until it has a theme here.
 */
import type { DeliveryPresetId } from './deliveryPresets';

interface DeliveryTheme {
  /** The two ends of the icon's gradient. */
  iconFrom: string;
  iconTo: string;
  /**
   * Set separately from the gradient: it equals iconFrom in every theme but 'completo'.
   */
  accent: string;
}

/** Each recipient's own colours. */
export const deliveryPresetThemes: Record<DeliveryPresetId, DeliveryTheme> = {
  cliente: { iconFrom: '#0ea5e9', iconTo: '#2563eb', accent: '#0ea5e9' },
  cartorio: { iconFrom: '#6366f1', iconTo: '#7c3aed', accent: '#6366f1' },
  pericia: { iconFrom: '#a855f7', iconTo: '#c026d3', accent: '#a855f7' },
  'rural-sigef': { iconFrom: '#10b981', iconTo: '#0d9488', accent: '#10b981' },
  completo: { iconFrom: '#3b82f6', iconTo: '#4f46e5', accent: '#818cf8' },
};
