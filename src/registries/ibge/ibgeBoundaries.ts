import { isFinitePosition, isRecord } from '../../core/checks';
import { featureBox, featureContainsPoint } from '../../core/earth/featureGeometry';
import { bboxesOverlap } from '../../core/earth/lonLatBox';
import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { ibgeStates } from '../../core/ibgeStates';
import type { LonLat, LonLatBox } from '../../core/records';

/** The political boundary of a state or municipality. Never a property. */
export interface IbgeBoundary {
  /** Two digits for a state, seven for a municipality. */
  code: string;
  type: 'state' | 'municipality';
  uf?: string;
  name?: string;
  geometry: FeatureGeometry;
  bbox: LonLatBox;
}

export const ibgeBoundaryColor = '#a78bfa';

/** The boundaries of a GeoJSON answer, without names. What can't be read is left out. */
export function parseIbgeBoundaries(content: unknown, type: IbgeBoundary['type']): IbgeBoundary[] {
  const features = isRecord(content) && content.type === 'FeatureCollection' ? content.features : undefined;
  if (!Array.isArray(features)) return [];
  return features.filter(isRecord).flatMap(({ properties, geometry: given }) => {
    const attributes = isRecord(properties) ? properties : {};
    const code = attributes.codarea ?? attributes.CD_MUN ?? attributes.codigo;
    const geometry = parseIbgeGeometry(given);
    if (code == null || !geometry) return [];
    return [
      { code: String(code), type, uf: ufOfIbgeCode(String(code)), geometry, bbox: featureBox(geometry) },
    ];
  });
}

function parseIbgeGeometry(geometry: unknown): FeatureGeometry | undefined {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return undefined;
  if (geometry.type === 'Polygon') {
    const coordinates = parsePolygon(geometry.coordinates);
    return coordinates.length > 0 ? { type: 'Polygon', coordinates } : undefined;
  }
  if (geometry.type !== 'MultiPolygon') return undefined;
  const coordinates = geometry.coordinates.map(parsePolygon).filter((rings) => rings.length > 0);
  return coordinates.length > 0 ? { type: 'MultiPolygon', coordinates } : undefined;
}

/** The rings that can be read. A polygon whose outer ring can't be has none: a hole is no outline. */
function parsePolygon(value: unknown): LonLatRing[] {
  const rings = Array.isArray(value) ? value.map(parseIbgeRing) : [];
  return rings[0] ? rings.filter((ring) => ring !== undefined) : [];
}

function parseIbgeRing(value: unknown): LonLatRing | undefined {
  if (!Array.isArray(value) || value.length < 3) return undefined;
  return value.every(isFinitePosition) ? value.map(([lon, lat]): LonLat => [lon, lat]) : undefined;
}

function ufOfIbgeCode(code: string): string | undefined {
  return ibgeStates[code.slice(0, 2)]?.sigla;
}

/** Codes of the states whose box meets the view. */
export function ibgeStatesInBbox(states: readonly IbgeBoundary[], view: LonLatBox): string[] {
  return states.filter(({ bbox }) => bboxesOverlap(bbox, view)).map(({ code }) => code);
}

/** The innermost: some municipalities lie wholly within another one (Ladário in Corumbá). */
export function findIbgeBoundaryAt(
  boundaries: readonly IbgeBoundary[],
  lon: number,
  lat: number,
): IbgeBoundary | undefined {
  const extentOf = ({ geometry }: IbgeBoundary) => {
    const [west, south, east, north] = featureBox(geometry);
    return (east - west) * (north - south);
  };
  return boundaries
    .filter((boundary) => featureContainsPoint(lon, lat, boundary))
    .sort((a, b) => extentOf(a) - extentOf(b))[0];
}
