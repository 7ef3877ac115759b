import type { TileSource } from '../../../platform/tiles/satelliteSource';
import { dateOfRelease, finestLandsatZoom, isLandsatRelease, type WaybackRelease } from './releases';

/** Where the tiles of an old picture are. */

export function fillReleaseTileTemplate(template: string, zoom: number, row: number, column: number): string {
  return template
    .replace(/\{(?:level|z)\}/g, String(zoom))
    .replace(/\{(?:row|y)\}/g, String(row))
    .replace(/\{(?:col|x)\}/g, String(column));
}

const sources = new WeakMap<WaybackRelease, TileSource>();

/** The tiles of a release. The same release always gives the same record, so that the map doesn't draw it again. */
export function releaseTileSource(release: WaybackRelease): TileSource {
  let source = sources.get(release);
  if (!source) {
    source = isLandsatRelease(release) ? landsatTileSource(release) : waybackTileSource(release);
    sources.set(release, source);
  }
  return source;
}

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

const tileUrlOf =
  ({ tileUrlTemplate }: WaybackRelease) =>
  (zoom: number, row: number, column: number) =>
    fillReleaseTileTemplate(tileUrlTemplate, zoom, row, column);

/** Landsat tiles are kept on the device. */
export function landsatTileSource(release: WaybackRelease): TileSource {
  const year = dateOfRelease(release).slice(0, 4);
  return {
    id: `gibs-weld-${year}`,
    label: `Landsat (NASA GIBS) · ${year}`,
    attribution: release.attribution,
    persistentCache: true,
    maxNativeZoom: finestLandsatZoom,
    tileUrl: tileUrlOf(release),
  };
}
