import { expect, test, vi } from 'vitest';
import type { DeliveryResult } from '../../platform/deliverFile';
import { exportDrawnArea } from './exportFromMap';

const delivery = vi.hoisted(() => ({ deliverFile: vi.fn<() => Promise<DeliveryResult>>() }));
vi.mock('../../platform/deliverFile', () => delivery);

const corners = [
  { lat: -15, lon: -48 },
  { lat: -15, lon: -47.99 },
  { lat: -15.01, lon: -48 },
];

test.each([
  ['is cleared when a file was saved', corners, async () => ({ ok: true }), 'cleared'],
  ['stays when the share sheet was closed', corners, async () => ({ ok: false, canceled: true }), undefined],
  ['comes when the file was refused', corners, async () => ({ ok: false, error: 'full' }), 'told'],
  ['comes when saving breaks', corners, () => Promise.reject(new Error('no room')), 'told'],
  ['comes when there is no area to write', corners.slice(1), async () => ({ ok: true }), 'told'],
])('the notice about a failed export %s', async (_, vertices, deliver, expected) => {
  delivery.deliverFile.mockImplementation(deliver);
  let notice: string | undefined;
  const notices = { shown: {}, tell: () => (notice = 'told'), clear: () => (notice = 'cleared') };
  const area = { latest: () => ({ vertices, isClearing: false }) };
  await exportDrawnArea({ area, notices } as never, 'kml');
  expect(notice).toBe(expected);
});
