/*
 * Checks that a failure to load the file-reading module ends as a 'selection' notice, not as a
 * rejected read.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useFileImport } from './useFileImport';

vi.mock('./readMapFile', () => ({
  // Throws on access, which falls inside the try of run, so its catch answers.
  get readMapFile() {
    throw new TypeError('Failed to fetch dynamically imported module');
  },
}));

test('says so when the code that reads files can’t be loaded', async () => {
  const shown = new Map<string, string>();
  const notices = {
    shown: {},
    tell: (kind: string, text: string) => void shown.set(kind, text),
    clear: (kind: string) => void shown.delete(kind),
  };
  const groups = { notices } as unknown as Parameters<typeof useFileImport>[0];
  const { result } = await renderHook(() => useFileImport(groups));
  await result.current.read(new File([], 'lotes.kml'));
  // Comparing the whole map also proves that 'lookup' was cleared again.
  expect([...shown]).toEqual([
    ['selection', 'Não foi possível abrir "lotes.kml". Tente de novo com internet.'],
  ]);
});
