/*
 * Prints a plain text panel from the resting view and the registries' state: zoom limits, extent,
 * load counters and the number of features held. It only reads; the counters are written by the
 * parcel loader.
 */
import { findPublicLayer, maxFeaturesInView, staticLayerCatalog } from '../../registries/publicLayers';
import { useRestingView } from '../../surface/useSurfaceView';
import { extentOf } from '../../surface/view';
import type { SheetProps } from '../groups';
import styles from './SigefDebugOverlay.module.css';
import { previewLimit, renderLevelForZoom } from './shownParcels';

/**
 * An id that isn't in the catalogue gives undefined, and the panel prints that word.
 */
const leastZoomOf = (layerId: string) => findPublicLayer(layerId)?.minZoom;
const degrees = (value: number) => value.toFixed(6);

/** Shows the support what the map has loaded of the SIGEF layers, and how it draws them. */
export function SigefDebugOverlay({ map: { surface, registries } }: SheetProps) {
  const view = useRestingView(surface);
  const { zoom, lat, lon, width, height } = view;
  const [west, south, east, north] = extentOf(view).map(degrees);
  // The loader changes these only while sigefDebugEnabled is set. A load raises seq when it starts
  // and copies it to accepted when it ends, so the two differ during a load.
  const { seq, accepted, inFlight, abortedPrev, raw, visible, deduped } = registries.counters;
  const { on, features } = registries;
  const sigef = staticLayerCatalog
    .filter(({ base, id }) => base === 'sigef' && on.has(id))
    .map(({ id }) => id);
  // Counts what the state holds, which may come from an earlier load: a failed one leaves the
  // former features in place.
  const held = sigef.reduce((sum, id) => sum + (features.get(id)?.length ?? 0), 0);
  // Decides which limit is printed: previewLimit for 'preview', otherwise maxFeaturesInView.
  const level = renderLevelForZoom(zoom);
  const lines = [
    `zoom: ${zoom} · sigefMin: ${leastZoomOf('sigef-parcela')} · carMin: ${leastZoomOf('car-area-imovel')}`,
    `renderMode: ${level} · renderLimit: ${level === 'preview' ? previewLimit : maxFeaturesInView}`,
    `center: ${degrees(lat)}, ${degrees(lon)}`,
    `viewBbox: ${west},${south} → ${east},${north}`,
    `sigefActive: [${sigef.join(', ') || '—'}]`,
    `fetchSeq: ${seq} · lastAccepted: ${accepted}`,
    `inFlight: ${inFlight} · abortedPrev: ${abortedPrev}`,
    `raw: ${raw} · visible: ${visible} · deduped: ${deduped}`,
    `sigefLoaded(state): ${held} · carLoaded: ${features.get('car-area-imovel')?.length ?? 0}`,
    `overlayKey: ${zoom}:${degrees(lat)}:${degrees(lon)}:${width}:${height}`,
    'overlay fora do transform: SIM',
  ];
  return <pre className={styles.panel}>{['SIGEF DEBUG', ...lines].join('\n')}</pre>;
}
