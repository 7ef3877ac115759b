/*
 * Turns a tapped pixel into a selection or a notice that says why there is none. The pixel becomes
 * a place on the ground, and what is already loaded is tried first: imported features, then
 * registry layers from the top, then municipalities. Only if nothing is hit and no registry layer
 * is on are the visible map services asked over the network. That question can outlast the tap, so
 * a controller shared by all taps lets a later one cancel it.
 */
import { featureContainsPoint, getMainPolygonRings, lonLatRingArea } from '../core/featureGeometry';
import type { PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import { findIbgeBoundaryAt, type IbgeBoundary } from '../registries/ibgeBoundaries';
import { queryActiveSources } from '../registries/pointLookup';
import { layersFromBottom } from '../registries/publicLayers';
import { publicSourceCatalog } from '../registries/publicSources';
import { groundAt, type Pixel } from '../surface/view';
import type { MapGroups } from './groups';
import { pixelNow } from './modes/mode';
import { describeMissedTap, isReadAt } from './registryNotice';
import { recordMapUsage } from './usage';
import { mapWmsSources, type ReferenceLayers } from './useReferenceLayers';

/** So near a vertex of an imported feature a tap still means the feature. */
const vertexReachPx = 14;

interface Shown {
  imported: readonly PublicFeature[];
  /** The loaded features of each layer that is on, the topmost first. */
  registries: readonly (readonly PublicFeature[])[];
  /**
   * Left empty while the boundaries are switched off, so that none can be chosen.
   */
  municipalities: readonly IbgeBoundary[];
}

/** What of all that is drawn a tap means; none beside everything. */
export function chooseTapped(
  { imported, registries, municipalities }: Shown,
  place: LatLon,
  at: Pixel,
  pixelOf: (place: LatLon) => Pixel,
): { feature: PublicFeature } | { boundary: IbgeBoundary } | undefined {
  const isUnder = (feature: PublicFeature) => featureContainsPoint(place.lon, place.lat, feature);
  // The order is the priority: an imported feature under the tap, then an imported one with a
  // vertex in reach, then the topmost layer with a hit. A layer without one yields an empty list,
  // which flatMap drops, so the first entry left is from the highest layer that has something.
  const feature =
    findSmallest(imported.filter(isUnder)) ??
    findNearest(imported, at, pixelOf) ??
    registries.flatMap((features) => findSmallest(features.filter(isUnder)) ?? [])[0];
  if (feature) return { feature };
  const boundary = findIbgeBoundaryAt(municipalities, place.lon, place.lat);
  return boundary && { boundary };
}

/**
 * Other parts and holes don't count, neither for the size nor for the vertices that a tap can
 * reach.
 */
function mainRing({ geometry }: PublicFeature) {
  return getMainPolygonRings(geometry)?.[0];
}

/** A lot before the farm that it lies in. */
function findSmallest(features: readonly PublicFeature[]): PublicFeature | undefined {
  const areaOf = (feature: PublicFeature) => {
    const ring = mainRing(feature);
    // A feature without a ring loses to any that can be measured, yet is still chosen when it is
    // alone.
    return ring ? lonLatRingArea(ring) : Number.POSITIVE_INFINITY;
  };
  // Of equal areas the first stays, and an empty list gives undefined through the seed, which has
  // no feature.
  return features
    .map((feature) => ({ feature, area: areaOf(feature) }))
    .reduce<{ feature?: PublicFeature; area: number }>(
      (least, next) => (!least.feature || next.area < least.area ? next : least),
      { area: Number.POSITIVE_INFINITY },
    ).feature;
}

function findNearest(
  features: readonly PublicFeature[],
  at: Pixel,
  pixelOf: (place: LatLon) => Pixel,
): PublicFeature | undefined {
  let nearest: PublicFeature | undefined;
  // Starting at the reach makes it the limit too: a vertex exactly 14 pixels away still counts,
  // one at 15 doesn't.
  let least = vertexReachPx;
  for (const feature of features) {
    for (const [lon, lat] of mainRing(feature) ?? []) {
      const { x, y } = pixelOf({ lat, lon });
      // Measured to vertices only, so a tap just outside the middle of a long edge finds nothing
      // here.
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
  // Ready with an empty list doesn't count as read, so that a message, if there is one, is shown
  // rather than a denial.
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
  // Done before anything is chosen, even if this tap hits something loaded: a late answer to the
  // previous tap would otherwise replace the new selection. The cancelled question leaves its
  // notice standing, so it is cleared here.
  running?.abort();
  notices.clear('lookup');
  notices.clear('selection');
  // The choice takes the first layer with a hit, so the topmost has to come first. The filter has
  // made a new array, so reversing it leaves the shared list as it was.
  const shown = layersFromBottom.filter(({ id }) => on.has(id)).reverse();
  const tapped = chooseTapped(
    {
      imported,
      registries: shown.map(({ id }) => loaded.get(id) ?? []),
      municipalities: ibge.active ? ibge.municipalities : [],
    },
    place,
    at,
    pixelNow(map),
  );
  // Both are set on each tap, one of them at least to undefined, so a boundary and a feature from
  // different taps are never selected together.
  reference.selectBoundary(tapped && 'boundary' in tapped ? tapped.boundary : undefined);
  features.select(tapped && 'feature' in tapped ? tapped.feature : undefined);
  if (tapped) return;

  const tell = (text: string) => notices.tell('selection', text);
  if (shown.length > 0) {
    const isUnread = lastRead?.layers.some(({ state }) => state !== 'complete');
    // Said already, with another try, while that notice stands.
    if (!isUnread || !notices.retries.layers || !isReadAt(place, lastRead))
      tell(describeMissedTap(shown, { ...place, zoom: view.zoom }, lastRead));
    // With a registry layer on, the tap ends here and the map services aren't asked.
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
  // Kept in a constant as well, since a later tap may have put its own controller in the shared
  // variable by the time the answer comes.
  const own = new AbortController();
  running = own;
  notices.tell('lookup', 'Consultando imóvel…');
  const answer = await queryActiveSources(
    ids,
    publicSourceCatalog,
    { ...place, zoom: view.zoom },
    own.signal,
  );
  // The lookup notice may belong to a newer tap by now, so a cancelled question must leave before
  // clearing it.
  if (own.signal.aborted) return;
  notices.clear('lookup');
  if (answer.type === 'features') features.select(answer.features[0]);
  else if (answer.type === 'attributes-only') features.select(answer.feature);
  else tell(answer.message);
}
