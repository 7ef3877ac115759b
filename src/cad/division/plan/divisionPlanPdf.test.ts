/*
 * Checks what the user is told after the plan PDF is made, what is logged when writing it throws,
 * and which places the satellite picture covers. Delivery, the error log, the PDF writer and the
 * picture are mocked; the tests share one triangular tract, cut with the default settings, and
 * read the mocks' calls to see what was passed on.
 */
import { expect, it, vi } from 'vitest';
import { boxOfPlaces } from '../../../core/earth/lonLatBox';
import { exportPlantaLoteamentoPdf } from '../../../documents/exportPlans';
import { type DeliveryResult, deliverFile } from '../../../platform/device/deliverFile';
import { logClientError } from '../../../platform/logs/errorLog';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { addEntity, createEmptyDrawing } from '../../drawing/cadModel';
import { buildSubdivisionLayer } from '../appliedLots';
import { recomputeDivision } from '../cutting/recomputeDivision';
import { defaultDivisionSettings } from '../panel/divisionSettings';
import { captureDivisionPicture } from './divisionPicture';
import { emptyPlanInfo, generateSubdivisionPlanPdf } from './divisionPlanPdf';

vi.mock('../../../platform/device/deliverFile');
vi.mock('../../../platform/logs/errorLog');
vi.mock('../../../documents/exportPlans', () => ({
  exportPlantaLoteamentoPdf: vi.fn(async () => new Uint8Array(1)),
}));
// Undefined is the answer for no picture, so these plans are made without one.
vi.mock('./divisionPicture', () => ({ captureDivisionPicture: vi.fn(async () => undefined) }));
vi.stubGlobal('localStorage', new MemoryStorage());

const ring = [
  { lat: -15, lon: -50 },
  { lat: -15, lon: -49.99 },
  { lat: -15.01, lon: -49.99 },
];
const { preview } = recomputeDivision(ring, defaultDivisionSettings);
const layer = buildSubdivisionLayer(ring, preview, defaultDivisionSettings);

// A canceled delivery is not ok either, but yields no message; only a failure that the user did
// not choose is reported.
it.each<[text: string | undefined, result: DeliveryResult]>([
  ['Planta (PDF) gerada.', { ok: true, method: 'web-download' }],
  [undefined, { ok: false, canceled: true, error: 'Compartilhamento cancelado' }],
  ['Não foi possível gerar a planta.', { ok: false, error: 'sem espaço' }],
])('tells the user what became of it: %s', async (text, result) => {
  vi.mocked(deliverFile).mockResolvedValue(result);
  expect(await generateSubdivisionPlanPdf(layer, emptyPlanInfo())).toBe(text);
});

it('notes why the plan could not be made', async () => {
  // Rejects once only, so the next test gets the working writer again.
  vi.mocked(exportPlantaLoteamentoPdf).mockRejectedValueOnce(new Error('sem fonte'));
  expect(await generateSubdivisionPlanPdf(layer, emptyPlanInfo())).toBe('Não foi possível gerar a planta.');
  expect(logClientError).toHaveBeenCalledWith(expect.stringContaining('sem fonte'));
});

it('takes the picture of the lots, not of the way to a distant figure', async () => {
  // Starts within the tract's bounds and runs east to -49.8, far past the tract's edge at -49.99.
  const vertices = [
    { id: 'a', lat: -15.005, lon: -49.995 },
    { id: 'b', lat: -15.005, lon: -49.8 },
  ];
  const drawing = addEntity(createEmptyDrawing(), { id: 'e', type: 'line', layerId: 'vias', vertices });
  await generateSubdivisionPlanPdf(layer, emptyPlanInfo(), drawing);
  const [, , east] = boxOfPlaces(vi.mocked(captureDivisionPicture).mock.lastCall![0]);
  // Had the whole line counted, east would be -49.8. The line is still handed to the writer as a
  // polyline, so only the picture leaves its far end out.
  expect(east).toBeCloseTo(-49.99, 6);
  expect(vi.mocked(exportPlantaLoteamentoPdf).mock.lastCall!.at(-1)).toMatchObject({
    cadEntities: [{ kind: 'polyline' }],
  });
});
