import { featureContainsPoint, getMainPolygonRings, lonLatRingArea } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import { containsBox } from '../../registries/boxes';
import { findIbgeBoundaryAt, type IbgeBoundary } from '../../registries/ibge/ibgeBoundaries';
import { findPublicLayer, layersFromBottom, type PublicLayer } from '../../registries/publicLayers';
import { groundAt, type Pixel, type PixelOf, pixelDistance } from '../../surface/view';
import type { MapGroups } from '../groups';
import { pixelNow } from '../modes/mode';
import type { IbgeState } from '../reference/useIbgeLayer';
import { mapWmsSources } from '../reference/useWmsOverlays';
import { areProperties, describeNearer, describeUnread, type LayersRead } from '../registries/loadNotice';
import { recordMapUsage } from '../usage';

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

interface Shown {
  /** Areas that the user imported. */
  imported: readonly PublicFeature[];
  /** The parcels of each public layer, with those that a search found; the topmost layer first. */
  registries: readonly (readonly PublicFeature[])[];
  municipalities: readonly IbgeBoundary[];
}

interface Tap {
  place: LatLon;
  at: Pixel;
  pixelOf: PixelOf;
}

/** What a tap means. `tapped` is all that lies there, with the feature itself. */
type Choice =
  | { kind: 'feature'; feature: PublicFeature; tapped: readonly PublicFeature[] }
  | { kind: 'boundary'; boundary: IbgeBoundary }
  | { kind: 'nothing' };

/** A parcel on an imported area is smaller than this share of it. A larger one is the same land, surveyed again. */
const smallerShare = 0.9;

/** An imported area comes before a registry's parcel, unless that is a smaller one that lies on it. */
export function chooseTapped({ imported, registries, municipalities }: Shown, tap: Tap): Choice {
  const { lat, lon } = tap.place;
  const listUnder = (features: readonly PublicFeature[]) =>
    features.filter((feature) => featureContainsPoint(lon, lat, feature)).sort(bySize);
  const ofRegistries = registries.flatMap(listUnder);
  const under = listUnder(imported);
  const own = under.length > 0 ? under : listNearest(imported, tap);
  const [topmost] = ofRegistries;
  const [smallestOwn] = own;
  const isOnOwn = topmost && smallestOwn && areaOf(topmost) < smallerShare * areaOf(smallestOwn);
  const tapped = isOnOwn ? [...ofRegistries, ...own] : [...own, ...ofRegistries];
  const [feature] = tapped;
  if (feature) return { kind: 'feature', feature, tapped };
  const boundary = findIbgeBoundaryAt(municipalities, lon, lat);
  return boundary ? { kind: 'boundary', boundary } : { kind: 'nothing' };
}

function areaOf(feature: PublicFeature): number {
  const ring = mainRing(feature);
  return ring ? lonLatRingArea(ring) : Number.POSITIVE_INFINITY;
}

function mainRing({ geometry }: PublicFeature) {
  return getMainPolygonRings(geometry)?.[0];
}

/** The smallest first: a lot comes before the farm that it lies in. */
const bySize = (one: PublicFeature, other: PublicFeature) => areaOf(one) - areaOf(other);

/** A tap beside an imported feature still means it when it is this near to one of its vertices. */
const vertexReachPx = 14;

/** The feature with the vertex nearest to the tap, if one is within reach. */
function listNearest(features: readonly PublicFeature[], { at, pixelOf }: Tap): PublicFeature[] {
  let nearest: PublicFeature[] = [];
  let least = vertexReachPx;
  for (const feature of features) {
    for (const [lon, lat] of mainRing(feature) ?? []) {
      const distance = pixelDistance(pixelOf({ lat, lon }), at);
      if (distance <= least) [nearest, least] = [[feature], distance];
    }
  }
  return nearest;
}

/** Counts a property that a search found among those of its registry, also while the registry's layer is off. */
export function sortByLayer(
  imported: readonly PublicFeature[],
  loadedOf: (layerId: string) => readonly PublicFeature[] | undefined,
): Pick<Shown, 'imported' | 'registries'> {
  const registries = layersFromBottom.toReversed().map(({ id }) => {
    const loaded = loadedOf(id) ?? [];
    const ids = new Set(loaded.map((feature) => feature.id));
    return [...loaded, ...imported.filter((feature) => feature.sourceId === id && !ids.has(feature.id))];
  });
  return { imported: imported.filter(({ sourceId }) => !findPublicLayer(sourceId)), registries };
}
