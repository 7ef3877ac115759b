/*
 * Checks how each outcome of saving a drawn area changes the notice on the map. Only the delivery
 * of the file is mocked; the KML is really built, so an area that is too small fails in the real
 * writer. Each row gives the vertices, what delivery answers and the notice expected.
 */
import { expect, test, vi } from 'vitest';
import type { DeliveryResult } from '../../platform/device/deliverFile';
import { exportDrawnArea } from './exportFromMap';

/**
 * Vitest moves vi.mock above the imports, so the object it returns must be hoisted too, or it
 * would not exist yet.
 */
const delivery = vi.hoisted(() => ({ deliverFile: vi.fn<() => Promise<DeliveryResult>>() }));
vi.mock('../../platform/device/deliverFile', () => delivery);

const corners = [
  { lat: -15, lon: -48 },
  { lat: -15, lon: -47.99 },
  { lat: -15.01, lon: -48 },
];

const saved: DeliveryResult = { ok: true, method: 'web-download' };
const canceled: DeliveryResult = { ok: false, canceled: true, error: 'Compartilhamento cancelado' };
const refused: DeliveryResult = { ok: false, error: 'full' };

// An expected undefined means that neither tell nor clear was called. The last row has two
// corners, so the export throws before the mock could answer.
test.each([
  ['is cleared when a file was saved', corners, async () => saved, 'cleared'],
  ['stays when the share sheet was closed', corners, async () => canceled, undefined],
  ['comes when the file was refused', corners, async () => refused, 'told'],
  ['comes when saving breaks', corners, () => Promise.reject(new Error('no room')), 'told'],
  ['comes when there is no area to write', corners.slice(1), async () => saved, 'told'],
])('the notice about a failed export %s', async (_, vertices, deliver, expected) => {
  delivery.deliverFile.mockImplementation(deliver);
  let notice: string | undefined;
  const notices = { shown: {}, tell: () => (notice = 'told'), clear: () => (notice = 'cleared') };
  const area = { latest: () => ({ vertices, isClearing: false }) };
  await exportDrawnArea({ area, notices } as never, 'kml');
  expect(notice).toBe(expected);
});
