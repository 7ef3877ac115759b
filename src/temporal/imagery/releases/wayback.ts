import { isRecord } from '../../../core/checks';
import { latLonToTile } from '../../../core/earth/webMercator';
import type { LatLon } from '../../../core/records';
import { mergeReleases, sortReleasesNewestFirst } from './releaseOrder';
import {
  applyReleaseMetadata,
  defaultAttribution,
  firstLandsatYear,
  isoDateFromMillis,
  landsatReleases,
  lastLandsatYear,
  type ReleaseMetadata,
  type WaybackRelease,
} from './releases';
import {
  fetchArchiveJson,
  loadWaybackCatalogue,
  raceWithAbort,
  type WaybackCatalogItem,
} from './waybackArchive';

/** Finds the old pictures of a place. */

export function releaseFromWaybackItem(item: WaybackCatalogItem, metadata?: ReleaseMetadata): WaybackRelease {
  const release = {
    itemId: item.itemID,
    releaseNumber: item.releaseNum,
    layerIdentifier: item.layerIdentifier ?? '',
    releaseDate: isoDateFromMillis(item.releaseDatetime) ?? item.releaseDateLabel,
    tileUrlTemplate: item.itemURL,
    attribution: defaultAttribution,
  };
  return metadata ? applyReleaseMetadata(release, metadata) : release;
}

export function waybackServiceBaseUrl({ itemURL, releaseNum }: WaybackCatalogItem): string {
  const end = itemURL.lastIndexOf('/tile/');
  if (end < 0) throw new Error(`A release ${releaseNum} não informou uma URL de tile válida.`);
  return itemURL.slice(0, end);
}

/**
 * The releases that changed the picture of a place; most repeat an older one. The archive tells for a release which
 * older one its picture comes from: the search begins with the newest and jumps from there. The catalogue is sorted
 * newest first.
 */
export async function releasesWithLocalChanges(
  catalogue: readonly WaybackCatalogItem[],
  { lat, lon }: LatLon,
  zoom: number,
  signal?: AbortSignal,
): Promise<WaybackCatalogItem[]> {
  const [newest] = catalogue;
  if (!newest) return [];
  const level = Math.round(zoom);
  const { x, y } = latLonToTile(lat, lon, level);
  const base = waybackServiceBaseUrl(newest);
  const places = new Map(catalogue.map(({ releaseNum }, place) => [releaseNum, place]));
  const visited = new Set<number>();
  const found: { selected: number; size: number | undefined }[] = [];
  let current: number | undefined = newest.releaseNum;
  while (current !== undefined && !visited.has(current)) {
    signal?.throwIfAborted();
    visited.add(current);
    const address = `${base}/tilemap/${current}/${level}/${Math.floor(y)}/${Math.floor(x)}`;
    const tile = await fetchArchiveJson(address, signal);
    if (!isRecord(tile)) throw new Error('O acervo Wayback retornou um tilemap inválido.');
    if (!firstFiniteNumber(tile.data)) break;
    const selected: number = firstFiniteNumber(tile.select) ?? current;
    found.push({ selected, size: firstFiniteNumber(tile.size) });
    const place = places.get(selected);
    current = place === undefined ? undefined : catalogue[place + 1]?.releaseNum;
  }
  // Tiles with the same size in bytes are the same picture: it belongs to the oldest release that has it.
  const kept = found.filter(({ size }, index) => size === undefined || found[index + 1]?.size !== size);
  return [...new Set(kept.map(({ selected }) => selected))].flatMap(
    (selected) => catalogue[places.get(selected) ?? -1] ?? [],
  );
}

function firstFiniteNumber(value: unknown): number | undefined {
  const first = Array.isArray(value) && value.length > 0 ? Number(value[0]) : Number.NaN;
  return Number.isFinite(first) ? first : undefined;
}

/** The releases of a place, newest first. `onFirst` gets the newest at once, before the others are known. */
export async function listReleasesAtPoint(
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
  onFirst?: (release: WaybackRelease) => void,
): Promise<WaybackRelease[]> {
  const catalogue = await raceWithAbort(loadWaybackCatalogue(), signal);
  const first = catalogue[0] && releaseFromWaybackItem(catalogue[0]);
  if (first) onFirst?.(first);
  const items = await releasesWithLocalChanges(catalogue, place, zoom, signal);
  signal?.throwIfAborted();
  return sortReleasesNewestFirst(
    items.map((item) => (item.releaseNum === first?.releaseNumber ? first : releaseFromWaybackItem(item))),
  );
}

interface TimelineEvents {
  onError?: (message: string) => void;
  /** Called with the releases known so far. */
  onPartial?: (releases: WaybackRelease[]) => void;
}

/** All pictures of a place, newest first. The Landsat mosaics are always included, even when the archive fails. */
export async function loadImageryTimeline(
  place: LatLon,
  zoom: number,
  signal?: AbortSignal,
  { onError, onPartial }: TimelineEvents = {},
): Promise<WaybackRelease[]> {
  const historical = landsatReleases();
  onPartial?.([...historical]);
  let first: WaybackRelease | undefined;
  try {
    const recent = await listReleasesAtPoint(place, zoom, signal, (release) => {
      first = release;
      onPartial?.(mergeReleases([release, ...historical]));
    });
    return mergeReleases([...recent, ...historical]);
  } catch (error) {
    if (signal?.aborted) throw error;
    onError?.(
      first
        ? `A consulta completa das imagens recentes falhou. A linha do tempo está mostrando a imagem recente já encontrada e os mosaicos históricos (${firstLandsatYear}-${lastLandsatYear}).`
        : `Não foi possível consultar as imagens recentes agora. A linha do tempo está mostrando apenas os mosaicos históricos (${firstLandsatYear}-${lastLandsatYear}).`,
    );
    return mergeReleases([...(first ? [first] : []), ...historical]);
  }
}
