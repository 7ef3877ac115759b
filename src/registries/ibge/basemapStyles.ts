/**
 * Holds the look of the background map as plain data: one entry per layer, with the zoom, colours
 * and widths meant for it. The order of the array carries meaning, as it is the drawing order:
 * municipal limits come first and places last. The halo adds to a layer's own width, so a road of
 * 1.5 gets one of 3.3.
 */
export interface BasemapLayerStyle {
  id: string;
  label: string;
  kind: 'polygon' | 'line' | 'point';
  minZoom: number;
  stroke: string;
  strokeWidth: number;
  dash?: string;
  fill?: string;
  showLabel?: boolean;
}

/** In drawing order. */
export const basemapLayerStyles: readonly BasemapLayerStyle[] = [
  {
    id: 'basemap-limites',
    label: 'Limites municipais',
    kind: 'polygon',
    minZoom: 9,
    stroke: '#cbd5e1',
    strokeWidth: 1.3,
    dash: '5 3',
    fill: 'none',
  },
  {
    id: 'basemap-massa-dagua',
    label: "Massas d'água",
    kind: 'polygon',
    minZoom: 10,
    stroke: '#7dd3fc',
    strokeWidth: 0.9,
    fill: 'rgba(56,189,248,0.30)',
  },
  {
    id: 'basemap-hidro',
    label: 'Hidrografia',
    kind: 'line',
    minZoom: 11,
    stroke: '#7dd3fc',
    strokeWidth: 1.4,
  },
  { id: 'basemap-vias', label: 'Vias', kind: 'line', minZoom: 10, stroke: '#fde68a', strokeWidth: 1.5 },
  {
    id: 'basemap-localidades',
    label: 'Localidades',
    kind: 'point',
    minZoom: 9,
    stroke: '#ffffff',
    strokeWidth: 1,
    showLabel: true,
  },
];

/** Drawn under lines and outlines so that they stay readable over any ground; wider than they by this. */
export const basemapHalo = { color: 'rgba(8,12,20,0.55)', extraWidth: 1.8 };
