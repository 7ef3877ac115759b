/*
 * Makes a tapped vertex, or else the bare ground under the finger, the stakeout target and asks
 * for the GPS to start.
 */
import { groundAt } from '../../surface/view';
import { toPosition } from '../drawing/cadModel';
import { findEntity, type Tap } from '../state/editorState';
import { lacksPlace } from '../state/placement';
import { findVertex } from './entityHits';

const targetReachPx = 28;

export const pickStakeoutTarget: Tap = (state, at) => {
  const hit = findVertex(state.drawing.entities, at, targetReachPx);
  const vertex = hit && findEntity(state, hit.entityId)?.vertices[hit.index];
  const usage = { toolId: 'cad_stakeout', action: 'select_target', label: 'Locacao CAD' };
  // Refused before the state is touched: the former target stays and the GPS is not started. A tap
  // that hits no vertex skips this test, since its place comes from the view.
  if (vertex && lacksPlace(state.drawing, [vertex])) {
    return {
      toast: 'O desenho ainda não tem lugar no terreno. Diga onde ele fica em "Memorial".',
      usage,
    };
  }
  const stakeoutTarget = vertex
    ? { ...toPosition(vertex), name: vertex.name }
    : { ...groundAt(at.view, at.x, at.y), name: 'Alvo' };
  return {
    state: { ...state, stakeoutTarget },
    toast: 'Locação: caminhe seguindo a seta até o alvo.',
    startsGps: true,
    usage,
  };
};
