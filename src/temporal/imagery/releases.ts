import type { TileSource } from '../../platform/satelliteSource';
import { serviceUrl } from '../../platform/settings';

/**
 * One dated version of the satellite picture: a release of the Wayback archive, or the Landsat mosaic of a year. What
 * is said of the scene (date, provider, resolution …) holds for one place.
 */
export interface WaybackRelease {
  itemId: string;
  /** Minus the year for a Landsat mosaic. */
  releaseNumber: number;
  layerIdentifier: string;
  /** YYYY-MM-DD, when the archive published it. */
  releaseDate: string;
  /** With the placeholders {level} or {z}, {row} or {y}, {col} or {x}. */
  tileUrlTemplate: string;
  attribution: string;
  /** YYYY-MM-DD, when the ground looked like this. */
  acquisitionDate?: string;
  provider?: string;
  source?: string;
  resolutionM?: number;
  accuracyM?: number;
  maxNativeZoom?: number;
}

/** What the archive knows of the scene at a place. */
export interface ReleaseMetadata {
  /** Milliseconds since 1970. */
  date?: number;
  provider?: string;
  source?: string;
  resolution?: number;
  accuracy?: number;
}

export const defaultAttribution = 'Powered by Esri';

export function isoDateFromMillis(millis: unknown): string | undefined {
  if (typeof millis !== 'number' || !(millis > 0)) return undefined;
  const date = new Date(millis);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString().slice(0, 10);
}

const trimmedOrAbsent = (text: unknown) => (typeof text === 'string' && text.trim()) || undefined;
const finiteOrAbsent = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;

/** The release as it is at another place; nothing of the former one's scene stays. */
export function applyReleaseMetadata(release: WaybackRelease, metadata: ReleaseMetadata): WaybackRelease {
  const { acquisitionDate, provider, source, resolutionM, accuracyM, ...rest } = release;
  const scene = {
    acquisitionDate: isoDateFromMillis(metadata.date),
    provider: trimmedOrAbsent(metadata.provider),
    source: trimmedOrAbsent(metadata.source),
    resolutionM: finiteOrAbsent(metadata.resolution),
    accuracyM: finiteOrAbsent(metadata.accuracy),
  };
  return { ...rest, ...Object.fromEntries(Object.entries(scene).filter(([, value]) => value !== undefined)) };
}

export function hasReleaseMetadata(release: WaybackRelease): boolean {
  return listMetadata(release).some((value) => value !== undefined);
}

const listMetadata = ({ acquisitionDate, provider, source, resolutionM, accuracyM }: WaybackRelease) => [
  acquisitionDate,
  provider,
  source,
  resolutionM,
  accuracyM,
];

/** Equal for two places exactly when they show the same scene. */
export function releaseMetadataSignature(release: WaybackRelease): string {
  return JSON.stringify(listMetadata(release).map((value) => value ?? null));
}

export const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Since when the ground looks like this, as far as it is known. */
export const dateOfRelease = ({ acquisitionDate, releaseDate }: WaybackRelease) =>
  acquisitionDate || releaseDate;

/** The year that it shows; none while only its publication is known. */
export function yearOfPicture(release: WaybackRelease): number | undefined {
  const date = isLandsatRelease(release) ? dateOfRelease(release) : release.acquisitionDate;
  return date ? Number(date.slice(0, 4)) : undefined;
}

/** Releases whose scene is dated come first. */
export function sortReleasesNewestFirst(releases: readonly WaybackRelease[]): WaybackRelease[] {
  return releases.toSorted(
    (a, b) =>
      compareTexts(b.acquisitionDate ?? '', a.acquisitionDate ?? '') ||
      compareTexts(b.releaseDate, a.releaseDate) ||
      b.releaseNumber - a.releaseNumber,
  );
}

/** Each release once, the latest picture first. */
export function mergeReleases(releases: readonly WaybackRelease[]): WaybackRelease[] {
  const byNumber = new Map<number, WaybackRelease>();
  for (const release of releases) {
    if (!byNumber.has(release.releaseNumber)) byNumber.set(release.releaseNumber, release);
  }
  return [...byNumber.values()].sort(
    (a, b) => compareTexts(dateOfRelease(b), dateOfRelease(a)) || b.releaseNumber - a.releaseNumber,
  );
}

/** Years with a mosaic from the time before the archive. */
export const landsatYears = [1983, 1984, 1985, 1988, 1989, 1990, 1998, 1999, 2000] as const;

const landsatLayer = 'Landsat_WELD_CorrectedReflectance_TrueColor_Global_Annual';

export function landsatRelease(year: number): WaybackRelease {
  const date = `${year}-12-01`;
  const path = `/wmts/epsg3857/best/${landsatLayer}/default/${date}/GoogleMapsCompatible_Level12/{z}/{y}/{x}.jpeg`;
  return {
    itemId: `gibs-weld-${year}`,
    releaseNumber: -year,
    layerIdentifier: landsatLayer,
    releaseDate: date,
    acquisitionDate: date,
    tileUrlTemplate: serviceUrl('gibs', path),
    attribution: 'NASA EOSDIS GIBS · Landsat WELD',
    provider: 'NASA EOSDIS GIBS',
    source: 'Landsat WELD',
    resolutionM: 30,
    maxNativeZoom: 12,
  };
}

export const landsatReleases = (): WaybackRelease[] => landsatYears.map(landsatRelease);

export function isLandsatRelease({ releaseNumber }: WaybackRelease): boolean {
  return releaseNumber < 0;
}

export function fillReleaseTileTemplate(template: string, zoom: number, row: number, column: number): string {
  return template
    .replace(/\{(?:level|z)\}/g, String(zoom))
    .replace(/\{(?:row|y)\}/g, String(row))
    .replace(/\{(?:col|x)\}/g, String(column));
}

/** What the map draws. The same record for the same release, so that a picture on the screen stays as it is. */
export function releaseTileSource(release: WaybackRelease): TileSource {
  let source = sources.get(release);
  if (!source) {
    source = isLandsatRelease(release) ? landsatTileSource(release) : waybackTileSource(release);
    sources.set(release, source);
  }
  return source;
}

const sources = new WeakMap<WaybackRelease, TileSource>();

const tileUrlOf =
  ({ tileUrlTemplate }: WaybackRelease) =>
  (zoom: number, row: number, column: number) =>
    fillReleaseTileTemplate(tileUrlTemplate, zoom, row, column);

export function waybackTileSource(release: WaybackRelease): TileSource {
  const { releaseNumber, itemId, attribution } = release;
  return {
    id: `esri-wayback-${releaseNumber}-${itemId}`,
    label: `Esri Wayback · ${dateOfRelease(release)}`,
    attribution,
    persistentCache: false,
    tileUrl: tileUrlOf(release),
  };
}

/** Its tiles stay on the device, and end long before the view does. */
export function landsatTileSource(release: WaybackRelease): TileSource {
  const year = dateOfRelease(release).slice(0, 4);
  return {
    id: `gibs-weld-${year}`,
    label: `Landsat (NASA GIBS) · ${year}`,
    attribution: release.attribution,
    persistentCache: true,
    maxNativeZoom: 12,
    tileUrl: tileUrlOf(release),
  };
}
