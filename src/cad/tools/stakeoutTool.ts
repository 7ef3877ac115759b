import { groundAt } from '../../surface/view';
import { toPosition } from '../cadModel';
import { findEntity, type Tap } from '../editorState';
import { findVertex } from '../entityHits';

/** The surveyor stands on the target when the receiver says so to this distance. */
export const arrivedM = 0.3;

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
