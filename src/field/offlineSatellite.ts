import type { LonLatBox } from '../core/webMercator';
import { countTilesForArea, prefetchTilesForArea } from '../platform/tileStore';
import { recordToolUsage } from '../platform/usageLog';
import { prefetchTerrainTiles } from './elevation';

const leastZoom = 3;
const deepestZoom = 19;
const nearTileBudget = 2500;
const wholeTileBudget = 2600;

/** The zooms worth keeping of an area seen at `zoom`: those around it, then the overviews, while there is room. */
export function chooseOfflineZooms(zoom: number, countTiles: (zooms: readonly number[]) => number): number[] {
  const zooms: number[] = [];
  for (const near of [zoom, zoom - 1, zoom + 1, zoom - 2, zoom + 2]) {
    if (near < leastZoom || near > deepestZoom) continue;
    if (!zooms.length || countTiles([...zooms, near]) <= nearTileBudget) zooms.push(near);
  }
  for (let lower = Math.min(...zooms) - 1; lower >= leastZoom; lower -= 1) {
    if (countTiles([...zooms, lower]) > wholeTileBudget) break;
    zooms.push(lower);
  }
  return zooms.sort((a, b) => a - b);
}

export interface DownloadProgress {
  done: number;
  total: number;
}

/** Keeps satellite and terrain of an area on the device; answers what the user should read about it. */
export async function downloadOfflineSatellite(
  box: LonLatBox,
  zoom: number,
  onProgress: (progress: DownloadProgress) => void,
): Promise<string> {
  recordToolUsage('satellite', 'satellite_offline_tiles', 'download', {
    label: 'Baixar satelite offline',
    metadata: { zoom },
  });
  const zooms = chooseOfflineZooms(zoom, (chosen) => countTilesForArea(box, chosen));
  onProgress({ done: 0, total: countTilesForArea(box, zooms) });
  const failure = 'Não foi possível baixar os tiles de satélite agora.';
  try {
    const satellite = await prefetchTilesForArea(box, zooms, (done, total) => onProgress({ done, total }));
    if (satellite.ok === 0) return failure;
    const terrain = await prefetchTerrainTiles(box).catch(() => ({ ok: 0, fail: 1 }));
    const elevation = terrain.ok ? ` + ${terrain.ok} de elevação` : '';
    const failures = satellite.fail ? ` · ${satellite.fail} falharam` : '';
    const outcome = `Satélite offline: ${satellite.ok} tiles${elevation} salvos${failures}.`;
    return satellite.fail || terrain.fail
      ? `${outcome} Parte desta área ainda não abre sem internet: tente de novo com sinal melhor.`
      : `${outcome} O mapa e a elevação desta área já abrem sem internet.`;
  } catch {
    return failure;
  }
}
