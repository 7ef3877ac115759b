/*
 * Runs decodeDwg and extractDwgDrawing on one fixture, first with two bits changed so that a side
 * becomes curved, then on a series of damaged copies. Each test reads the fixture anew, since the
 * first one writes into its bytes. The decoder is loaded once and serves every decode here.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { damagedCopies, findResultFault } from '../damagedCopies.testkit';
import { extractDwgDrawing } from './dwgDrawing';
import { parseDwgDrawing } from './dwgImporter';
import { decodeDwg } from './dwgWorker';

const readFixture = () =>
  new Uint8Array(readFileSync(new URL('../fixtures/perimeter-r2000.dwg', import.meta.url)));

test('an older outline keeps its curved sides', async () => {
  const bytes = readFixture();
  // Two bits stand for the first vertex's bulge: "10" is 0, "01" is 1.
  const bulgeAt = 13_726;
  // Bits count from the high end of a byte: 13726 is bit 6 of byte 1715, so the mask is shifted by
  // 0 and flips the two lowest bits, "10" to "01".
  const byteAt = Math.floor(bulgeAt / 8);
  bytes[byteAt]! ^= 0b11 << (6 - (bulgeAt % 8));
  const { polylines } = extractDwgDrawing((await decodeDwg(bytes)).database);
  const outline = polylines.find(({ vertices }) => vertices[0]?.x === 612_500);
  expect(outline?.vertices.map(({ bulge }) => bulge)).toEqual([1, undefined, undefined]);
});

test('damaged copies fail, keep every point or are marked as incomplete', async () => {
  const bytes = readFixture();
  const outcomes = { refused: 0, incomplete: 0, whole: 0 };
  for (const copy of damagedCopies(bytes, 60, 1)) {
    const decoded = await decodeDwg(copy.bytes).catch(() => undefined);
    if (!decoded) outcomes.refused++;
    else if (decoded.incomplete) outcomes.incomplete++;
    else {
      const result = parseDwgDrawing(extractDwgDrawing(decoded.database));
      expect(findResultFault(result), copy.label).toBeUndefined();
      expect(result.points, copy.label).toHaveLength(5);
      outcomes.whole++;
    }
  }
  // These floors keep the loop from passing when hardly any copy was refused or marked.
  expect(outcomes.refused).toBeGreaterThan(10);
  expect(outcomes.incomplete).toBeGreaterThan(10);
});
