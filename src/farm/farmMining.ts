import type { FeatureGeometry } from '../core/earth/publicFeature';
import { mayUseNetwork } from '../platform/network/fieldMode';
import { isEmbargo } from '../registries/search/searchHits';
import type { Asking, DossierFetchResult } from './dossierCache';
import { isSameBox, knownOutline, outlineOrBox, simplifyOutline } from './farmOutline';
import { geometryBbox, type WatchedFarm } from './farmRecords';
import { fetchMiningProcesses, type MiningProcess } from './sources/mining';
import { saveFarmOutline } from './watchlist';

/**
 * The mining processes on a watched farm. Where nobody knows its outline any more they are those of the box around it,
 * and marked so.
 */
export async function fetchFarmMining(
  watched: WatchedFarm,
  asking?: Asking,
): Promise<DossierFetchResult<MiningProcess[]> | null> {
  const outline = knownOutline(watched) ?? (await recoverOutline(watched));
  const answer = await fetchMiningProcesses(outline ?? outlineOrBox(watched), asking);
  if (!answer || outline) return answer;
  return { ...answer, data: answer.data.map((process) => ({ ...process, emVolta: true })) };
}

/** Older records kept only some points of a long outline: its registry has them all. */
async function recoverOutline({ id, codigo, bbox }: WatchedFarm): Promise<FeatureGeometry | undefined> {
  if (!codigo) return undefined;
  const { askRegistries } = await import('../registries/askRegistries');
  const options = { offline: !mayUseNetwork() };
  const { items } = await askRegistries('search', codigo, 'all', options);
  for (const hit of items) {
    if (isEmbargo(hit)) continue;
    const geometry = (await askRegistries('resolveHit', hit, options))?.geometry;
    const box = geometry && geometryBbox(geometry);
    // Parcels of one registration share its code.
    if (!box || !isSameBox(box, bbox)) continue;
    const outline = simplifyOutline(geometry);
    saveFarmOutline(id, outline);
    return outline;
  }
  return undefined;
}
