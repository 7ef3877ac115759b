/*
 * Turns a tap, or a request for the nearest vertex, into the target of the stakeout. A tap is
 * matched against the vertices and sides of the drawing and the listed features; only where there
 * are no vertices does the tapped ground itself become the target. Whatever can't be resolved ends
 * in a notice and leaves the present target as it is. Both ways into the mode share
 * `beginNavigating`, which also hides the tools.
 */
import { Compass } from 'lucide-react';
import { fieldState } from '../../field/fieldState';
import { findNearestVertex, pickNavigationTarget } from '../../field/stakeout/navigationTargets';
import { makeStakeoutTarget } from '../../field/stakeout/stakeout';
import { groundAt, type Pixel } from '../../surface/view';
import { listCornersToFind, listNavigationTargets } from '../field/listNavigationTargets';
import type { MapGroups } from '../groups';
import { recordMapUsage } from '../usage';
import { type MapModeRow, pixelNow } from './mode';

/** A tap chooses the target that the surveyor is led to. */
export const navigateMode: MapModeRow = {
  label: 'Navegar',
  title: 'Navegar até um vértice a partir da sua localização',
  icon: Compass,
  tone: 'amber',
  hint(map) {
    const { target } = map.stakeout;
    // Decides the wording in the same way as `tap` decides what to do, so that the hint promises
    // no vertex where the ground would be taken.
    const hasVertices = listNavigationTargets(map).vertices.length > 0;
    if (target) {
      return `Navegando até ${target.name} — toque em outro ${hasVertices ? 'vértice' : 'lugar'} para trocar`;
    }
    if (hasVertices) return 'Toque em um vértice para navegar até ele — sem adicionar pontos';
    const way = map.mode.areToolsHidden ? 'em “Ferramentas”, “UTM” à direita' : 'em “UTM”, à direita';
    return `Toque no lugar aonde quer chegar, ou digite a coordenada ${way}`;
  },
  enter: beginNavigating,
  tap(map, at) {
    const targets = listNavigationTargets(map);
    if (targets.vertices.length === 0) return leadToGround(map, at);
    // One view serves the whole pick, so all ground positions are worked out from the same zoom
    // and centre.
    const view = map.surface.latest();
    const target = pickNavigationTarget(at, targets, {
      pixelOf: pixelNow(map),
      groundAt: ({ x, y }) => groundAt(view, x, y),
    });
    if (target) map.stakeout.choose(target);
    else {
      map.notices.tell(
        'selection',
        'Toque sobre um vértice ou divisa (imóvel/projeto/CAR/SIGEF) para navegar.',
      );
    }
  },
};

/** The tools make room for the way to the target. */
export function beginNavigating({ mode }: Pick<MapGroups, 'mode'>): void {
  // Doesn't go through `chooseMode`, which calls this function itself as the mode's `enter`.
  mode.set('navigate');
  mode.hideTools(true);
}

/** From farther away a finger covers a whole farm. */
const leastZoom = 15;

/** On a map without any vertices the tapped place itself is the target. */
function leadToGround(map: MapGroups, at: Pixel): void {
  const view = map.surface.latest();
  // At zoom 14.9 the tap gives only a notice; at 15 it sets the target.
  if (view.zoom < leastZoom) {
    map.notices.tell('selection', 'Aproxime o mapa até ver o lugar aonde quer chegar e toque nele.');
  } else {
    map.stakeout.choose(makeStakeoutTarget({ ...groundAt(view, at.x, at.y), name: 'Ponto tocado no mapa' }));
  }
}

/** Leads to the vertex nearest to the surveyor. */
export function navigateToNearestVertex(map: MapGroups): void {
  const { position } = fieldState();
  const vertices = listCornersToFind(map, position);
  // Recorded before the checks, so that attempts without a position or without vertices count too.
  recordMapUsage('nearest_vertex', 'use', 'Vertice mais proximo', {
    targets: vertices.length,
    hasPosition: position !== undefined,
  });
  if (!position) {
    map.notices.tell('selection', 'Ative "Minha localização" para encontrar o vértice mais próximo.');
    return;
  }
  const nearest = findNearestVertex(position, vertices);
  if (!nearest) {
    map.notices.tell(
      'selection',
      'Nenhum vértice disponível. Desenhe, importe ou ative uma camada CAR/SIGEF.',
    );
    return;
  }
  // Reached only with a vertex found: after either notice above, the mode and the tools stay as
  // they were.
  beginNavigating(map);
  map.stakeout.choose(nearest.vertex);
}
