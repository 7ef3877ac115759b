import { formatDecimal } from '../../core/format';
import { computeNiceStep } from '../../core/niceStep';
import { computeMetresPerPixel } from '../../core/webMercator';
import { listLayerAttributions } from '../../registries/layerAttributions';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { MapGroups } from '../groups';
import { mapWmsSources } from '../registries/useWmsOverlays';
import styles from './GroundLine.module.css';

/** The line at the ground's foot: its scale, and whose pictures and data are seen. */
export function GroundLine({ map, isAside }: { map: MapGroups; isAside: boolean }) {
  return (
    <div className={`${styles.line} ${isAside ? styles.aside : ''}`} data-map-control>
      <ScaleBar surface={map.surface} />
      <small>{listAttributions(map)}</small>
    </div>
  );
}

/** The bar is about this long: exactly as long as a round number of metres. */
const scaleBarPx = 80;

function ScaleBar({ surface }: { surface: Surface }) {
  const { lat, zoom } = useRestingView(surface);
  const metresPerPixel = computeMetresPerPixel(lat, zoom);
  const lengthM = computeNiceStep(scaleBarPx * metresPerPixel);
  return (
    <div className={styles.scale} style={{ width: lengthM / metresPerPixel }}>
      {lengthM >= 1000 ? `${formatDecimal(lengthM / 1000, 0)} km` : `${lengthM} m`}
    </div>
  );
}

/** Who made what is seen: the picture and whatever lies over it. */
function listAttributions({ reference, imagery }: MapGroups): string {
  const { overlays, basemap, ibge } = reference;
  const ofLayers = listLayerAttributions({
    layers: mapWmsSources,
    visibility: overlays.visibility,
    hasBoundaries: ibge.active,
    hasBasemap: basemap.isOn && basemap.isAvailable,
  });
  return [imagery.attribution, ...ofLayers].join(' · ');
}
