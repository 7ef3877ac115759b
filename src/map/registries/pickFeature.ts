import { featureContainsPoint, getMainPolygonRings, lonLatRingArea } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { findIbgeBoundaryAt, type IbgeBoundary } from '../../registries/ibgeBoundaries';
import { queryActiveSources } from '../../registries/pointLookup';
import { findPublicLayer, layersFromBottom } from '../../registries/publicLayers';
import { publicSourceCatalog } from '../../registries/publicSources';
import { groundAt, type Pixel } from '../../surface/view';
import type { MapGroups } from '../groups';
import { pixelNow } from '../modes/mode';
import { recordMapUsage } from '../usage';
import { describeMissedTap, isReadAt } from './registryNotice';
import { mapWmsSources, type ReferenceLayers } from './useReferenceLayers';

/** So near a vertex of an imported feature a tap still means the feature. */
const vertexReachPx = 14;

interface Shown {
  /** The user's own. */
  imported: readonly PublicFeature[];
  /** What each layer shows, and what a search found of it; the topmost first. */
  registries: readonly (readonly PublicFeature[])[];
  municipalities: readonly IbgeBoundary[];
}

/** An outline of the same land, drawn by another, is no smaller one that lies on it. */
const smallerShare = 0.9;

/**
 * What of all that is drawn a tap means, with everything else that lies there; nothing beside all. The user's own stands
 * before the registries, but not before what lies on it.
 */
export function chooseTapped(
  { imported, registries, municipalities }: Shown,
  place: LatLon,
  at: Pixel,
  pixelOf: (place: LatLon) => Pixel,
): { feature: PublicFeature; tapped: PublicFeature[] } | { boundary: IbgeBoundary } | undefined {
  const listUnder = (features: readonly PublicFeature[]) =>
    features.filter((feature) => featureContainsPoint(place.lon, place.lat, feature)).sort(bySize);
  const ofRegistries = registries.flatMap(listUnder);
  const own = listUnder(imported);
  const near = own.length === 0 && findNearest(imported, at, pixelOf);
  if (near) own.push(near);
  const [topmost, first] = [ofRegistries[0], own[0]];
  const isOnOwn = topmost && first && areaOf(topmost) < smallerShare * areaOf(first);
  const tapped = isOnOwn ? [...ofRegistries, ...own] : [...own, ...ofRegistries];
  if (tapped[0]) return { feature: tapped[0], tapped };
  const boundary = findIbgeBoundaryAt(municipalities, place.lon, place.lat);
  return boundary && { boundary };
}

function mainRing({ geometry }: PublicFeature) {
  return getMainPolygonRings(geometry)?.[0];
}

function areaOf(feature: PublicFeature): number {
  const ring = mainRing(feature);
  return ring ? lonLatRingArea(ring) : Number.POSITIVE_INFINITY;
}

/** A lot before the farm that it lies in. */
const bySize = (one: PublicFeature, other: PublicFeature) => areaOf(one) - areaOf(other);

/** A property that a search found is one of its registry's, also while their layer is off. */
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

function findNearest(
  features: readonly PublicFeature[],
  at: Pixel,
  pixelOf: (place: LatLon) => Pixel,
): PublicFeature | undefined {
  let nearest: PublicFeature | undefined;
  let least = vertexReachPx;
  for (const feature of features) {
    for (const [lon, lat] of mainRing(feature) ?? []) {
      const { x, y } = pixelOf({ lat, lon });
      const distance = Math.hypot(x - at.x, y - at.y);
      if (distance <= least) [nearest, least] = [feature, distance];
    }
  }
  return nearest;
}

/** Outside all municipalities a tap is only where they were read: of many states in view only two are. */
export function describeMissedBoundary(
  { status, message, municipalities, states }: ReferenceLayers['ibge'],
  { lat, lon }: LatLon,
): string {
  const isRead = status === 'empty' || (status === 'ready' && municipalities.length > 0);
  if (!isRead && message) return message;
  return findIbgeBoundaryAt(states, lon, lat)
    ? 'Aproxime o mapa deste ponto para ver o município.'
    : 'Nenhum município encontrado neste ponto.';
}

let running: AbortController | undefined;

/** A tap in the mode that asks what lies there. */
export async function pickFeatureAt(map: MapGroups, at: Pixel): Promise<void> {
  const { surface, features, registries, reference, notices } = map;
  const view = surface.latest();
  const place = groundAt(view, at.x, at.y);
  const { on, features: loaded, lastRead } = registries.latest();
  const { ibge, overlays } = reference.latest();
  const { imported } = features.latest();
  recordMapUsage('public_feature_click', 'search', 'Clique em feicao publica', {
    zoom: view.zoom,
    importedFeatures: imported.length,
    staticLayers: on.size,
  });
  running?.abort();
  notices.clear('lookup');
  notices.clear('selection');
  const shown = layersFromBottom.filter(({ id }) => on.has(id)).reverse();
  const chosen = chooseTapped(
    {
      ...sortByLayer(imported, (id) => (on.has(id) ? loaded.get(id) : undefined)),
      municipalities: ibge.active ? ibge.municipalities : [],
    },
    place,
    at,
    pixelNow(map),
  );
  reference.selectBoundary(chosen && 'boundary' in chosen ? chosen.boundary : undefined);
  if (chosen && 'feature' in chosen) features.select(chosen.feature, chosen.tapped);
  else features.select(undefined);
  if (chosen) return;

  const tell = (text: string) => notices.tell('selection', text);
  if (shown.length > 0) {
    const isUnread = lastRead?.layers.some(({ state }) => state !== 'complete');
    // Said already, with another try, while that notice stands.
    if (!isUnread || !notices.retries.layers || !isReadAt(place, lastRead))
      tell(describeMissedTap(shown, { ...place, zoom: view.zoom }, lastRead));
    return;
  }
  const ids = mapWmsSources.flatMap(({ id }) => (overlays.visibility[id] ? [id] : []));
  if (ids.length === 0) {
    tell(
      ibge.active
        ? describeMissedBoundary(ibge, place)
        : imported.length > 0
          ? 'Nenhum imóvel importado neste ponto.'
          : 'Nenhuma camada ativa. Ative uma camada no controle de Camadas.',
    );
    return;
  }
  const own = new AbortController();
  running = own;
  notices.tell('lookup', 'Consultando imóvel…');
  const answer = await queryActiveSources(
    ids,
    publicSourceCatalog,
    { ...place, zoom: view.zoom },
    own.signal,
  );
  if (own.signal.aborted) return;
  notices.clear('lookup');
  if (answer.type === 'features') features.select(answer.features[0]);
  else if (answer.type === 'attributes-only') features.select(answer.feature);
  else tell(answer.message);
}
