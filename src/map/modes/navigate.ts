import { Compass } from 'lucide-react';
import { fieldState } from '../../field/fieldState';
import { findNearestVertex, pickNavigationTarget } from '../../field/stakeout';
import { groundAt } from '../../surface/view';
import type { MapGroups } from '../groups';
import { listNavigationTargets } from '../shownTargets';
import { recordMapUsage } from '../usage';
import { type MapModeRow, pixelNow } from './mode';

/** A tap chooses where to go. */
export const navigateMode: MapModeRow = {
  label: 'Navegar',
  title: 'Navegar até um vértice a partir da sua localização',
  icon: Compass,
  tone: 'amber',
  hint: ({ stakeout: { target } }) =>
    target
      ? `Navegando até ${target.name} — toque em outro vértice para trocar`
      : 'Toque em um vértice para navegar até ele — sem adicionar pontos',
  enter: ({ mode }) => mode.hideTools(true),
  tap(map, at) {
    const view = map.surface.latest();
    const target = pickNavigationTarget(at, listNavigationTargets(map), {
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

/** Leads to the vertex nearest to the surveyor. */
export function navigateToNearestVertex(map: MapGroups): void {
  const { position } = fieldState();
  const { vertices } = listNavigationTargets(map);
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
  map.mode.set('navigate');
  map.mode.hideTools(true);
  map.stakeout.choose(nearest.vertex);
}
