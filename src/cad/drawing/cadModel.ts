import type { CadEditorDrawing, CadEntity, CadLayer, CadVertex } from '../../core/drawing/drawing';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';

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

/** What outlasts the editor: the drawing and where it was looked at. */
export interface CadState {
  drawing: CadEditorDrawing;
  center: LatLon;
  zoom: number;
  /** The figure that was being drawn: a back gesture must not cost a traverse that was typed in. */
  draft?: readonly CadVertex[];
}

/** Tells apart what is made in the same millisecond: a file brings thousands of vertices in one. */
let idCount = 0;

export function newId(prefix = 'e'): string {
  return `${prefix}_${Date.now().toString(36)}_${(idCount++).toString(36)}`;
}

export function createEmptyDrawing(coordinateSystem = 'SIRGAS 2000 / UTM'): CadEditorDrawing {
  return {
    coordSystem: coordinateSystem,
    layers: defaultCadLayers.map((layer) => ({ ...layer, visible: true, locked: false })),
    entities: [],
  };
}

/** The drawing with more in it. On a hidden layer only that shows: nobody draws to see nothing. */
export function addEntity(drawing: CadEditorDrawing, ...added: readonly CadEntity[]): CadEditorDrawing {
  const layers = drawing.layers.map((layer) => {
    const ids = layer.visible ? [] : added.flatMap(({ id, layerId }) => (layerId === layer.id ? id : []));
    return ids.length > 0 ? { ...layer, shownIds: [...(layer.shownIds ?? []), ...ids] } : layer;
  });
  return { ...drawing, layers, entities: [...drawing.entities, ...added] };
}

/** What can be seen of a drawing, and what is on hidden layers. */
export function partByVisibility({ layers, entities }: Pick<CadEditorDrawing, 'layers' | 'entities'>) {
  const hidden = new Set(layers.flatMap(({ id, visible }) => (visible ? [] : id)));
  const shown = new Set(layers.flatMap(({ shownIds = [] }) => shownIds));
  const isHidden = ({ id, layerId }: CadEntity) => hidden.has(layerId) && !shown.has(id);
  return {
    visible: entities.filter((entity) => !isHidden(entity)),
    hidden: entities.filter(isHidden),
  };
}

/** The drawing with some of its entities replaced, or taken out where the answer is none. */
export function changeEntities(
  drawing: CadEditorDrawing,
  ids: ReadonlySet<string>,
  change: (entity: CadEntity) => CadEntity | undefined,
): CadEditorDrawing {
  return {
    ...drawing,
    entities: drawing.entities.flatMap((entity) => (ids.has(entity.id) ? (change(entity) ?? []) : entity)),
  };
}

/** A vertex without its name: the place, the UTM zone of its survey and how it came about, as documents need them. */
export function toPosition({ lat, lon, zone, source }: RingVertex): RingVertex {
  return { lat, lon, ...(zone && { zone }), ...(source && { source }) };
}
