import type { LatLon } from '../../core/records';
import { containsBox } from '../../registries/boxes';
import { findIbgeBoundaryAt } from '../../registries/ibge/ibgeBoundaries';
import type { PublicLayer } from '../../registries/publicLayers';
import type { IbgeState } from '../reference/useIbgeLayer';
import { areProperties, describeNearer, describeUnread, type LayersRead } from '../registries/loadNotice';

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
