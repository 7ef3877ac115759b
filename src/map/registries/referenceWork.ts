/*
 * Tests WMS overlays, and loads the basemap and the IBGE boundaries for the view the map has come
 * to rest at. The three builders share one reference state, and each merges its changes into its
 * own branch of it, so that they don't overwrite one another. The two loaders run through
 * `workAfterRest` and read the latest state when they start, then again once their answers are in.
 * An answer that comes after an abort or after the layer was switched off is dropped.
 */
import { askRegistries } from '../../registries/askRegistries';
import { basemapLayerStyles } from '../../registries/basemapStyles';
import type { WmsOverlayLayer } from '../../registries/wmsOverlays';
import { testWmsLayer } from '../../registries/wmsStatus';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import type { LatestState } from '../../ui/hooks/useLatestState';
import type { MapNotices } from '../useMapNotices';
import { workAfterRest } from '../view/afterRest';
import type { BasemapState, IbgeState, OverlayState, ReferenceState } from './useReferenceLayers';

const basemapDelayMs = 250;
/** After this time a part that could not be read is asked for again, even if the map isn't moved. */
const basemapRetryMs = 12_000;
const ibgeDelayMs = 500;

interface WorkTools extends Pick<LatestState<ReferenceState>, 'latest' | 'update'> {
  surface: Surface;
  tell: MapNotices['tell'];
  clear: MapNotices['clear'];
  isOffline: () => boolean;
}

/** How each kind of reference layer is changed, tested and loaded. */
export function buildReferenceWork(tools: WorkTools) {
  return { overlays: buildOverlays(tools), basemap: buildBasemap(tools), ibge: buildIbge(tools) };
}

function buildOverlays({ update }: WorkTools) {
  // `part` gets the overlays as they are at the moment of the update. A test that ends late thus
  // adds to what others wrote during its wait.
  const change = (part: (overlays: OverlayState) => Partial<OverlayState>) =>
    update((state) => ({ ...state, overlays: { ...state.overlays, ...part(state.overlays) } }));
  return {
    change,
    async test(layer: WmsOverlayLayer, signal: AbortSignal) {
      const answer = await testWmsLayer(layer, signal);
      // Spreading the former `status` keeps the answers of the other layers: this one replaces
      // just the entry under its own id.
      if (!signal.aborted) change(({ status }) => ({ status: { ...status, [layer.id]: answer } }));
    },
  };
}

function buildBasemap({ surface, latest, update, tell, clear, isOffline }: WorkTools) {
  const change = (basemap: Partial<BasemapState>) =>
    update((state) => ({ ...state, basemap: { ...state.basemap, ...basemap } }));

  const work = workAfterRest(basemapDelayMs, async (signal) => {
    if (!latest().basemap.isOn) return;
    const view = surface.resting();
    const offline = isOffline();
    // Styles that begin at a closer zoom aren't asked for. They also get no entry in the new map
    // below, so their former features go: with a `minZoom` of 10, a view at 9.5 drops them.
    const styles = basemapLayerStyles.filter(({ minZoom }) => view.zoom >= minZoom);
    // Each request catches its own failure and gives undefined. Otherwise one rejection would
    // discard the answers of all the others. The order stays that of `styles`, which the lookup by
    // index below relies on.
    const answers = await Promise.all(
      styles.map(({ id }) =>
        askRegistries('basemapInView', id, extentOf(view), { offline, signal }).catch(() => undefined),
      ),
    );
    if (signal.aborted || !latest().basemap.isOn) return;
    const former = latest().basemap.features;
    const features = new Map(
      styles.map(({ id }, index) => {
        const answer = answers[index];
        // What was read before stays when a new reading fails.
        const isRead = answer && (answer.state === 'complete' || answer.features.length > 0);
        // A complete answer without features empties the layer, since nothing is there. An
        // incomplete one without features keeps the former list, and an incomplete one with some
        // replaces it.
        return [id, (isRead ? answer.features : former.get(id)) ?? []];
      }),
    );
    // A single partial or failed answer is enough for a notice, even though its features are
    // shown. With no style at this zoom the list is empty, which counts as whole and clears the
    // notice.
    const isWhole = answers.every((answer) => answer?.state === 'complete');
    const failure = isWhole ? undefined : describeMissingBasemap(offline);
    change({ features, failure });
    if (!failure) return clear('basemap');
    tell('basemap', failure, { retry: offline ? undefined : work.schedule });
    if (offline) return;
    // Each run that fails online sets the next one, so this repeats until a reading is whole. An
    // abort cancels the timer, or a run that was given up would still start another.
    const again = setTimeout(work.schedule, basemapRetryMs);
    signal.addEventListener('abort', () => clearTimeout(again));
  });
  return { ...work, change };
}

function buildIbge({ surface, latest, update, isOffline }: WorkTools) {
  const change = (ibge: Partial<IbgeState>) =>
    update((state) => ({ ...state, ibge: { ...state.ibge, ...ibge } }));

  const work = workAfterRest(ibgeDelayMs, async (signal) => {
    if (!latest().ibge.active) return;
    // Only the status and message change here, so boundaries that were read earlier stay in the
    // state.
    if (isOffline()) {
      change({ status: 'error', message: 'Os limites do IBGE precisam de internet.' });
      return;
    }
    change({ status: 'loading', message: 'Carregando limites IBGE…' });
    const view = surface.resting();
    try {
      const answer = await askRegistries('ibgeInView', extentOf(view), view.zoom, { signal });
      if (signal.aborted || !latest().ibge.active) return;
      // The state gets an empty list when there are no municipalities, but the text gets the bare
      // count: undefined means too far away, 0 means that none were found.
      change({
        states: answer.states,
        municipalities: answer.municipalities ?? [],
        ...describeIbge(answer.municipalities?.length),
      });
    } catch {
      // A request that rejects after an abort, or after the layer was switched off, must not show
      // an error.
      if (signal.aborted || !latest().ibge.active) return;
      change({ status: 'error', message: 'IBGE indisponível no momento.' });
    }
  });
  return { ...work, change };
}

const describeMissingBasemap = (offline: boolean) =>
  offline
    ? 'Sem internet, o mapa base aparece só onde há um pacote baixado.'
    : 'Não foi possível ler todo o mapa base desta área.';

/** The count is undefined when the map is too far away for municipalities. */
function describeIbge(municipalityCount: number | undefined): Pick<IbgeState, 'status' | 'message'> {
  // This must come first: `undefined > 0` is false, so a distant view would otherwise be reported
  // as empty.
  if (municipalityCount === undefined) {
    return { status: 'ready', message: 'Limites estaduais — aproxime para ver os municípios.' };
  }
  return municipalityCount > 0
    ? { status: 'ready', message: 'Camada IBGE ativa — limites municipais e estaduais.' }
    : { status: 'empty', message: 'Nenhum limite municipal encontrado nesta área.' };
}
