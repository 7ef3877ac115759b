import { groundAt } from '../../surface/view';
import { toPosition } from '../drawing/cadModel';
import { findEntity, type Tap } from '../state/editorState';
import { findVertex } from './entityHits';

const targetReachPx = 28;

export const pickStakeoutTarget: Tap = (state, at) => {
  const hit = findVertex(state.drawing.entities, at, targetReachPx);
  const vertex = hit && findEntity(state, hit.entityId)?.vertices[hit.index];
  const stakeoutTarget = vertex
    ? { ...toPosition(vertex), name: vertex.name }
    : { ...groundAt(at.view, at.x, at.y), name: 'Alvo' };
  return {
    state: { ...state, stakeoutTarget },
    toast: 'Locação: caminhe seguindo a seta até o alvo.',
    startsGps: true,
    usage: { toolId: 'cad_stakeout', action: 'select_target', label: 'Locacao CAD' },
  };
};
