import type { LatLon } from '../../core/records';
import { layersFromBottom } from '../../registries/publicLayers';
import { groundAt, type Pixel } from '../../surface/view';
import type { MapGroups } from '../groups';
import { pixelNow } from '../modes/mode';
import { mapWmsSources } from '../reference/useWmsOverlays';
import { recordMapUsage } from '../usage';
import { chooseTapped, sortByLayer } from './chooseTapped';
import { describeMissedBoundary, describeMissedTap, isReadAt } from './missedTap';

/**
 * Opens the card of what lies at a pixel. Where nothing is drawn the public services are asked, if one of their maps is
 * on; otherwise the user is told why nothing was found.
 */
export async function pickFeatureAt(map: MapGroups, at: Pixel): Promise<void> {
  const { surface, features, registries, reference, notices, lookup } = map;
  const { zoom } = surface.latest();
  const place = groundAt(surface.latest(), at.x, at.y);
  const { on, features: loaded } = registries.latest();
  const ibge = reference.ibge.latest();
  const { imported } = features.latest();
  recordMapUsage('public_feature_click', 'search', 'Clique em feicao publica', {
    zoom,
    importedFeatures: imported.length,
    staticLayers: on.size,
  });
  lookup.cancel();
  notices.clear('selection');
  const chosen = chooseTapped(
    {
      ...sortByLayer(imported, (id) => (on.has(id) ? loaded.get(id) : undefined)),
      municipalities: ibge.active ? ibge.municipalities : [],
    },
    { place, at, pixelOf: pixelNow(map) },
  );
  reference.ibge.select(chosen.kind === 'boundary' ? chosen.boundary : undefined);
  if (chosen.kind === 'feature') features.select(chosen.feature, chosen.tapped);
  else features.select(undefined);
  if (chosen.kind === 'nothing') await explainMissedTap(map, { ...place, zoom });
}

async function explainMissedTap(map: MapGroups, tapped: LatLon & { zoom: number }): Promise<void> {
  const { features, registries, reference, notices, lookup } = map;
  const ibge = reference.ibge.latest();
  const { visibility } = reference.overlays.latest();
  const sourceIds = mapWmsSources.flatMap(({ id }) => (visibility[id] ? [id] : []));
  if (registries.latest().on.size > 0) tellMissedParcel(map, tapped);
  else if (sourceIds.length > 0) await lookup.ask(sourceIds, tapped);
  else if (ibge.active) notices.tell('selection', describeMissedBoundary(ibge, tapped));
  else if (features.latest().imported.length > 0) {
    notices.tell('selection', 'Nenhum imóvel importado neste ponto.');
  } else notices.tell('selection', 'Nenhuma camada ativa. Ative uma camada no controle de Camadas.');
}

function tellMissedParcel({ registries, notices }: MapGroups, tapped: LatLon & { zoom: number }): void {
  const { on, lastRead } = registries.latest();
  const isUnread = lastRead?.layers.some(({ state }) => state !== 'complete');
  // A notice that something here couldn't be read, with a way to try again, says it already.
  if (isUnread && notices.shown.layers?.retry && isReadAt(tapped, lastRead)) return;
  const shown = layersFromBottom.filter(({ id }) => on.has(id)).reverse();
  notices.tell('selection', describeMissedTap(shown, tapped, lastRead));
}
