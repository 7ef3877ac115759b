import { toIsoDay } from '../../../core/dates';
import { isFiniteNumber } from '../../../core/numbers';
import { serviceUrl } from '../../../platform/settings';
import { trimmedTextOrNone } from '../../../registries/attributes';

/** What a picture shows at one place; it may be put together of other scenes elsewhere. */
interface ReleaseScene {
  /** YYYY-MM-DD, when the ground looked like this. */
  acquisitionDate?: string;
  provider?: string;
  source?: string;
  resolutionM?: number;
  accuracyM?: number;
}

/** One dated version of the satellite picture: a release of the Wayback archive, or the Landsat mosaic of a year. */
export interface WaybackRelease extends ReleaseScene {
  itemId: string;
  /** For a Landsat mosaic the negative year. */
  releaseNumber: number;
  layerIdentifier: string;
  /** YYYY-MM-DD, when the archive published it. */
  releaseDate: string;
  /** An address with the placeholders {level} or {z}, {row} or {y}, {col} or {x}. */
  tileUrlTemplate: string;
  attribution: string;
}

/** What the archive answers on the scene at a place: a time in milliseconds, texts and lengths in metres, unchecked. */
export type ReleaseMetadata = Partial<
  Record<'date' | 'provider' | 'source' | 'resolution' | 'accuracy', unknown>
>;

export const defaultAttribution = 'Powered by Esri';

export function isoDateFromMillis(millis: unknown): string | undefined {
  if (typeof millis !== 'number' || !(millis > 0)) return undefined;
  const date = new Date(millis);
  return Number.isNaN(date.getTime()) ? undefined : toIsoDay(date);
}

const finiteOrAbsent = (value: unknown) => (isFiniteNumber(value) ? value : undefined);

/** The release with the scene of another place; all details of the former place are dropped. */
export function applyReleaseMetadata(release: WaybackRelease, metadata: ReleaseMetadata): WaybackRelease {
  const { acquisitionDate, provider, source, resolutionM, accuracyM, ...rest } = release;
  const scene = {
    acquisitionDate: isoDateFromMillis(metadata.date),
    provider: trimmedTextOrNone(metadata.provider),
    source: trimmedTextOrNone(metadata.source),
    resolutionM: finiteOrAbsent(metadata.resolution),
    accuracyM: finiteOrAbsent(metadata.accuracy),
  };
  return { ...rest, ...Object.fromEntries(Object.entries(scene).filter(([, value]) => value !== undefined)) };
}

export const sceneOfRelease = ({
  acquisitionDate,
  provider,
  source,
  resolutionM,
  accuracyM,
}: WaybackRelease): ReleaseScene => ({
  acquisitionDate,
  provider,
  source,
  resolutionM,
  accuracyM,
});

export function hasReleaseMetadata(release: WaybackRelease): boolean {
  return Object.values(sceneOfRelease(release)).some((value) => value !== undefined);
}

/** A text that is equal for two places only if they show the same scene. */
export function releaseMetadataSignature(release: WaybackRelease): string {
  return JSON.stringify(Object.values(sceneOfRelease(release)).map((value) => value ?? null));
}

/** The date when the picture was taken, or when it was published if that is all that is known. */
export const dateOfRelease = ({ acquisitionDate, releaseDate }: WaybackRelease) =>
  acquisitionDate || releaseDate;

/** The year that a picture shows; undefined while only its publication date is known. */
export function yearOfPicture(release: WaybackRelease): number | undefined {
  const date = isLandsatRelease(release) ? dateOfRelease(release) : release.acquisitionDate;
  return date ? Number(date.slice(0, 4)) : undefined;
}

/** Whether it is a mosaic of a whole year, from before the archive. */
export function isLandsatRelease({ releaseNumber }: WaybackRelease): boolean {
  return releaseNumber < 0;
}

/** The years before the archive for which there is a Landsat mosaic. */
export const landsatYears = [1983, 1984, 1985, 1988, 1989, 1990, 1998, 1999, 2000] as const;
export const firstLandsatYear = Math.min(...landsatYears);
export const lastLandsatYear = Math.max(...landsatYears);

/** There are no finer tiles of a mosaic. */
export const finestLandsatZoom = 12;
const landsatLayer = 'Landsat_WELD_CorrectedReflectance_TrueColor_Global_Annual';

export function landsatRelease(year: number): WaybackRelease {
  const date = `${year}-12-01`;
  const path = `/wmts/epsg3857/best/${landsatLayer}/default/${date}/GoogleMapsCompatible_Level${finestLandsatZoom}/{z}/{y}/{x}.jpeg`;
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
  };
}

export const landsatReleases = (): WaybackRelease[] => landsatYears.map(landsatRelease);
