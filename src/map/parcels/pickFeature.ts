import type { LatLon } from '../../core/records';
import { containsBox } from '../../registries/boxes';
import { findIbgeBoundaryAt } from '../../registries/ibge/ibgeBoundaries';
import { layersFromBottom, type PublicLayer } from '../../registries/publicLayers';
import { groundAt, type Pixel } from '../../surface/view';
import type { MapGroups } from '../groups';
import { pixelNow } from '../modes/mode';
import type { IbgeState } from '../reference/useIbgeLayer';
import { mapWmsSources } from '../reference/useWmsOverlays';
import { areProperties, describeNearer, describeUnread, type LayersRead } from '../registries/loadNotice';
import { recordMapUsage } from '../usage';
import { chooseTapped, sortByLayer } from './chooseTapped';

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

/** Whether the layers have been read at this place, with or without success. If not, they are still loading. */
export function isReadAt({ lat, lon }: LatLon, lastRead: LayersRead | undefined): lastRead is LayersRead {
  return lastRead !== undefined && containsBox(lastRead.box, [lon, lat, lon, lat]);
}

/** Why a tap found no parcel. "Nothing there" is said only when every layer was read there completely. */
export function describeMissedTap(
  on: readonly Pick<PublicLayer, 'id' | 'minZoom' | 'noun'>[],
  place: LatLon & { zoom: number },
  lastRead: LayersRead | undefined,
): string {
  if (on.some(({ minZoom }) => place.zoom < minZoom)) return describeNearer(on);
  const answers = on.map(({ id }) => lastRead?.layers.find((layer) => layer.id === id));
  if (!isReadAt(place, lastRead) || answers.includes(undefined)) {
    return areProperties(on)
      ? 'Os imóveis desta área ainda estão carregando.'
      : 'As camadas desta área ainda estão carregando.';
  }
  if (answers.some((answer) => answer?.state !== 'complete')) return describeUnread(on);
  if (answers.some((answer) => answer?.tooManyFeatures)) return describeNearer(on);
  return areProperties(on)
    ? 'Nenhum imóvel encontrado neste ponto.'
    : 'As camadas ativas não têm nada neste ponto.';
}

/** Why a tap found no municipality. Those of a state that is too far away to be read may well be there. */
export function describeMissedBoundary(
  { status, message, municipalities, states }: IbgeState,
  { lat, lon }: LatLon,
): string {
  const isRead = status === 'empty' || (status === 'ready' && municipalities.length > 0);
  if (!isRead && message) return message;
  return findIbgeBoundaryAt(states, lon, lat)
    ? 'Aproxime o mapa deste ponto para ver o município.'
    : 'Nenhum município encontrado neste ponto.';
}
