/*
 * Checks label placement on elliptical rings, sparse and crowded, and on two points whose long
 * names differ only at the end.
 */
import { expect, test } from 'vitest';
import { placeLabels } from './placeLabels';

function ring(count: number) {
  const points = Array.from({ length: count }, (_, index) => ({
    name: `P${index + 1}`,
    x: 160 + 100 * Math.cos((index / count) * 2 * Math.PI),
    y: 125 + 70 * Math.sin((index / count) * 2 * Math.PI),
  }));
  return placeLabels({
    frame: { width: 320, height: 250 },
    points,
    sides: points.map(() => ['100.00 m', 'Az 359°59\'59"']),
  });
}

test('a small ring keeps all its labels; a crowded one drops those that would cover others', () => {
  // Five names and five side texts.
  expect(ring(5)).toHaveLength(10);
  const crowded = ring(60);
  expect(crowded.length).toBeGreaterThan(10);
  for (const a of crowded) {
    // Even the shortest name is 10.8 units wide, so labels with centres this close must stand at
    // least one line of 10 units apart.
    const covering = crowded.filter((b) => b !== a && Math.abs(a.y - b.y) < 8 && Math.abs(a.x - b.x) < 10);
    expect(covering).toEqual([]);
  }
});

test('long names of neighbours are told apart', () => {
  const points = ['Fazenda Boa Vista-1', 'Fazenda Boa Vista-2'].map((name, index) => ({
    name,
    x: 160,
    y: 60 + 90 * index,
  }));
  const labels = placeLabels({ frame: { width: 320, height: 250 }, points });
  // Nine characters, the ellipsis and the last six.
  expect(labels.map(({ lines }) => lines[0])).toEqual(['Fazenda B…ista-1', 'Fazenda B…ista-2']);
});
