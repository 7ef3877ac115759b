/*
 * Checks the order, the limit and the merging of recent places against a storage in memory.
 */
import { expect, test, vi } from 'vitest';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import { loadRecentPlaces, saveRecentPlace } from './recentPlaces';

test('the last five places are kept, each once, and streets of one name in two towns are two', () => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  const save = (label: string, sublabel: string) =>
    saveRecentPlace({ label, sublabel, lat: -25, lon: -49, zoom: 17, source: 'geocode' });
  const street = 'Rua Sete de Setembro, Centro';
  // Saving Curitiba again moves it to the front instead of adding a third entry.
  for (const town of ['Curitiba', 'Blumenau', 'Curitiba']) save(street, town);
  expect(loadRecentPlaces().map(({ sublabel }) => sublabel)).toEqual(['Curitiba', 'Blumenau']);
  // Four more make six, so Blumenau, the oldest, falls out.
  for (const label of ['A', 'B', 'C', 'D']) save(label, '');
  expect(loadRecentPlaces().map(({ label }) => label)).toEqual(['D', 'C', 'B', 'A', street]);
});
