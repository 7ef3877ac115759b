/*
 * Fixes the ids, names and colours of the layers, and the palette of colours. Entities refer to a
 * layer by its id, so a layer can be renamed without losing what is drawn on it.
 */
import type { CadLayer } from '../core/drawing';

export const perimeterLayerId = 'perimetro';
export const textLayerId = 'textos';
/** Comes with the first lots. */
export const lotLayerId = 'parcelas';

/** Without accents: they become the layer names of DXF files. */
export const defaultCadLayers: readonly Pick<CadLayer, 'id' | 'name' | 'color'>[] = [
  { id: perimeterLayerId, name: 'Perimetro', color: '#ef4444' },
  { id: 'divisas', name: 'Divisas-Cercas', color: '#f59e0b' },
  { id: 'edificacoes', name: 'Edificacoes', color: '#22c55e' },
  { id: 'hidrografia', name: 'Hidrografia', color: '#3b82f6' },
  { id: 'vias', name: 'Vias-Acessos', color: '#a855f7' },
  { id: 'pontos', name: 'Pontos-Marcos', color: '#eab308' },
  { id: textLayerId, name: 'Textos-Cotas', color: '#e2e8f0' },
];

/**
 * Includes each colour of the default layers, so that a layer can be given its first colour again.
 */
export const cadColorPalette: readonly string[] = [
  '#ef4444',
  '#f97316',
  '#f59e0b',
  '#eab308',
  '#22c55e',
  '#10b981',
  '#06b6d4',
  '#3b82f6',
  '#6366f1',
  '#a855f7',
  '#ec4899',
  '#e2e8f0',
  '#94a3b8',
  '#111827',
];
