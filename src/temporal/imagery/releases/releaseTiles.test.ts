/*
 * Checks how addresses of tiles are filled in, first from a bare template and then through the
 * sources made for an archive release and for a Landsat mosaic.
 */
import { expect, test } from 'vitest';
import { testRelease } from '../timeline.testkit';
import { landsatRelease } from './releases';
import { fillReleaseTileTemplate, releaseTileSource } from './releaseTiles';

test('draws both archives from their own addresses', () => {
  expect(fillReleaseTileTemplate('{z}/{y}/{x}', 7, 5, 3)).toBe('7/5/3');
  const release = { ...testRelease(20), tileUrlTemplate: 'https://tiles/tile/7/{level}/{row}/{col}' };
  expect(releaseTileSource(release).tileUrl(9, 4, 2)).toBe('https://tiles/tile/7/9/4/2');
  // The release number here is -1998, and being below zero is what selects the Landsat source.
  const mosaic = releaseTileSource(landsatRelease(1998));
  expect(mosaic).toMatchObject({ id: 'gibs-weld-1998', persistentCache: true, maxNativeZoom: 12 });
  expect(mosaic.tileUrl(9, 4, 2)).toMatch(/1998-12-01\/GoogleMapsCompatible_Level12\/9\/4\/2\.jpeg$/);
});
