import { countBoxTiles, listBoxTiles } from '../core/earth/webMercator';
import { countOf } from '../core/format/format';
import { clampValue } from '../core/numbers';
import type { LonLatBox } from '../core/records';
import { recordToolUsage } from '../platform/logs/usageLog';
import { bytesForProjects, readFreeBytes } from '../platform/store/storageRoom';
import { defaultSatelliteSource } from '../platform/tiles/satelliteSource';
import { type PrefetchResult, prefetchTileUrls } from '../platform/tiles/tilePrefetch';
import { terrainTileUrlsForBounds, terrainZoom } from './elevation/elevation';

const leastZoom = 3;
const deepestZoom = 19;
/** More tiles take too long and too much room; the overviews may add some. */
const nearTileBudget = 2500;
const wholeTileBudget = 2600;

/** The zooms worth keeping of an area seen at `zoom`: those around it, then the overviews, while there is room. */
export function chooseOfflineZooms(zoom: number, countTiles: (zooms: readonly number[]) => number): number[] {
  const zooms: number[] = [];
  // Beyond these none of the zooms around it could be kept.
  const seen = clampValue(zoom, leastZoom - 2, deepestZoom + 2);
  for (const near of [seen, seen - 1, seen + 1, seen - 2, seen + 2]) {
    if (near < leastZoom || near > deepestZoom) continue;
    if (!zooms.length || countTiles([...zooms, near]) <= nearTileBudget) zooms.push(near);
  }
  for (let lower = Math.min(...zooms) - 1; lower >= leastZoom; lower -= 1) {
    if (countTiles([...zooms, lower]) > wholeTileBudget) break;
    zooms.push(lower);
  }
  return zooms.sort((a, b) => a - b);
}

/** Heights are kept at one fine zoom only. A wide view has too many of them, and asks for none either. */
const terrainBudget = 600;

interface DownloadProgress {
  done: number;
  total: number;
}

/**
 * Keeps satellite and terrain of an area on the device; answers what the user should read about it. The signal ends
 * all of it; what came until then stays.
 */
export async function downloadOfflineSatellite(
  box: LonLatBox,
  zoom: number,
  onProgress: (progress: DownloadProgress) => void,
  signal: AbortSignal,
): Promise<string> {
  recordToolUsage('satellite', 'satellite_offline_tiles', 'download', {
    label: 'Baixar satelite offline',
    metadata: { zoom },
  });
  const hasTerrain = countBoxTiles(box, terrainZoom) <= terrainBudget;
  const terrainUrls = hasTerrain ? terrainTileUrlsForBounds(box) : [];
  const satelliteUrls = listSatelliteUrls(box, zoom, terrainUrls.length);
  const total = satelliteUrls.length + terrainUrls.length;
  onProgress({ done: 0, total });
  if (((await readFreeBytes()) ?? Infinity) < total * bytesPerTile + bytesForProjects) {
    return 'Pouco espaço no aparelho: nada foi baixado, para sobrar lugar aos seus projetos. Libere espaço ou aproxime o mapa.';
  }
  const satellite = await prefetchTileUrls(satelliteUrls, (done) => onProgress({ done, total }), signal);
  const before = satelliteUrls.length;
  const terrain = await prefetchTileUrls(
    terrainUrls,
    (done) => onProgress({ done: before + done, total }),
    signal,
  );
  const kept = satellite.ok + terrain.ok;
  if (signal.aborted) {
    return `Download parado: ${kept} de ${total} tiles guardados. Parte desta área ainda não abre sem internet.`;
  }
  if (satellite.ok === 0) return 'Não foi possível baixar os tiles de satélite agora.';
  return describeOutcome(satellite, terrain, hasTerrain);
}

const bytesPerTile = 30_000;

/** The satellite tiles that are worth keeping beside so many others. */
function listSatelliteUrls(box: LonLatBox, zoom: number, otherCount: number): string[] {
  const zooms = chooseOfflineZooms(zoom, (tried) => otherCount + countTilesForArea(box, tried));
  return listTileUrlsForArea(box, zooms);
}

export const countTilesForArea = (box: LonLatBox, zooms: readonly number[]): number =>
  zooms.reduce((count, zoom) => count + countBoxTiles(box, zoom), 0);

export const listTileUrlsForArea = (box: LonLatBox, zooms: readonly number[]): string[] =>
  zooms.flatMap((zoom) =>
    listBoxTiles(box, zoom).map(({ column, row }) => defaultSatelliteSource.tileUrl(zoom, row, column)),
  );

function describeOutcome(satellite: PrefetchResult, terrain: PrefetchResult, hasTerrain: boolean): string {
  const elevation = terrain.ok ? ` + ${terrain.ok} de elevação` : '';
  const failures = satellite.fail ? ` · ${countOf(satellite.fail, 'falhou', 'falharam')}` : '';
  const outcome = `Satélite offline: ${satellite.ok} tiles${elevation} salvos${failures}.`;
  if (satellite.fail || terrain.fail) {
    return `${outcome} Parte desta área ainda não abre sem internet: tente de novo com sinal melhor.`;
  }
  return hasTerrain
    ? `${outcome} O mapa e a elevação desta área já abrem sem internet.`
    : `${outcome} O mapa desta área já abre sem internet. Para ter também a elevação, aproxime o mapa da propriedade e baixe de novo.`;
}
