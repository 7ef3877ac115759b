import { isRecord } from '../../../core/checks';
import { clampValue } from '../../../core/numbers';
import type { LatLon } from '../../../core/records';
import { limitTime } from '../../../platform/network/limitTime';
import { serviceUrl } from '../../../platform/settings';
import type { ReleaseMetadata } from './releases';

/** The requests to the archive of old satellite pictures: its list of releases, and the scene of one at a place. */

export interface WaybackCatalogItem {
  itemID: string;
  releaseNum: number;
  layerIdentifier: string;
  /** Address of its tiles with {level}, {row} and {col}. */
  itemURL: string;
  releaseDatetime: number;
  /** YYYY-MM-DD */
  releaseDateLabel: string;
  metadataLayerUrl: string;
}

const requestTimeoutMs = 20_000;
/** The archive describes its scenes in one layer for each zoom: layer 0 is for zoom 23, layer 13 for zoom 10. */
const [finestMetadataZoom, coarsestMetadataLayer] = [23, 13];

/** Read once; after a failure it is asked for again. */
let catalogue: Promise<WaybackCatalogItem[]> | undefined;

/** Newest first. */
export function loadWaybackCatalogue(): Promise<WaybackCatalogItem[]> {
  catalogue ??= readCatalogue().catch((reason) => {
    catalogue = undefined;
    throw reason;
  });
  return catalogue;
}

async function readCatalogue(): Promise<WaybackCatalogItem[]> {
  const answer = await fetchArchiveJson(
    serviceUrl('waybackCatalogue', '/config.maptiles.arcgis.com/waybackconfig.json'),
  );
  if (!isRecord(answer)) throw new Error('O acervo Wayback retornou um catálogo inválido.');
  return Object.entries(answer)
    .flatMap(([number, item]) => (isRecord(item) ? readItem(Number(number), item) : []))
    .sort((a, b) => b.releaseDatetime - a.releaseDatetime || b.releaseNum - a.releaseNum);
}

function readItem(releaseNum: number, item: Record<string, unknown>): WaybackCatalogItem[] {
  const text = (name: string) => (typeof item[name] === 'string' ? item[name] : '');
  const releaseDateLabel = /\d{4}-\d{2}-\d{2}/.exec(text('itemTitle'))?.[0] ?? '';
  const releaseDatetime = Date.parse(releaseDateLabel);
  if (!Number.isInteger(releaseNum) || Number.isNaN(releaseDatetime) || !text('itemURL')) return [];
  return [
    {
      itemID: text('itemID'),
      releaseNum,
      layerIdentifier: text('layerIdentifier'),
      itemURL: text('itemURL'),
      releaseDatetime,
      releaseDateLabel,
      metadataLayerUrl: text('metadataLayerUrl'),
    },
  ];
}

/** The scene that a release shows at a place; undefined when the archive has no record of it. */
export async function fetchSceneMetadata(
  { lat, lon }: LatLon,
  zoom: number,
  releaseNumber: number,
  signal?: AbortSignal,
): Promise<ReleaseMetadata | undefined> {
  const item = (await loadWaybackCatalogue()).find(({ releaseNum }) => releaseNum === releaseNumber);
  if (!item?.metadataLayerUrl) return undefined;
  const layer = clampValue(finestMetadataZoom - Math.round(zoom), 0, coarsestMetadataLayer);
  const query = new URLSearchParams({
    f: 'json',
    where: '1=1',
    outFields: 'SRC_DATE2,NICE_DESC,SRC_DESC,SAMP_RES,SRC_ACC',
    geometry: JSON.stringify({ spatialReference: { wkid: 4326 }, x: lon, y: lat }),
    geometryType: 'esriGeometryPoint',
    spatialRel: 'esriSpatialRelIntersects',
    returnGeometry: 'false',
  });
  const answer = await fetchArchiveJson(`${item.metadataLayerUrl}/${layer}/query?${query}`, signal);
  if (!isRecord(answer) || !Array.isArray(answer.features)) {
    throw new Error('O acervo Wayback não respondeu sobre a cena deste ponto.');
  }
  const [feature] = answer.features;
  const scene = isRecord(feature) && isRecord(feature.attributes) ? feature.attributes : undefined;
  return (
    scene && {
      date: scene.SRC_DATE2,
      provider: scene.NICE_DESC,
      source: scene.SRC_DESC,
      resolution: scene.SAMP_RES,
      accuracy: scene.SRC_ACC,
    }
  );
}

const mostTries = 3;
/** What the archive refuses it would refuse again, but for having been too busy. */
const isRefused = ({ status }: Response) => status >= 400 && status < 500 && status !== 429;

export async function fetchArchiveJson(address: string, signal?: AbortSignal): Promise<unknown> {
  const response = await askArchive(address, signal);
  if (!response.ok)
    throw new Error(
      `O acervo de imagens históricas não respondeu (erro ${response.status}). Tente de novo em alguns minutos.`,
    );
  return response.json();
}

/** Tries up to three times, since one list takes many requests and a single lost one would spoil it. */
async function askArchive(address: string, signal?: AbortSignal): Promise<Response> {
  for (let left = mostTries - 1; ; left--) {
    try {
      const response = await fetch(address, { signal: limitTime(requestTimeoutMs, signal) });
      if (response.ok || isRefused(response) || left === 0) return response;
    } catch (error) {
      const wasSilent = error instanceof DOMException && error.name === 'TimeoutError';
      if (signal?.aborted || wasSilent || left === 0) throw error;
    }
  }
}

/** Stops waiting when the signal aborts. The work itself goes on, since others may be waiting for it too. */
export function raceWithAbort<Value>(work: Promise<Value>, signal?: AbortSignal): Promise<Value> {
  if (!signal) return work;
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(signal.reason);
    signal.addEventListener('abort', giveUp, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', giveUp));
  });
}
