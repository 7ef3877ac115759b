/*
 * Checks the export of all lots against a real division in an in-memory store, with only the
 * package builder and the delivery replaced. Each test stores a tract of two lots, spoils the
 * first one and looks at the returned sentence and at what the builder was given.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { divideEqual } from '../../../cad/division/cutting/divideTract';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { listChildProjects, saveProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { buildDeliveryPackage } from '../../../reports/packages/deliveryPackage';
import { openHome } from '../../openHome.testkit';
import { exportAllLots } from './exportAllLots';
import { openLots } from './lotActions';

vi.mock('../../../reports/packages/deliveryPackage', () => ({ buildDeliveryPackage: vi.fn() }));
// Delivery succeeds here, so a returned sentence can only come from the making of the lots.
vi.mock('../../../platform/device/deliverFile', () => ({ deliverFile: async () => ({ ok: true }) }));

beforeEach(() => {
  // Resetting also clears the recorded calls, so `calls[0]` and the call count belong to the
  // current test. The package needs at least one entry, since an empty result would end in the
  // message that no documents could be made.
  vi.mocked(buildDeliveryPackage)
    .mockReset()
    .mockResolvedValue({ entries: [{ name: 'a.txt', content: 'a' }], failedFiles: [], warnings: [] });
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => void vi.unstubAllGlobals();
});

/** Stores a divided tract with the first of its two lots changed; answers its id. */
function storeLots(change: (lot: SavedProject['snapshot']) => Partial<SavedProject['snapshot']>): string {
  const ring = [
    { lat: -2.47, lon: -48.48 },
    { lat: -2.47, lon: -48.47 },
    { lat: -2.48, lon: -48.47 },
  ];
  const lots = divideEqual(ring, 0, 2).parcels.map((lot, i) => ({
    ...lot,
    name: `Lote ${i + 1}`,
    color: '',
  }));
  const app = openHome({});
  openLots(app, { ring, lots });
  const parentId = app.latest().tools.parcelsOf!;
  const [lot] = listChildProjects(parentId);
  // Saved under its old id, so the changed lot replaces the stored one and remains a child of the
  // tract.
  saveProject({ ...lot!, snapshot: { ...lot!.snapshot, ...change(lot!.snapshot) } });
  return parentId;
}

test('a lot of an earlier version is printed as the calculated ground that it is', async () => {
  // Takes `source` off each vertex, so the memorial has to state the origin without it.
  const parentId = storeLots(({ orderedVertices }) => ({
    orderedVertices: orderedVertices.map(({ source, ...vertex }) => vertex),
  }));
  expect(await exportAllLots(parentId, () => {})).toBeUndefined();
  // Lots are exported in the order of the list, so the first call belongs to the changed lot.
  const [{ memorial }] = vi.mocked(buildDeliveryPackage).mock.calls[0]!;
  expect(memorial).toContain('Origem das coordenadas: calculadas');
});

test('a lot whose perimeter was taken apart gets no documents, and is named', async () => {
  // Two corners make no polygon, so the first lot fails before the builder is reached. The one
  // recorded call is that of the second lot, whose files are still delivered.
  const parentId = storeLots(({ orderedVertices }) => ({ orderedVertices: orderedVertices.slice(0, 2) }));
  expect(await exportAllLots(parentId, () => {})).toBe('Não foi possível gerar: Lote 1.');
  expect(buildDeliveryPackage).toHaveBeenCalledOnce();
});
