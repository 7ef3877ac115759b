/*
 * Saves and reloads drawings through a `localStorage` held in memory, including damaged content
 * and a store that is nearly full.
 */
import { expect, test, vi } from 'vitest';
import { writeText } from '../../platform/store/keyValueStore';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import { buildImportedFeature } from '../../registries/imported/importedLayers';
import { forgetDrawingDraft, loadDrawingDraft, loadTakenFrom, saveDrawingDraft } from './drawingDraft';

test('a drawing comes back as it was left, whatever else lies in the store', () => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  const drawing = [
    { source: 'measured' as const, h: 412.5, lat: -15.1, lon: -48, name: 'M1', zone: '22S' },
    { lat: -15.2, lon: -48 },
  ];
  saveDrawingDraft(drawing);
  expect(loadDrawingDraft()).toEqual(drawing);
  // One corner fewer makes it another drawing, so the stored one must survive.
  forgetDrawingDraft(drawing.slice(1));
  expect(loadDrawingDraft()).toEqual(drawing);
  forgetDrawingDraft(drawing);
  expect(loadDrawingDraft()).toEqual([]);
  // Written past `saveDrawingDraft`: null is no record and "1" is no number, so both entries go,
  // while the third loses only its invalid name.
  writeText(
    'velunor:map:drawing:v1:local',
    '[null, {"lat": "1", "lon": 2}, {"lat": 3, "lon": 4, "name": 5}]',
  );
  expect(loadDrawingDraft()).toEqual([{ lat: 3, lon: 4 }]);
  saveDrawingDraft([]);
  expect(loadDrawingDraft()).toEqual([]);
});

test('the property whose outline is corrected is kept with the drawing, unless only the corners find room', () => {
  const limit = { characters: 5000 };
  const store = new MemoryStorage(limit);
  vi.stubGlobal('localStorage', store);
  const drawing = [1, 2, 3].map((lat) => ({ lat, lon: -48 }));
  const property = buildImportedFeature({
    type: 'Feature',
    geometry: { type: 'Polygon', coordinates: [drawing.map(({ lat, lon }) => [lon, lat])] },
    properties: { matricula: '4.321' },
  })!;
  saveDrawingDraft(drawing, property);
  expect([loadDrawingDraft(), loadTakenFrom()]).toEqual([drawing, property]);
  // The store is now exactly full. A fourth corner no longer fits together with the property, but
  // does once the property is left out.
  limit.characters = store.usedCharacters();
  const corrected = [...drawing, { lat: 2, lon: -49 }];
  // True although the property was dropped: the result speaks for the corners.
  expect(saveDrawingDraft(corrected, property)).toBe(true);
  expect([loadDrawingDraft(), loadTakenFrom()]).toEqual([corrected, undefined]);
});
