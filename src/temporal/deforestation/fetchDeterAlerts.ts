import { isRecord } from '../../core/checks';
import { bboxesOverlap } from '../../core/earth/lonLatBox';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { polygonBbox } from '../../core/geometry/polygonRings';
import { dropRepeated } from '../../core/lists';
import type { LonLatBox } from '../../core/records';
import { limitTime } from '../../platform/network/limitTime';
import { serviceUrl } from '../../platform/settings';
import { readIsoDay } from '../isoDays';
import { firstNonEmptyProperty } from '../reportParts/reportProperty';
import { type DeterFeature, deterCategory } from './deterAlerts';

/** The services of the Amazon and of the Cerrado. */
export const deterWfsSources = [
  { path: '/geoserver/deter-amz/ows', layer: 'deter-amz:deter_amz' },
  { path: '/geoserver/deter-cerrado-nb/ows', layer: 'deter-cerrado-nb:deter_cerrado' },
] as const;

export const deterRequestTimeoutMs = 12_000;
export const deterMaxFeatures = 3000;

interface DeterAnswer {
  features: DeterFeature[];
  /** Whether both services answered completely: the property may lie in the area of either. */
  ok: boolean;
  biomesOk: number;
}

export async function fetchDeterAlerts(box: LonLatBox, signal?: AbortSignal): Promise<DeterAnswer> {
  const answers = await Promise.all(deterWfsSources.map((source) => fetchDeterBiome(source, box, signal)));
  const answered = answers.filter((answer) => answer !== null);
  return {
    features: dropRepeated(answered.flatMap(({ alerts }) => alerts)),
    ok: answered.length === deterWfsSources.length && answered.every(({ isWhole }) => isWhole),
    biomesOk: answered.length,
  };
}

interface DeterBiomeAnswer {
  alerts: DeterFeature[];
  /** There are no others in the box. */
  isWhole: boolean;
}

/** Null when the service did not answer. */
async function fetchDeterBiome(
  { path, layer }: (typeof deterWfsSources)[number],
  box: LonLatBox,
  signal: AbortSignal | undefined,
): Promise<DeterBiomeAnswer | null> {
  const query = new URLSearchParams({
    service: 'WFS',
    version: '1.0.0',
    request: 'GetFeature',
    typeName: layer,
    outputFormat: 'application/json',
    srsName: 'EPSG:4326',
    maxFeatures: String(deterMaxFeatures),
    bbox: `${box.join(',')},EPSG:4326`,
  });
  try {
    const response = await fetch(`${serviceUrl('inpe', path)}?${query}`, {
      signal: limitTime(deterRequestTimeoutMs, signal),
    });
    return response.ok ? readDeterAnswer(await response.json(), box) : null;
  } catch {
    return null;
  }
}

/** Null for an answer that is no list of alerts. */
function readDeterAnswer(answer: unknown, box: LonLatBox): DeterBiomeAnswer | null {
  if (!isRecord(answer) || !Array.isArray(answer.features)) return null;
  const { features, totalFeatures } = answer;
  const alerts = features.flatMap((feature) => {
    const alert = parseDeterFeature(feature);
    return alert && liesAround(alert, box) ? alert : [];
  });
  // An alert without a readable place, or with one outside the box, may really lie on the property.
  const isWhole =
    alerts.length === features.length &&
    features.length < deterMaxFeatures &&
    !(Number(totalFeatures) > features.length);
  return { alerts, isWhole };
}

/** A service may round the box that it is asked for by this much. */
const roundingDeg = 0.001;

function liesAround({ geometry }: DeterFeature, [west, south, east, north]: LonLatBox): boolean {
  const place = polygonBbox(geometry);
  return (
    place !== null &&
    bboxesOverlap(place, [west - roundingDeg, south - roundingDeg, east + roundingDeg, north + roundingDeg])
  );
}

export function parseDeterFeature(feature: unknown): DeterFeature | null {
  if (!isRecord(feature) || !isRecord(feature.geometry)) return null;
  const { type } = feature.geometry;
  if (type !== 'Polygon' && type !== 'MultiPolygon') return null;
  const properties = isRecord(feature.properties) ? feature.properties : {};
  const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
  const classname = read('classname', 'CLASSNAME');
  return {
    geometry: feature.geometry as unknown as FeatureGeometry,
    classname,
    category: deterCategory(classname),
    viewDate: readIsoDay(read('view_date', 'VIEW_DATE')),
    municipality: read('municipality'),
    uf: read('uf').toUpperCase(),
    satellite: read('satellite'),
  };
}
