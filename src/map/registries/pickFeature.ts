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
import type { IbgeState } from './useIbgeLayer';
import { mapWmsSources } from './useWmsOverlays';

/** A tap beside an imported feature still means it when it is this near to one of its vertices. */
const vertexReachPx = 14;

interface Shown {
  /** Areas that the user imported. */
  imported: readonly PublicFeature[];
  /** The parcels of each public layer, with those that a search found; the topmost layer first. */
  registries: readonly (readonly PublicFeature[])[];
  municipalities: readonly IbgeBoundary[];
}

/** A parcel on an imported area is smaller than this share of it. A larger one is the same land, surveyed again. */
const smallerShare = 0.9;

/**
 * The feature that a tap means, with all that lies there, or the municipality; undefined where nothing is drawn. An
 * imported area comes before a registry's parcel, unless that is a smaller one that lies on it.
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
  const [topmost] = ofRegistries;
  const [smallestOwn] = own;
  const isOnOwn = topmost && smallestOwn && areaOf(topmost) < smallerShare * areaOf(smallestOwn);
  const tapped = isOnOwn ? [...ofRegistries, ...own] : [...own, ...ofRegistries];
  const [feature] = tapped;
  if (feature) return { feature, tapped };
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

/** The smallest first: a lot comes before the farm that it lies in. */
const bySize = (one: PublicFeature, other: PublicFeature) => areaOf(one) - areaOf(other);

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

/** The question to the public services that a tap asked last; another tap ends it. */
let lookup: AbortController | undefined;

/**
 * Opens the card of what lies at a pixel. Where nothing is drawn the public services are asked, if one of their maps is
 * on; otherwise the user is told why nothing was found.
 */
export async function pickFeatureAt(map: MapGroups, at: Pixel): Promise<void> {
  const { surface, features, registries, reference, notices } = map;
  const view = surface.latest();
  const place = groundAt(view, at.x, at.y);
  const { on, features: loaded } = registries.latest();
  const ibge = reference.ibge.latest();
  const { imported } = features.latest();
  recordMapUsage('public_feature_click', 'search', 'Clique em feicao publica', {
    zoom: view.zoom,
    importedFeatures: imported.length,
    staticLayers: on.size,
  });
  lookup?.abort();
  notices.clear('lookup');
  notices.clear('selection');
  const chosen = chooseTapped(
    {
      ...sortByLayer(imported, (id) => (on.has(id) ? loaded.get(id) : undefined)),
      municipalities: ibge.active ? ibge.municipalities : [],
    },
    place,
    at,
    pixelNow(map),
  );
  reference.ibge.select(chosen && 'boundary' in chosen ? chosen.boundary : undefined);
  if (chosen && 'feature' in chosen) features.select(chosen.feature, chosen.tapped);
  else features.select(undefined);
  if (chosen) return;

  const tapped = { ...place, zoom: view.zoom };
  const sourceIds = mapWmsSources.flatMap(({ id }) =>
    reference.overlays.latest().visibility[id] ? [id] : [],
  );
  if (on.size > 0) tellMissedParcel(map, tapped);
  else if (sourceIds.length > 0) await lookUpAt(map, sourceIds, tapped);
  else if (ibge.active) notices.tell('selection', describeMissedBoundary(ibge, place));
  else if (imported.length > 0) notices.tell('selection', 'Nenhum imóvel importado neste ponto.');
  else notices.tell('selection', 'Nenhuma camada ativa. Ative uma camada no controle de Camadas.');
}

type TappedPlace = LatLon & { zoom: number };

function tellMissedParcel({ registries, notices }: MapGroups, tapped: TappedPlace): void {
  const { on, lastRead } = registries.latest();
  const isUnread = lastRead?.layers.some(({ state }) => state !== 'complete');
  // A notice that something here couldn't be read, with a way to try again, says it already.
  if (isUnread && notices.shown.layers?.retry && isReadAt(tapped, lastRead)) return;
  const shown = layersFromBottom.filter(({ id }) => on.has(id)).reverse();
  notices.tell('selection', describeMissedTap(shown, tapped, lastRead));
}

/** Asks the public services what lies there, and opens its card. */
async function lookUpAt(
  { features, notices }: MapGroups,
  sourceIds: readonly string[],
  tapped: TappedPlace,
): Promise<void> {
  const { signal } = (lookup = new AbortController());
  notices.tell('lookup', 'Consultando imóvel…');
  const answer = await queryActiveSources(sourceIds, publicSourceCatalog, tapped, signal);
  if (signal.aborted) return;
  notices.clear('lookup');
  if (answer.type === 'features') features.select(answer.features[0]);
  else if (answer.type === 'attributes-only') features.select(answer.feature);
  else notices.tell('selection', answer.message);
}
