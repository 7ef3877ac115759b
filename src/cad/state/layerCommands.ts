/*
 * Makes, changes and activates the layers of a drawing, each as a command that returns a new state
 * and a usage record. Renaming only asks for a text; the answer then goes through the same change
 * as any other property.
 */
import type { CadLayer } from '../../core/drawing/drawing';
import { valueAround } from '../../core/geometry/ring';
import { cadColorPalette, newId } from '../drawing/cadModel';
import { type Command, type Step, withLayers } from './editorState';

export const activateLayer =
  (layerId: string): Command =>
  (state) => ({
    state: { ...state, activeLayerId: layerId },
    usage: { toolId: 'cad_active_layer', action: 'select', label: 'Ativar camada CAD' },
  });

export function changeLayer(layerId: string, change: Partial<CadLayer>): Command {
  // A change of visibility clears shownIds; any other change keeps it. The usage record tells only
  // that a name or colour was changed, not the new value.
  return (state) => ({
    state: withLayers(state, (layers) =>
      layers.map((layer) =>
        layer.id === layerId
          ? { ...layer, ...change, shownIds: change.visible === undefined ? layer.shownIds : undefined }
          : layer,
      ),
    ),
    usage: {
      toolId: 'cad_layer_update',
      action: 'edit',
      label: 'Editar camada CAD',
      metadata: {
        layerId,
        color: change.color !== undefined,
        dashed: change.dashed ?? null,
        visible: change.visible ?? null,
        rename: change.name !== undefined,
      },
    },
  });
}

export function renameLayer({ id, name }: Pick<CadLayer, 'id' | 'name'>): Step {
  return {
    ask: {
      title: 'Nome da camada',
      hint: 'Ex.: Cerca, Talhão A, Edificações',
      value: name,
      // Blank text leads to a command that changes nothing, so the old name stays.
      answer: (text) => (text.trim() ? changeLayer(id, { name: text.trim() }) : () => ({})),
    },
  };
}

export const addLayer: Command = (state) => {
  const { layers } = state.drawing;
  const layer: CadLayer = {
    id: newId('lyr'),
    name: `Camada ${layers.length + 1}`,
    color: valueAround(cadColorPalette, layers.length),
    visible: true,
    locked: false,
  };
  // The layer is already added and active when the name is asked for, so without an answer it
  // remains, as "Camada 4" after three others.
  return {
    ...renameLayer(layer),
    state: { ...withLayers(state, (known) => [...known, layer]), activeLayerId: layer.id },
    usage: {
      toolId: 'cad_layer_add',
      action: 'create',
      label: 'Nova camada CAD',
      metadata: { layers: layers.length + 1 },
    },
  };
};
